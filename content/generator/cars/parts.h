// Parts that are fixed to a finished body: mirrors, lamps' insides, grille bars, wings, exhausts, the cockpit.
#pragma once

#include "generator/cars/body.h"

namespace torvex::generator {

// Everything on the right half; the car mirrors it.
void AddHalfParts(Mesh& half, const Body& body, const Description& car, int detail);
// What exists once: steering wheel, plates, the maker's name.
void AddMiddleParts(Mesh& whole, const Body& body, const Description& car, const std::string& maker,
                    int detail);
// Where a pipe ends: against the lower edge of the tail, or a little out of it.
Vector3 ExhaustAt(const Body& body, const Description& exhaust);
// What turns with a front wheel, around the wheel's middle; empty for most cars.
Mesh BuildSteeredFender(const Description& car);

}  // namespace torvex::generator
