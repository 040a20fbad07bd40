/*
 * Makes up people, their cars and their standing in an event from seeded dice. DiceOf turns an id
 * into dice, SimulatePerson draws a name and portrait from them, and SimulatedEntrants combines
 * both with the hours that have passed. Whoever passes the same id and draws in the same order
 * gets the same person again.
 */
#include "backend/rules/simulated_players.h"

#include "backend/rules/schedule.h"
#include "backend/tables.h"
#include "core/format.h"

namespace torvex::backend {

using namespace game;

torvex::Random DiceOf(const Guid& id) {
    uint64_t seed = 0;
    // Every byte and its place count. The sum overflows on the way, which for unsigned numbers
    // just wraps round.
    for (const uint8_t byte : id.ToByteArray()) seed = seed * 257 + byte;
    return torvex::Random(seed);
}

// Women's and men's names take turns, and so do the 60 portraits.
SimulatedPerson SimulatePerson(torvex::Random& dice) {
    static constexpr const char* kNames[] = {"Odile",   "Barnaby", "Suki",   "Teodor",  "Wren",    "Ignacio",
                                             "Marit",   "Kofi",    "Liesel", "Anselm",  "Paloma",  "Fintan",
                                             "Yara",    "Bertil",  "Imogen", "Casimir", "Noor",    "Thibault",
                                             "Greta",   "Osric",   "Ines",   "Matteus", "Sunniva", "Dario",
                                             "Elspeth", "Rufus",   "Zofia",  "Hamish",  "Amara",   "Lorcan"};
    constexpr int kCount = static_cast<int>(std::size(kNames));
    const int name = dice.Index(kCount), letter = dice.Index(26);
    // 14 and 60 are even, so the portrait is odd or even as the name's place in the list is. Odile
    // C. gets 0 + 28 = 28, Barnaby C. gets 29.
    return {std::string(kNames[name]) + " " + static_cast<char>('A' + letter) + ".",
            Format("driver_{0}", (name + letter * 14) % 60)};
}

// The next draws are of a copy of the dice: whatever follows from them stays as it was.
SimulatedPerson SimulatePerson(torvex::Random& dice, std::set<std::string>& takenNames) {
    SimulatedPerson person = SimulatePerson(dice);
    // The insertion is also the test, so the name is already taken when this returns. At least one
    // name must still be free, or the loop has no end.
    for (torvex::Random others = dice; !takenNames.insert(person.name).second;)
        person = SimulatePerson(others);
    return person;
}

Shared<CarData> SimulatedCar(CarClass carClass, int32_t tier, float pp, torvex::Random& dice) {
    std::vector<Shared<CarData>> cars;
    for (const Shared<CarData>& car : CarDatabase::GetAllByTier(tier))
        if (car->ContainsCarClass(carClass)) cars.push_back(car);
    if (cars.empty())
        throw ContentError(Format("there is no {0} car of tier {1} for a ghost", carClass, tier));
    const int32_t weakest = std::ranges::min(cars, {}, [](const auto& car) { return car->BasePP; })->BasePP;
    // The weakest car passes its own limit, so the list can't become empty. Of cars with 300, 350
    // and 420, a power of 360 leaves the first two, and 250 only the first.
    std::erase_if(cars, [&](const auto& car) { return car->BasePP > std::max(ToInt32(pp), weakest); });
    return cars[static_cast<size_t>(dice.Index(static_cast<int>(cars.size())))];
}

// Each races at a pace of its own. Two of three races are won.
std::vector<Shared<PvGLeaderboardEntry>> SimulatedEntrants(const PvGEvent& event, const Guid& bucket,
                                                           int32_t count, DateTime now,
                                                           std::set<std::string> takenNames) {
    constexpr float kMostWinsAnHour = 0.5f;
    constexpr int32_t kTrophiesForWin = 14, kTrophiesForLoss = 4;
    // Stops at the event's end, which freezes the scores. Before its start the hours are negative,
    // and count as 0 below.
    const auto hours =
        static_cast<float>((std::min(now, event.endDate) - event.startDate).TotalSeconds() / 3600);
    std::vector<Shared<PvGLeaderboardEntry>> entrants;
    for (int32_t i = 0; i < count; ++i) {
        const auto entrant = Make<PvGLeaderboardEntry>();
        entrant->vantorId = IdOf(bucket.ToString() + " " + std::to_string(i), event.startDate);
        torvex::Random dice = DiceOf(entrant->vantorId);
        // The set is this function's own copy and collects each new name, so entrants differ from
        // one another too, and the caller's set stays as it was.
        const SimulatedPerson person = SimulatePerson(dice, takenNames);
        entrant->socialName = person.name;
        entrant->socialId = person.socialId;
        const float zeal = dice.Range(0, 1);
        // Only the hours change between calls; the drawn fraction stays and shifts the moment of
        // each win. Squaring the zeal leaves few who race a lot.
        entrant->numWins = ToInt32(std::max(hours, 0.0f) * kMostWinsAnHour * zeal * zeal + dice.Range(0, 1));
        entrant->numLosses = entrant->numWins / 2;
        // Six wins and three losses make 84 - 12 = 72. A further win brings at most one loss with
        // it, so the score can't fall.
        entrant->eventScore = entrant->numWins * kTrophiesForWin - entrant->numLosses * kTrophiesForLoss;
        entrants.push_back(entrant);
    }
    return entrants;
}

}  // namespace torvex::backend
