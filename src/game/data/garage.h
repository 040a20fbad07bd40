// What rules ask of the player's garage. Who keeps the garage answers; without one there are no cars.
#pragma once

#include "game/data/wire/user_car.h"

namespace torvex::game {

struct PlayerGarage {
    static inline std::function<List<Shared<UserCar>>()> UserCars;
    static List<Shared<UserCar>> All() { return UserCars ? UserCars() : nullptr; }

    static bool OwnsTypeOfCar(const Guid& carId) {
        return std::ranges::any_of(All(),
                                   [&](const Shared<UserCar>& car) { return car->carGUID() == carId; });
    }
    // The levels of its six upgrades together; one under way doesn't count yet.
    static int32_t GetUserCarUpgradeTotal(UserCar& car) {
        int32_t total = 0;
        for (const uint8_t level : car.getAllUpgradeLevels()) total += level;
        return total;
    }
};

}  // namespace torvex::game
