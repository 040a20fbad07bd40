// Opening, repeating and closing a plain race. A token serves one player, one race and one end.
#include "backend/rules/races.h"
#include "backend/adverts.h"
#include "backend/economy.h"
#include "backend/open_races.h"
#include "backend/race_pay.h"
#include "backend/routes.h"
#include "core/format.h"
#include "game/data/cars/car_rules.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_event_type.h"
#include "game/data/races/race_turns.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

// What the server remembers of a race under way.
struct OpenRace : Record {
    REGISTERED(OpenRace)
public:
    // The car and the race are fixed here at the start. FindOpen compares raceEventId with the
    // request, and RetryRace and EndRace take the car from this record, so a later request can't
    // swap it.
    Guid raceEventId, userCarId;
    // What this start cost: the race's fuelCost for a start or a retry, 0 for a rematch or a
    // developer's start.
    int32_t fuel = 0;
};
DESCRIBE(OpenRace, Record) { MEMBER_KEYS(raceEventId, userCarId, fuel); }

// Turns an unknown id into a 404, so the callers use the row without a null check.
const RaceRow& RaceOf(const Call& call, const Guid& id) {
    const RaceRow* race = FindRace(call.GetTables(), id);
    if (!race) Refuse(404, "There is no such race");
    return *race;
}

// The player's progress in the race's tier; refused while the tier is closed.
Shared<UserTier> TierOf(Call& call, const RaceRow& race) {
    const TierRow* tier = FindTier(call.GetTables(), race.tierId);
    // A race without a tier is a mistake in the tables, not something that the player did, so this
    // is a ContentError and no refusal.
    if (!tier) throw ContentError(race.name + " is in no tier");
    const auto progress = call.Item<UserTier>(TierId(tier->carClass, tier->tier));
    call.Require(progress != nullptr, "This tier is not open yet");
    return progress;
}

// A tier's daily and double payout races open again only after a while.
void CheckWait(Call& call, const RaceRow& race, const UserTier& tier) {
    // A wait of zero or less lets the race start. The message rounds up, so that 0.2 s left reads
    // as 1 s and not as 0 s.
    const Duration wait =
        tier.getTimeUntilNextAvailableRace(race.type, call.Now(), race.maxRaces, race.periodMinutes);
    call.Require(wait <= Duration(),
                 Format("This race opens again in {0} s", ToInt32(std::ceil(wait.TotalSeconds()))));
}

// Takes the fuel and opens the race under a new token. An open one before it is closed.
template <class Answer>
Shared<Answer> Open(Call& call, const RaceRow& race, const Shared<UserTier>& tier, const Guid& userCarId,
                    int32_t fuel) {
    call.SpendFuel(fuel);
    const auto open = Make<OpenRace>();
    open->raceEventId = race.id;
    open->userCarId = userCarId;
    open->fuel = fuel;
    const auto response = Make<Answer>();
    response->raceToken = OpenRaceOfKind(call, RaceKind::Plain, *open);
    // Read after SpendFuel above, so that the answer carries the fuel as it stands once this start
    // is paid.
    response->fuel = call.FuelRecord();
    response->userTier = tier;
    return response;
}

// The way of StartRace and RematchForAd, which count as new attempts. The wait is checked before
// CountAttempt, or this attempt could count against itself. The tier is saved before Open puts the
// same object into the answer.
template <class Answer>
Shared<Answer> OpenAttempt(Call& call, const RaceRow& race, const Guid& userCarId, int32_t fuel) {
    const auto tier = TierOf(call, race);
    CheckWait(call, race, *tier);
    tier->CountAttempt(race.type, call.Now(), race.maxRaces);
    // The |= keeps the flag once it is set; a later race without the super boost doesn't clear it.
    tier->attemptedSuperBoostBossEvent |= race.isSuperBoost;  // once without the boost, then only with it
    call.SaveItem(TierId(tier->carClass, tier->tierIndex), *tier);
    return Open<Answer>(call, race, tier, userCarId, fuel);
}

