// What the scripted player found: his races, what he never saw, and whether game and backend agree in the end.
#include "core/json.h"
#include "core/list.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "tools/errands.h"
#include "tools/screen_preview.h"
#include "tools/scripted_player.h"

namespace torvex::game {
namespace {

// Both sides of CompareWithBackend use this as the key, so two tiers must not share a name, or one
// would overwrite the other.
std::string NameOf(const TierData& tier) {
    return Format("{0} {1}", torvex::NameOf(tier.CarClass), TierDatabase::GetString(tier.Tier));
}

}  // namespace

// What the game holds must be what it would get at its next start.
Routine ScriptedPlayer::CompareWithBackend() {
    // Each side becomes a map from a name to its state as JSON, and the texts are compared. The
    // wait comes first, so that requests still under way don't show up as differences.
    constexpr double kOpenRequests = 4;  // seconds that they take at most
    co_await RealSeconds(kOpenRequests);
    // The car comes by value, so bringing its timers up to date doesn't touch the game's own. Both
    // sides use the same moment; otherwise a timer that ran out in between would look like a
    // difference.
    const auto stateOf = [now = Game::ServerUtcDateTime()](UserCar car) {
        car.checkCompletionTimes(now);
        return ToJson(car);
    };
    std::map<std::string, std::string> ours;
    ours["profile"] = ToJson(*Game::UserProfileManager()->UserProfile());
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars())
        ours["car " + car->userCarId.ToString()] = stateOf(*car);
    // A tier without progress here gets no entry; if the backend has one, it is added below.
    for (const Shared<TierData>& data : TierDatabase::All())
        if (const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(data->CarClass, data->Tier))
            ours[NameOf(*data)] = ToJson(*tier);

    const auto fresh = co_await Request(Api::Sync, kQuiet);
    // Without an answer there is nothing to compare, and a single problem is noted instead of one
    // for each entry.
    if (!fresh) co_return m_problems.push_back("No sync in the end: " + fresh.failure.message);
    std::map<std::string, std::string> theirs;
    theirs["profile"] = ToJson(*fresh->user);
    for (const Shared<UserCar>& car : fresh->userCars)
        theirs["car " + car->userCarId.ToString()] = stateOf(*car);
    for (const Shared<UserTier>& tier : fresh->userTiers)
        theirs[NameOf(*TierDatabase::Get(tier->carClass, tier->tierIndex))] = ToJson(*tier);

    // Gives what only the backend has an empty state here, so that one loop over ours finds it
    // too. The other way round, looking up a missing name in theirs yields an empty state. A car
    // sold here but kept there is thus reported.
    for (const auto& [what, state] : theirs) ours.try_emplace(what, "");
    for (const auto& [what, state] : ours)
        if (state != theirs[what])
            m_problems.push_back(
                Format("The {0} is {1}, but the backend has {2}", what, state, theirs[what]));
}

std::string ScriptedPlayer::RaceResult::DifficultyName() const {
    constexpr const char* kNames[] = {"easy", "medium", "hard", "out of reach"};
    // Values outside the table go to its ends: -1 reads easy and 7 reads out of reach.
    return kNames[std::clamp(difficulty, 0, 3)];
}

std::string ScriptedPlayer::RaceResult::ToString() const {
    return Format("{0} {1} in {2:F1} s, lead {3:F1} s, {4} PP, {5}", isWon ? "won" : "lost", name, seconds,
                  lead, pp, DifficultyName());
}

// A tier that the player has no progress in counts as 0 beaten. With 5 bosses and 2 beaten the
// entry ends in 2/5, and with all beaten there is none.
std::vector<std::string> ScriptedPlayer::BossesLeft() {
    std::vector<std::string> left;
    if (!Game::Exists()) return left;
    for (const Shared<TierData>& data : TierDatabase::All()) {
        const Shared<UserTier> tier = Game::UserTierManager()->GetUserTier(data->CarClass, data->Tier);
        const int bosses = data->BossEvents.Count() + data->BossLadderEvents.Count();
        const int beaten = tier ? tier->bossRacesWon + tier->bossLadderRacesWon : 0;
        if (beaten < bosses) left.push_back(Format("{0} {1}/{2}", NameOf(*data), beaten, bosses));
    }
    return left;
}

// Only errands for the player's own kind, payer or not, can be lacking. MakeDetour takes marks
// away again, so an errand done once can still appear here.
std::string ScriptedPlayer::Lacked() const {
    std::vector<std::string> names;
    for (const Errand& errand : AllErrands())
        if (errand.isForPayer == isPayer && !m_happened.contains(errand.done)) names.push_back(errand.name);
    return Join(names, ", ");
}

// Builds the text from what was gathered during play and changes nothing, so it can be asked for
// at any time.
std::string ScriptedPlayer::Report() const {
    std::string text;
    for (const RaceResult& race : m_races) text += "  " + race.ToString() + "\n";
    text += Format("{0} races and {1} touches in {2:F0} minutes of play\n", m_races.size(), m_touches,
                   Clock::RealTime() / 60);
    // One group of races. The percentage is cut and not rounded: 2 of 3 gives 66. An entry is made
    // only to add a race to it at once, so driven is at least 1 when it divides.
    struct Tally {
        int won = 0, driven = 0, losses = 0, mostLosses = 0;  // losses: in a row
        void Add(bool isWon) {
            won += isWon;
            ++driven;
            // Lost, lost, won, lost counts 1, 2, 0, 1, and mostLosses stays at 2. This relies on
            // the races being added in the order driven.
            losses = isWon ? 0 : losses + 1;
            mostLosses = std::max(mostLosses, losses);
        }
        std::string ToString() const {
            return Format("{0} of {1} won, {2} %, at most {3} lost in a row", won, driven, 100 * won / driven,
                          mostLosses);
        }
    };
    std::map<std::string, Tally> tallies;
    for (const RaceResult& race : m_races) {
        // Each race counts three times: for its tier, for the label it bore, and for all. The
        // label's rows show whether the stated difficulty matches the results.
        tallies[race.tier].Add(race.isWon);
        tallies["Label \"" + race.DifficultyName() + "\""].Add(race.isWon);
        tallies["All"].Add(race.isWon);
    }
    for (const auto& [name, tally] : tallies) text += Format("{0}: {1}\n", name, tally.ToString());
    for (const auto& [races, tier] : m_openedTiers)
        text += Format("{0} opened after {1} races\n", tier, races);
    // Ways of up to 8 touches are left out; 9 is the first length listed.
    for (const Way& way : m_ways)
        if (constexpr size_t kMany = 8; way.touches.size() > kMany)
            text += Format("{0} touches after {1}, {2} of them unasked: {3}\n", way.touches.size(), way.from,
                           way.unasked, Join(way.touches, ", "));
    text += "Bosses left: " + Join(BossesLeft(), ", ") + "\n";
    text += "Lacked: " + Lacked() + "\n";
    text += "Seen: " + Join(std::vector(m_screensSeen.begin(), m_screensSeen.end()), " ") + "\n";
    std::set<std::string> unseen;
    // Only the part of a sample's name before the first dot counts, so several samples of one
    // screen make a single entry, and seeing that screen once strikes them all.
    for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples())
        if (const std::string name = Split(ScreenPreview::NameOf(sample), '.').front();
            !m_screensSeen.contains(name))
            unseen.insert(name);
    text += "Never seen: " + Join(std::vector(unseen.begin(), unseen.end()), " ") + "\n";
    for (const std::string& problem : Problems()) text += problem + "\n";
    return text;
}

}  // namespace torvex::game
