// What a car wears when it leaves the factory.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {

void WearFactoryLooks(game::UserCar& car, const Tables& tables);

}  // namespace torvex::backend
