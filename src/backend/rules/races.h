// What a race costs, whether it may be run, and what it pays. Plain functions of tables, records and time.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/race_responses.h"

namespace torvex::backend {

// A race of the road map, as the sheet "TierImport" tells it.
struct RaceRow {
    REGISTERED_VALUE(RaceRow)
    Guid id;
    game::RaceEventType type = game::RaceEventType::None;
    std::string name, reward, winCondition = "Position";
    float winParameter = 1;
    int32_t fuelCost = 0, maxRaces = 0, periodMinutes = 0;
    Guid tierId;
    std::vector<std::string> gridSlots;  // one for each opponent
};

struct TierRow {
    REGISTERED_VALUE(TierRow)
    Guid id;
    game::CarClass carClass = game::CarClass::None;
    int32_t tier = 0;
};

struct RewardRow {
    REGISTERED_VALUE(RewardRow)
    std::string name;
    int32_t goldForWin = 0, cashForWin = 0, xpForWin = 0, clubPointsForWin = 0;
    int32_t goldForFail = 0, cashForFail = 0, xpForFail = 0, clubPointsForFail = 0;
    game::CarClass unlockCarClass = game::CarClass::None;
    int32_t unlockTier = 0;
    float overtakesCash = 0, overtakesXp = 0, driftingCash = 0, driftingXp = 0;
    float draftingCash = 0, draftingXp = 0, airTimeCash = 0, airTimeXp = 0;
    int32_t maxPointsCash = 0, maxPointsXp = 0;
};

struct LevelRow {
    REGISTERED_VALUE(LevelRow)
    int32_t level = 0, xp = 0;  // experience that leads on from this level
    int32_t cash = 0, gold = 0, customisationCredits = 0;
    int32_t bronzeKeys = 0, silverKeys = 0, goldKeys = 0, resourceKeys = 0, fusionKeys = 0;
};

// What the player reports of a race.
struct RaceResult {
    float finishTime = 0;
    int32_t position = 0, rivalPosition = -1;  // -1 without somebody to beat
    int32_t overtakePoints = 0, driftPoints = 0, draftPoints = 0, airTimePoints = 0;
};

const RaceRow* FindRace(const Tables& tables, const Guid& id);
const TierRow* FindTier(const Tables& tables, const Guid& id);
const RewardRow& FindReward(const Tables& tables, const std::string& name);  // throws ContentError

bool IsWon(const RaceRow& race, const RaceResult& result);
Shared<game::RaceEventRewardBreakdown> RewardOf(const RewardRow& reward, const RaceResult& result,
                                                bool isWon);

// Levels that the experience is worth, one after the other; level and xp change with them.
std::vector<const LevelRow*> RaiseLevel(const std::vector<LevelRow>& levels, int64_t& level, int64_t& xp);

}  // namespace torvex::backend
