// What a car wears when it leaves the factory.
#pragma once

#include "backend/tables.h"
#include "game/data/cars/car_data.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {

void WearFactoryLooks(game::UserCar& car, const game::CarData& model, const Tables& tables);

}  // namespace torvex::backend
