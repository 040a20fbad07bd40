// What a race costs, whether it may be run, and what it pays. Plain functions of tables, records and time.
#pragma once

#include "backend/tables.h"
#include "game/data/api/races.h"
#include "game/data/levels.h"
#include "game/data/races/race_event_data.h"
#include "game/data/races/race_event_reward.h"
#include "game/data/wire/forward.h"

namespace torvex::backend {

// A race of the road map, as the sheet "TierImport" tells it.
struct RaceRow {
    REGISTERED_VALUE(RaceRow)
    Guid id;
    game::RaceEventType type = game::RaceEventType::None;
    std::string name;
    game::RaceEventWinConditionType winCondition = game::RaceEventWinConditionType::Position;
    int32_t winParameter = 1;
    int32_t fuelCost = 0, maxRaces = 0, periodMinutes = 0;
    bool isSuperBoost = false;  // the player may race it with a full boost upgrade
    Guid tierId;
    std::vector<std::string> gridSlots;  // one for each opponent
};

struct TierRow {
    REGISTERED_VALUE(TierRow)
    Guid id;
    game::CarClass carClass = game::CarClass::None;
    int32_t tier = 0;
};

const RaceRow* FindRace(const Tables& tables, const Guid& id);
const TierRow* FindTier(const Tables& tables, const Guid& id);
int32_t FirstRoadTier(const Tables& tables);  // a new player's; throws ContentError if there is no such tier
Shared<game::RaceEventReward> FindReward(const RaceRow& race);  // throws ContentError

// For the races of the map and of events. The wanted number is a place, or metres or seconds of a skill.
bool IsWon(game::RaceEventWinConditionType condition, int32_t wanted, const game::RaceResult& result);
Shared<game::RaceEventRewardBreakdown> RewardOf(const game::RaceEventReward& reward,
                                                const game::RaceResult& result, bool isWon);

// Levels that the experience is worth, one after the other; level and xp change with them.
std::vector<Shared<game::LevelData>> RaiseLevel(int64_t& level, int64_t& xp);

}  // namespace torvex::backend
