// What rules ask of the player's garage. Who keeps the garage answers; without one there are no cars.
#pragma once

#include "game/data/wire/user_car.h"

namespace torvex::game {

struct PlayerGarage {
    static inline std::function<List<Shared<UserCar>>()> UserCars;
    static List<Shared<UserCar>> All() { return UserCars ? UserCars() : nullptr; }
};

}  // namespace torvex::game
