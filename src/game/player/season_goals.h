// What the season pass can ask of the player. Requests tell the backend whether they may have advanced such a goal.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// clang-format off
ENUM(GoalTypeEnum, int32_t, None = -1, Race, WinRace, Spend, Earn, Hold, EquipAugments, Upgrade, Drift, Draft, Airtime,
     Overtake, BeatTime, Collide, TorvexBonus, SpendOnCustomisations, UseNitros, EnterPvGEvent, PlaceInPvGEvent,
     EnterLadderEvent, ReachLadderRung, CompleteLadder, AttainCar, OpenCrates, CustomiseCar, FuseCar, LogIn,
     DriftSeconds, DraftSeconds, AirtimeSeconds, MaxUpgrades = 31)
// clang-format on

// TODO(season-pass): ask TorvexPassManager::IsGoalTypeActive.
inline bool IsGoalTypeActive(std::initializer_list<GoalTypeEnum>) { return false; }

}  // namespace torvex::game
