// Opening, repeating and closing a plain race. A token serves one player, one race and one end.
#include "backend/rules/races.h"
#include "backend/adverts.h"
#include "backend/open_races.h"
#include "backend/routes.h"
#include "core/format.h"
#include "game/data/race_seal.h"
#include "game/data/races/race_database.h"

namespace torvex::backend {
namespace {

using game::EndRaceResponse;
using game::StartRaceResponse;
using game::UserCar;
using game::UserTier;

constexpr double kTopSpeedMS = 140;     // no car is faster
constexpr double kShortestTrack = 800;  // metres

struct StartRaceRequest : Record {
    REGISTERED(StartRaceRequest)
public:
    Guid raceEventId, userCarId;
    std::optional<Guid> userCarId2;
};
DESCRIBE(StartRaceRequest, Record) {
    KEYS("raceEventId", raceEventId, "userCarId", userCarId, "userCarId2", userCarId2);
}

struct RematchRequest : StartRaceRequest {
    REGISTERED(RematchRequest)
public:
    std::string adType;
};
DESCRIBE(RematchRequest, StartRaceRequest) { KEYS("adType", adType); }

struct RetryRaceRequest : Record {
    REGISTERED(RetryRaceRequest)
public:
    Guid raceEventId, raceToken;
};
DESCRIBE(RetryRaceRequest, Record) { KEYS("raceEventId", raceEventId, "raceToken", raceToken); }

struct EndRaceRequest : Record {
    REGISTERED(EndRaceRequest)
public:
    Guid raceEventId, raceToken;
    float finishTime = 0;
    List<float> lapTimes;
    int32_t position = 0, rivalPosition = 0;
    int32_t overtakePoints = 0, driftPoints = 0, draftPoints = 0, airTimePoints = 0;
    std::optional<std::string> raceEndId;
};
DESCRIBE(EndRaceRequest, Record) {
    KEYS("raceEventId", raceEventId, "raceToken", raceToken, "finishTime", finishTime, "lapTimes", lapTimes,
         "position", position, "rivalPosition", rivalPosition, "overtakePoints", overtakePoints,
         "driftPoints", driftPoints, "draftPoints", draftPoints, "airTimePoints", airTimePoints, "raceEndId",
         raceEndId);
}

// What the server remembers of a race under way.
struct OpenRace : Record {
    REGISTERED(OpenRace)
public:
    Guid raceEventId, userCarId;
    int32_t fuel = 0;
};
DESCRIBE(OpenRace, Record) { KEYS("raceEventId", raceEventId, "userCarId", userCarId, "fuel", fuel); }

std::string TierKey(game::CarClass carClass, int32_t tier) {
    return NameOf(carClass) + " " + std::to_string(tier);
}

const RaceRow& RaceOf(const Call& call, const Guid& id) {
    const RaceRow* race = FindRace(call.GetTables(), id);
    if (!race) Refuse(404, "There is no such race");
    return *race;
}

// The player's progress in the race's tier; refused while the tier is closed.
Shared<UserTier> TierOf(Call& call, const RaceRow& race, std::string& key) {
    const TierRow* tier = FindTier(call.GetTables(), race.tierId);
    if (!tier) throw ContentError(race.name + " lies in no tier");
    key = TierKey(tier->carClass, tier->tier);
    const auto progress = call.Item<UserTier>("tier", key);
    call.Require(progress != nullptr, "This tier is not open yet");
    return progress;
}

// Takes the fuel, counts the attempt and opens the race under a new token. An open one before it is closed.
template <class Answer>
Shared<Answer> Open(Call& call, const RaceRow& race, const Guid& userCarId, int32_t fuel) {
    std::string tierKey;
    const auto tier = TierOf(call, race, tierKey);
    const Duration wait =
        tier->getTimeUntilNextAvailableRace(race.type, call.Now(), race.maxRaces, race.periodMinutes);
    call.Require(wait <= Duration(),
                 Format("This race opens again in {0} s", ToInt32(std::ceil(wait.TotalSeconds()))));
    call.SpendFuel(fuel);
    tier->CountAttempt(race.type, call.Now(), race.maxRaces);
    call.SaveItem("tier", tierKey, *tier);

    const auto open = Make<OpenRace>();
    open->raceEventId = race.id;
    open->userCarId = userCarId;
    open->fuel = fuel;
    const auto answer = Make<Answer>();
    answer->raceToken = OpenRaceOfKind(call, RaceKind::Plain, *open);
    answer->fuel = call.FuelRecord();
    answer->userTier = tier;
    return answer;
}

struct Running {
    Shared<OpenRace> race;
    DateTime started;
};

Running FindOpen(Call& call, const Guid& token, const Guid& raceEventId) {
    const StoredRace stored = FindRaceOfKind(call, RaceKind::Plain);
    const Running running{ParseJson<OpenRace>(stored.data), stored.started};
    if (stored.token != token || running.race->raceEventId != raceEventId) RefuseRaceThatIsOver();
    return running;
}

// The race's own rules: enough wins against bosses, and a car that it admits.
void CheckEntry(Call& call, const RaceRow& race, const Guid& userCarId) {
    const auto car = call.Item<UserCar>("car", userCarId.ToString());
    call.Require(car != nullptr, "This car isn't yours");
    const auto event = game::RaceEventsDatabase::GetRaceEventByGUID(race.id);
    if (!event) return;
    std::string tierKey;
    const auto tier = TierOf(call, race, tierKey);
    call.Require(tier->bossRacesWon >= event->MinBossesBeaten || tier->getNumRacesAttempted(race.type) > 0,
                 "Beat more bosses first");
    const auto rules = game::RaceEventsDatabase::GetEntryCriteriaByGUID(event->EntryCriteriaID);
    const auto model = game::CarDatabase::GetByGUID(car->carId);
    call.Require(!rules || (model && rules->Check(car, *model, false)), "This race doesn't admit the car");
}

Shared<StartRaceResponse> StartRace(Call& call, const StartRaceRequest& request) {
    const RaceRow& race = RaceOf(call, request.raceEventId);
    CheckEntry(call, race, request.userCarId);
    return Open<StartRaceResponse>(call, race, request.userCarId, race.fuelCost);
}

Shared<StartRaceResponse> RetryRace(Call& call, const RetryRaceRequest& request) {
    const Running running = FindOpen(call, request.raceToken, request.raceEventId);
    const RaceRow& race = RaceOf(call, request.raceEventId);
    return Open<StartRaceResponse>(call, race, running.race->userCarId, race.fuelCost);
}

// The race that the player has just lost, once more; an advert pays for the fuel.
Shared<game::RematchAdResponse> RematchForAd(Call& call, const RematchRequest& request) {
    if (request.adType != "rematch") Refuse(400, "There is no such advert");
    const RaceRow& race = RaceOf(call, request.raceEventId);
    bool isJustLost = false;
    call.store.One(
        "SELECT race = ? AND NOT won FROM result WHERE player = ? ORDER BY time DESC LIMIT 1",
        [&](const Row& row) { isJustLost = row.Number(0) != 0; }, race.id, call.player.id);
    call.Require(isJustLost, "Only a lost race has a rematch");
    CheckEntry(call, race, request.userCarId);
    const auto ad = WatchAd(call, "Rematch");
    const auto answer = Open<game::RematchAdResponse>(call, race, request.userCarId, 0);
    answer->rewardedAd = ad;
    return answer;
}

// What no race can give. An honest game never sends it, so the race is closed without a reward.
std::string WhyImpossible(const Call& call, const EndRaceRequest& result, const RaceRow& race,
                          const Running& running) {
    const double since = (call.Now() - running.started).TotalSeconds();
    if (!(result.finishTime > 0) || result.finishTime > since + 1) return "The time doesn't fit the race";
    if (result.position > 0 && result.finishTime < kShortestTrack / kTopSpeedMS)
        return "The time doesn't fit the race";
    const auto field = static_cast<int32_t>(race.gridSlots.size()) + 1;
    if (result.position < 0 || std::max(result.position, result.rivalPosition) > field ||
        result.position == result.rivalPosition)
        return "The place doesn't fit the field";
    if (std::min({result.overtakePoints, result.driftPoints, result.draftPoints, result.airTimePoints}) < 0)
        return "The points don't fit the race";
    return "";
}

// The levels that the player's experience is worth now, with all that each of them gives.
void GiveLevels(Call& call, EndRaceResponse& answer) {
    const auto levels = RaiseLevel(call.player.level, call.player.xp);
    answer.rewardsBreakdown->levels = static_cast<int32_t>(levels.size());
    if (levels.empty()) return;
    Drawn drawn;
    for (const Shared<game::LevelData>& level : levels) {
        drawn.Add(*level);
        const auto crate = game::LootCratesDatabase::GetLootCrateByGUID(level->m_lootCrateId);
        if (!crate) continue;
        Random dice = call.Random("crate");
        drawn.Add(RollCrate(crate, dice));
    }
    answer.levelUpPrizes = call.GiveDrawn(drawn, game::CarReceivedSource::LevelUp, "level", answer.refunds);
}

// The tier that a win opens; none when it was open already.
List<Shared<UserTier>> Unlock(Call& call, const game::RaceEventReward& reward) {
    const auto unlocked = List<Shared<UserTier>>::New();
    if (reward.m_unlockTier < 1 || reward.m_unlockCarClass == game::CarClass::None) return unlocked;
    const std::string key = TierKey(reward.m_unlockCarClass, reward.m_unlockTier);
    if (call.Item<UserTier>("tier", key)) return unlocked;
    const auto tier = Make<UserTier>();
    tier->carClass = reward.m_unlockCarClass;
    tier->tierIndex = reward.m_unlockTier;
    call.SaveItem("tier", key, *tier);
    unlocked.Add(tier);
    return unlocked;
}

// A win brings things beside money too, and sometimes a crate, which is opened at once.
void GivePrizes(Call& call, const game::RaceEventReward& reward, EndRaceResponse& answer, bool isWon) {
    using game::RewardType;
    const game::RaceEventRewardBreakdown& breakdown = *answer.rewardsBreakdown;
    Drawn drawn;
    drawn.amounts = {{RewardType::Gold, breakdown.gold},
                     {RewardType::Cash, breakdown.cash + breakdown.cashForPoints},
                     {RewardType::XP, breakdown.xp + breakdown.xpForPoints}};
    Shared<game::LootCrateData> crate;
    if (isWon) {
        for (const auto& item : reward.m_additionalRewardArray) drawn.Add(item);
        if (const auto& bonus = reward.m_bonusRewards) {
            Random dice = call.Random("race");
            drawn.Add(DrawResources(*bonus, dice));
            crate = DrawCrate(*bonus, dice);
        }
    }
    answer.prizes = call.GiveDrawn(drawn, game::CarReceivedSource::EndRace, "race", answer.refunds);
    if (!crate) return;
    Random dice = call.Random("crate");
    answer.lootCratePrizes = Make<game::LootCratePrizes>();
    answer.lootCratePrizes->id = crate->m_ID;
    answer.lootCratePrizes->prizes =
        call.GiveDrawn(RollCrate(crate, dice), game::CarReceivedSource::LootCrate, "crate", answer.refunds);
}

Shared<EndRaceResponse> EndRace(Call& call, const EndRaceRequest& result) {
    const Running running = FindOpen(call, result.raceToken, result.raceEventId);
    const RaceRow& race = RaceOf(call, result.raceEventId);
    const auto seal =
        game::SealRaceEnd(ParseAnyJson(call.Body()).As<JsonObject>(), result.raceToken.ToString(),
                          call.GetKeys().seal, call.GetKeys().vector);
    if (!seal || result.raceEndId != seal) Refuse(409, "The result was changed on its way");
    CloseRaceOfKind(call, RaceKind::Plain);
    if (const std::string why = WhyImpossible(call, result, race, running); !why.empty())
        call.RefuseAndKeep(409, why);

    std::string tierKey;
    const auto tier = TierOf(call, race, tierKey);
    const RaceResult outcome{result.finishTime,     result.position,    result.rivalPosition,
                             result.overtakePoints, result.driftPoints, result.draftPoints,
                             result.airTimePoints};
    const bool isWon = IsWon(race, outcome);
    if (isWon) tier->CountWin(race.type, call.Now());
    call.SaveItem("tier", tierKey, *tier);

    const Shared<game::RaceEventReward> reward = FindReward(race);
    const auto answer = Make<EndRaceResponse>();
    answer->userTier = tier;
    answer->unlockedTiers = isWon ? Unlock(call, *reward) : List<Shared<UserTier>>::New();
    answer->rewardsBreakdown = RewardOf(*reward, outcome, isWon);

    GivePrizes(call, *reward, *answer, isWon);
    GiveLevels(call, *answer);

    call.store.Do(
        "INSERT INTO result (player, race, car, time, seconds, position, won) VALUES (?, ?, ?, ?, ?, ?, ?)",
        call.player.id, race.id, running.race->userCarId, call.Now().Ticks(),
        static_cast<double>(result.finishTime), result.position, isWon ? 1 : 0);
    return answer;
}

}  // namespace

void AddRaceRoutes(Routes& routes) {
    routes.Post("api/game/startracev2", &StartRace);
    routes.Post("api/game/retryrace", &RetryRace);
    routes.Post("api/game/rewardedad", &RematchForAd);
    routes.Post("api/game/endracev2", &EndRace);
}

}  // namespace torvex::backend
