// The table from which the game tells how hard a race is for a car.
#pragma once

#include "game/data/cars/car_data.h"
#include "generator/workshop.h"

namespace torvex::generator {

// Also reports, tier by tier, how the races look to a stock car and to a fully upgraded one. Refuses a tier that is
// all easy for the first, or all out of reach for the second.
void WriteDifficulties(Output& output, const std::string& tables, const game::CarDatabaseAsset& cars);

}  // namespace torvex::generator
