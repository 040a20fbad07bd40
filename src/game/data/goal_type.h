// What a goal of the season pass counts. On the wire it is a number.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// clang-format off
ENUM(GoalTypeEnum, int32_t, None = -1, Race, WinRace, Spend, Earn, Hold, EquipAugments, Upgrade, Drift, Draft, Airtime,
     Overtake, BeatTime, Collide, TorvexBonus, SpendOnCustomisations, UseNitros, EnterPvGEvent, PlaceInPvGEvent,
     EnterLadderEvent, ReachLadderRung, CompleteLadder, AttainCar, OpenCrates, CustomiseCar, FuseCar, LogIn,
     DriftSeconds, DraftSeconds, AirtimeSeconds, MaxUpgrades = 31)
// clang-format on

}  // namespace torvex::game
