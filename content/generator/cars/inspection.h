// What every car has to pass before its files are written.
#pragma once

#include "generator/cars/car.h"

namespace torvex::generator {

// Empty for a sound car. Else what a player would see: too coarse a skin, a hole or a skin inside out, seats outside, a
// hidden plate or mirror; or too many triangles, or a mount in the air.
std::string Inspect(const CarSet& car, bool isOpen);

}  // namespace torvex::generator
