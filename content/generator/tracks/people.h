// Spectators. They look along -z, with their feet or their seat at the origin.
#pragma once

#include "generator/forms/mesh.h"

namespace torvex::generator {

Mesh Standing(Dice& dice, bool isFar);
// In orange, with a flag that he holds out towards the road.
Mesh Marshal(Dice& dice, bool isFar);
// One of many on a stand: only what shows above the row before him.
Mesh InTheStand(Dice& dice, bool isFar);

}  // namespace torvex::generator
