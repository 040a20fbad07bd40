// What is seen through a car's windows: seats, dashboard, doors from inside, and the driver.
#pragma once

#include "generator/cars/body.h"

namespace torvex::generator {

// The right half; the car mirrors it.
void AddCockpit(Mesh& half, const Body& body, const Description& car, int detail);
// On the left, with the driver behind it and the instruments before it.
void AddSteeringWheel(Mesh& whole, const Body& body, const Description& car, int detail);

}  // namespace torvex::generator
