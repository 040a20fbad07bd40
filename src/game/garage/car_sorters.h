// The orders in which the garage can list the player's cars.
#pragma once

#include "game/data/cars/car_data.h"

namespace torvex::game {

struct UserCar;

ENUM(CarSortSelectionType, int32_t, None, Ascending, Descending)
ENUM(CarSortValueType, int32_t, None, PP, Tier, Stars, CarClass, Name, Manufacturer, ClubPoint, Fusion)

// Ties go by model name, except for club points and fusion value. The key None leaves the list as it is.
void SortUserCars(const List<Shared<UserCar>>& cars, CarSortValueType key, CarSortSelectionType direction);

// Below 0 when the left car stands first. A pair that can't be compared logs an error and counts as equal.
int CompareUserCars(const Shared<UserCar>& left, const Shared<UserCar>& right, CarSortValueType key,
                    CarSortSelectionType direction);

}  // namespace torvex::game
