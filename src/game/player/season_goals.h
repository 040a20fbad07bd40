// Requests tell the backend whether they may have advanced a goal of the season pass.
#pragma once

#include "game/data/goal_type.h"

namespace torvex::game {

// Whether a goal that isn't complete counts one of these.
bool IsGoalTypeActive(std::initializer_list<GoalTypeEnum> types);

}  // namespace torvex::game