// Gives the stored race only if the request names both its token and its event. Open hands out a
// new token at each start, retries included, so the token of an earlier start no longer matches.
Shared<OpenRace> FindOpen(Call& call, const Guid& token, const Guid& raceEventId) {
    const StoredRace stored = FindRaceOfKind(call, RaceKind::Plain);
    const auto open = ParseJson<OpenRace>(stored.data);
    if (stored.token != token || open->raceEventId != raceEventId) RefuseRaceThatIsOver();
    return open;
}

// ---------------------------------------------------------------- whose turn it is

void CheckLadderTurn(const Call& call, const RaceRow& row, const TierData& data, const UserTier& progress) {
    const auto& races = data.LadderEvent->RaceEvents;
    const auto race = std::ranges::find(races, row.id, [](const auto& one) { return one->RaceEventGuid; });
    // Counted from 0: the ladder's third race has place 2. A race that isn't in the list gets
    // races.Count(), one past the last place.
    const auto place = static_cast<int32_t>(race - races.begin());
    call.Require(TurnOfLadderRace(place, races.Count(), progress.ladderRacesWon).IsOpen(),
                 "This isn't your next race of the ladder");
}

// The race for a boss's car stands behind the tier's last boss, once as it is and once with the super boost.
void CheckSuperBoostTurn(const Call& call, const RaceRow& row, const TierData& data,
                         const UserTier& progress) {
    // Only the last race of the tier's last boss needs the bought boost. Any other super boost
    // race passes with IsSuperBoostRaceOpen alone.
    const bool needsBoost = data.BossEvents.Last()->RaceEvents.Last()->RaceEventGuid == row.id;
    call.Require(IsSuperBoostRaceOpen(data, progress) && (!needsBoost || progress.purchasedSuperBoost),
                 "This race needs the super boost");
}

void CheckBossTurn(Call& call, const RaceRow& row, const RaceEventData& race, const TierData& data,
                   const UserTier& progress, int32_t carPP) {
    const auto tiers = call.Items<UserTier>();
    // AreEarlierBossesBeaten and BossesBeaten must see tiers of this class only; bosses beaten in
    // another class don't count here.
    std::erase_if(tiers.All(), [&](const auto& tier) { return tier->carClass != data.CarClass; });
    const int32_t beaten = BossesBeaten(row.type, progress, tiers);
    // TurnOfBoss is asked twice to tell two refusals apart. With the largest int as the car's
    // power, the car can't be the reason, so this one is about the order of bosses. The second
    // call, with the real carPP, is about the car. The earlier bosses matter for the type Boss,
    // not for BossLadder.
    const bool isNext = TurnOfBoss(race, beaten, std::numeric_limits<int32_t>::max()).IsOpen() &&
                        (row.type != RaceEventType::Boss || AreEarlierBossesBeaten(data, tiers));
    call.Require(isNext, "This isn't your next boss");
    call.Require(TurnOfBoss(race, beaten, carPP).IsOpen(), "Your car is too weak for this race");
}

