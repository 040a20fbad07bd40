// What cars wear: the factory looks, and a paint for whoever likes it otherwise.
#pragma once

#include "backend/tables.h"
#include "core/random.h"
#include "game/data/cars/car_data.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {

// The key of any paint that the car can wear; empty when there is none.
std::string AnyPaint(const game::CarData& model, const Tables& tables, torvex::Random& dice);

void WearFactoryLooks(game::UserCar& car, const game::CarData& model, const Tables& tables);

}  // namespace torvex::backend
