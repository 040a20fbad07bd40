// The levels of the season pass. Game and backend work out levels and prices with the same functions.
#pragma once

#include "game/data/events/live_event.h"
#include "game/data/wire/season_pass.h"

namespace torvex::game {

struct PassLevelStep {
    int32_t points = 0;      // from the season's start
    int32_t costToSkip = 0;  // gold, for the whole level
};

// In order; the first one is level 1.
class PassLevels {
public:
    PassLevels() = default;
    explicit PassLevels(std::vector<PassLevelStep> steps) : m_steps(std::move(steps)) {}
    explicit PassLevels(const List<Shared<PassLevel>>& levels);

    int32_t Count() const { return static_cast<int32_t>(m_steps.size()); }
    int32_t LevelAt(int32_t points) const;      // 0 below the first one
    int32_t PointsLimit(int32_t level) const;   // to reach it; 0 for a level that doesn't exist
    // What is still to be paid for it: of the next level only the missing share, and nothing for one that is reached.
    int32_t CostToSkip(int32_t level, int32_t points) const;

private:
    std::vector<PassLevelStep> m_steps;
};

// A pass names its rewards like live events do.
Shared<LiveEventReward> ToLiveEventReward(const Reward& reward);

}  // namespace torvex::game