// Decides whether the race is open to the player, whatever the entry rules say of the car. carPP
// is used for bosses alone; CheckEntry passes the largest int when the race lends the car, so that
// power never stands in the way.
void CheckTurn(Call& call, const RaceRow& row, const RaceEventData& race, int32_t carPP) {
    const Shared<UserTier> progress = TierOf(call, row);
    const Shared<TierData> data = TierDatabase::Get(progress->carClass, progress->tierIndex);
    call.Require(data && row.type != RaceEventType::None, "This race is closed");
    const bool isDaily = RaceEventTypeExtensions::IsDailyRace(row.type);
    // Only the road tiers decide whether the campaign of TracksAndLaps is open. Its daily races
    // don't wait for that.
    const auto roadTiers = call.Items<UserTier>();
    std::erase_if(roadTiers.All(), [](const auto& tier) { return tier->carClass != CarClass::Road; });
    call.Require(progress->carClass != CarClass::TracksAndLaps || isDaily || IsLapsCampaignOpen(roadTiers),
                 "This campaign isn't open yet");
    // An attempt at any race of the same type keeps that type open. With MinBossesBeaten 2 and one
    // boss won, the race is refused at first, but passes if getNumRacesAttempted is already 1.
    call.Require(
        progress->bossRacesWon >= race.MinBossesBeaten || progress->getNumRacesAttempted(row.type) > 0,
        "Beat more bosses first");
    if (row.type == RaceEventType::FTUE) {
        const auto story = call.Item<FTUEProgress>(FTUEStory::MainFTUE);
        // Only whether a result exists matters, so the row handler does nothing. The tutorial race
        // is open while it has no result and the story either hasn't begun or stands before
        // ChooseStarterCar.
        const bool isDriven = call.store.One(
            "SELECT 1 FROM result WHERE player = ? AND race = ?", [](const Row&) {}, call.player.id, row.id);
        call.Require(!isDriven && (!story || story->lastStepComplete < FTUEStep::ChooseStarterCar),
                     "The tutorial is over");
    } else if (row.isSuperBoost) {
        // Comes before the boss types, so a super boost race is never measured by CheckBossTurn,
        // even if its type is Boss.
        CheckSuperBoostTurn(call, row, *data, *progress);
    } else if (row.type == RaceEventType::Boss || row.type == RaceEventType::BossLadder) {
        CheckBossTurn(call, row, race, *data, *progress, carPP);
    } else if (row.type == RaceEventType::Ladder) {
        // Types that none of these branches names need no more than the checks above.
        CheckLadderTurn(call, row, *data, *progress);
    }
}

// A class lends its daily car only to a player who owns one of its cars.
void CheckMayBorrow(Call& call, const RaceRow& row) {
    // Only DailyClass asks for this. Other races that lend a car go straight on to CheckTurn.
    if (row.type != RaceEventType::DailyClass) return;
    const CarClass carClass = FindTier(call.GetTables(), row.tierId)->carClass;
    call.Require(std::ranges::any_of(call.Items<UserCar>(),
                                     [&](const Shared<UserCar>& car) {
                                         const auto model = CarDatabase::GetByGUID(car->carId);
                                         // A car whose model isn't in the database counts as no
                                         // match instead of ending the search.
                                         return model && model->ContainsCarClass(carClass);
                                     }),
                 "This race is for owners of such a car");
}

// With what is fitted to the car, as the map counts.
int32_t PowerOf(Call& call, const Shared<UserCar>& car) {
    // The model's power at its upgrade levels, plus the pp of each fitted augment. A car at 400
    // with augments of 12 and 8 comes to 420. An augment that the database doesn't know adds
    // nothing.
    int32_t pp =
        CarRules::CalculateUpgradedPP(CarModel(car->carId), CarRules::GetCurrentTotalUpgradeLevels(car));
    for (const Shared<UserAugment>& fitted : AugmentsOn(call, car->userCarId))
        if (const auto augment = CarUpgradesDatabase::GetAugment(fitted->augmentId)) pp += augment->pp;
    return pp;
}

// By the rules by which the map opens it.
void CheckEntry(Call& call, const RaceRow& row, const Guid& userCarId) {
    const Shared<UserCar> car = call.OwnedCar(userCarId);
    const auto race = RaceEventsDatabase::GetRaceEventByGUID(row.id);
    if (!race) Refuse(404, "There is no such race");
    // With a lent car, the power, class, tier and whereabouts of the player's own car don't
    // matter, so those checks are left out.
    if (!race->PlayerCarVariant.empty()) {
        CheckMayBorrow(call, row);
        return CheckTurn(call, row, *race, std::numeric_limits<int32_t>::max());
    }
    const Shared<CarData> model = CarModel(car->carId);
    const int32_t carPP = PowerOf(call, car);
    CheckTurn(call, row, *race, carPP);
    call.Require(carPP >= race->MinPP, "Your car is too weak for this race");
    // The tier row is there: CheckTurn has gone through TierOf, which throws when it is missing.
    const TierRow& tier = *FindTier(call.GetTables(), row.tierId);
    const auto rules = RaceEventsDatabase::GetEntryCriteriaByGUID(race->EntryCriteriaID);
    // A boss ladder takes cars of other tiers too; elsewhere a race of tier 3 wants a model of
    // tier 3. Without entry criteria, class and tier are all that the model must fit.
    const bool fitsTier = row.type == RaceEventType::BossLadder || model->Tier == tier.tier;
    call.Require(model->ContainsCarClass(tier.carClass) && fitsTier && (!rules || rules->Check(car, *model)),
                 "This race doesn't admit the car");
    RequireAtHand(call, *car);
}

