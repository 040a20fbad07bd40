// Which of a race's up to three conditions the player's garage meets, one by one, for a display.
#pragma once

#include "game/data/races/entry_criteria.h"

namespace torvex::game {

// The car is the one that he would take; it may be none. Conditions that are joined by "and" are judged for one car at
// once, the one that meets most of them; alternatives may be met by different cars.
std::array<bool, 3> CriteriaMet(const Shared<RaceEventEntryCriteria>& criteria, const Shared<UserCar>& car);

}  // namespace torvex::game
