// What every car has to pass before its files are written.
#pragma once

#include "generator/cars/car.h"

namespace torvex::generator {

// Empty for a sound car. Else what is wrong: too many triangles, a mount in the air, a hole or a skin inside out.
std::string Inspect(const CarSet& car, bool isOpen);

}  // namespace torvex::generator