// ---------------------------------------------------------------- starts

Shared<StartRaceResponse> StartRace(Call& call, const StartRaceRequest& request) {
    // Every check of CheckEntry comes before OpenAttempt, which is the first to count, save or
    // spend.
    const RaceRow& race = RaceOf(call, request.raceEventId);
    CheckEntry(call, race, request.userCarId);
    return OpenAttempt<StartRaceResponse>(call, race, request.userCarId, race.fuelCost);
}

// The race under way, from its start. It is still the same attempt, so it waits for nothing.
Shared<StartRaceResponse> RetryRace(Call& call, const RetryRaceRequest& request) {
    const auto open = FindOpen(call, request.raceToken, request.raceEventId);
    const RaceRow& race = RaceOf(call, request.raceEventId);
    const Shared<UserTier> tier = TierOf(call, race);
    call.Require(!race.isSuperBoost || tier->purchasedSuperBoost, "Another try needs the super boost");
    // A lent car isn't the player's, so only an own car has to be at hand.
    if (RaceEventsDatabase::GetRaceEventByGUID(race.id)->PlayerCarVariant.empty())
        RequireAtHand(call, *call.OwnedCar(open->userCarId));
    // Goes to Open and not to OpenAttempt: no attempt is counted, but the fuel is paid again in
    // full.
    return Open<StartRaceResponse>(call, race, tier, open->userCarId, race.fuelCost);
}

// The race that the player has just lost, once more; an advert pays for the fuel.
Shared<RematchAdResponse> RematchForAd(Call& call, const StartRaceRequest& request) {
    const RaceRow& race = RaceOf(call, request.raceEventId);
    bool isJustLost = false;
    // The condition stands in the SELECT and not in the WHERE, so it is asked of the newest result
    // alone. A loss with another race driven after it gives 0. With no result at all, isJustLost
    // stays false.
    call.store.One(
        "SELECT race = ? AND NOT won FROM result WHERE player = ? AND kind = 0 ORDER BY number DESC LIMIT 1",
        [&](const Row& row) { isJustLost = row.Number(0) != 0; }, race.id, call.player.id);
    call.Require(isJustLost, "Only a lost race has a rematch");
    // Entry is checked before WatchAd, so that a car that may not enter is refused before the
    // advert comes into it.
    CheckEntry(call, race, request.userCarId);
    const auto ad = WatchAd(call, "Rematch");
    // The fuel is 0, but unlike a retry this counts as a new attempt and is subject to the wait.
    const auto response = OpenAttempt<RematchAdResponse>(call, race, request.userCarId, 0);
    response->rewardedAd = ad;
    return response;
}

// Builds what FinishRace gets to measure a result by: the track, the laps, the size of the grid
// and the car.
RaceLimits LimitsOf(Call& call, const RaceRow& race, const Guid& userCarId, const RaceResult& result) {
    const Shared<RaceEventData> event = RaceEventsDatabase::GetRaceEventByGUID(race.id);
    RaceLimits limits(call.GetTables(), event->TrackPrefab, event->LapCount,
                      static_cast<int32_t>(race.gridSlots.size()));
    // A lent car has its model and upgrade percentage from the event, so nothing of the player's
    // garage or super boost enters the limits.
    if (!event->PlayerCarVariant.empty()) {
        limits.SetCar(*CarModel(event->PlayerCarVariantDataGuid), event->PlayerUpgradePercent);
        return limits;
    }
    SetOwnCar(call, RaceKind::Plain, userCarId, result, limits);
    limits.hasSuperBoost = race.isSuperBoost && TierOf(call, race)->purchasedSuperBoost;
    // Set after SetOwnCar, so that this value stands for the boost whatever the car brought.
    if (limits.hasSuperBoost) limits.upgradePercent[static_cast<size_t>(CarUpgradeType::Boost)] = 1;
    return limits;
}

