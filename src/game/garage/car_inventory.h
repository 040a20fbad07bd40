// How the garage lists the player's cars, and which of them a fusion uses up.
#pragma once

#include "game/data/wire/user_car.h"
#include "game/garage/car_sorters.h"

namespace torvex::game {

class ICarFilter;

constexpr int kCarsPerInventoryRow = 3;

struct CarSort {
    CarSortValueType key = CarSortValueType::None;
    CarSortSelectionType direction = CarSortSelectionType::None;

    bool operator==(const CarSort&) const = default;
};

// The hero cars as they stand, then the others that match. Unsorted, those run from the highest garage slot down.
// A car whose model the catalogue lacks is left out.
List<Shared<UserCar>> ListInventoryCars(const ICarFilter& filter, CarSort sort);

// The place of either car: the later row wins, within a row the earlier cell. Else the first place; -1 without cars.
int FindFocusedCar(const List<Shared<UserCar>>& cars, const Shared<UserCar>& focus,
                   const Shared<UserCar>& selected);

int32_t SaleValueOf(const Shared<UserCar>& car);  // cash, with upgrades and looks; 0 for no car

struct FodderCar {
    Shared<UserCar> car;
    int32_t points = 0;
};
struct TrimmedFodder {
    List<Shared<UserCar>> used = List<Shared<UserCar>>::New(), saved = List<Shared<UserCar>>::New();
};
// From the most valuable car down, each one is saved if the rest still bring the required points.
TrimmedFodder TrimFodder(std::vector<FodderCar> chosen, int32_t requiredPoints);

}  // namespace torvex::game
