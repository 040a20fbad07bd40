// Requests tell the backend whether they may have advanced a goal of the season pass.
#pragma once

#include "game/data/goal_type.h"

namespace torvex::game {

// TODO(season pass): ask TorvexPassManager::IsGoalTypeActive.
inline bool IsGoalTypeActive(std::initializer_list<GoalTypeEnum>) { return false; }

}  // namespace torvex::game