// The tiers that a win opens: all of that class up to the one that it names. Other classes than the road open at once.
List<Shared<UserTier>> Unlock(Call& call, const RaceEventReward& reward) {
    const auto unlocked = List<Shared<UserTier>>::New();
    for (const Shared<TierData>& data : TierDatabase::GetCarClassTiers(reward.m_unlockCarClass)) {
        const ItemId key = TierId(data->CarClass, data->Tier);
        // Tiers that the player has are skipped, or their progress would start again from nothing.
        // If the reward names tier 3 and he has tier 1, tiers 2 and 3 are made. Winning again
        // gives an empty list.
        if (data->Tier > reward.m_unlockTier || call.Item<UserTier>(key)) continue;
        const auto tier = Make<UserTier>();
        tier->carClass = data->CarClass;
        tier->tierIndex = data->Tier;
        call.SaveItem(key, *tier);
        unlocked.Add(tier);
    }
    return unlocked;
}

Shared<EndRaceResponse> EndRace(Call& call, const EndRaceRequest& result) {
    const auto open = FindOpen(call, result.raceToken, result.raceEventId);
    const RaceRow& race = RaceOf(call, result.raceEventId);
    // The limits are made for the car stored at the start, not for one that the result could name.
    FinishRace(call, RaceKind::Plain, result, LimitsOf(call, race, open->userCarId, result));

    const auto tier = TierOf(call, race);
    const bool isWon = IsWon(race.winCondition, race.winParameter, result);
    if (isWon && race.isSuperBoost)
        tier->wonSuperBoostBossEvent = true;  // it comes after the tier's bosses and isn't one of them
    else if (isWon)
        tier->CountWin(race.type, call.Now());
    if (isWon) call.Happened(GoalTypeEnum::WinRace);
    // Saved after a loss too. Unlock below can't overwrite it, since it skips tiers that exist.
    call.SaveItem(TierId(tier->carClass, tier->tierIndex), *tier);

    const Shared<RaceEventReward> reward = FindReward(race);
    const auto response = Make<EndRaceResponse>();
    response->userTier = tier;
    // A lost race gives an empty list, not null.
    response->unlockedTiers = isWon ? Unlock(call, *reward) : List<Shared<UserTier>>::New();
    // Runs for a loss as well; isWon tells PayRace which it was.
    PayRace(call, *reward, result, {RaceKind::Plain, race.id, open->userCarId, isWon}).PutInto(*response);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<StartRaceResponse> OpenForDeveloper(Call& call, const StartRaceRequest& request) {
    const RaceRow& race = RaceOf(call, request.raceEventId);
    // Called for its check alone; the car isn't needed here.
    call.OwnedCar(request.userCarId);
    const TierRow& row = *FindTier(call.GetTables(), race.tierId);
    const ItemId key = TierId(row.carClass, row.tier);
    auto tier = call.Item<UserTier>(key);
    // A closed tier is opened with no progress and saved, because EndRace later goes through
    // TierOf, which refuses a player without it. No turn, wait or entry rule is asked, and no
    // attempt is counted.
    if (!tier) {
        tier = Make<UserTier>();
        tier->carClass = row.carClass;
        tier->tierIndex = row.tier;
        call.SaveItem(key, *tier);
    }
    return Open<StartRaceResponse>(call, race, tier, request.userCarId, 0);
}

}  // namespace

// The only function here that is visible outside; the handlers stay in the unnamed namespace and
// are reached through these routes.
void AddRaceRoutes(Routes& routes) {
    routes.Add(Api::DebugOpenRace, &OpenForDeveloper);
    routes.Add(Api::StartRace, &StartRace);
    routes.Add(Api::RetryRace, &RetryRace);
    routes.Add(Api::RematchForAd, &RematchForAd);
    routes.Add(Api::EndRace, &EndRace);
}

}  // namespace torvex::backend
