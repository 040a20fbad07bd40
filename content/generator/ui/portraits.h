// The profile pictures of players who don't exist: drawn people, each with a face, hair, clothes and a place of their own.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

// Each in two sizes, such as "textures/portrait_driver_7_128.png". Women have even numbers, men odd ones.
void WritePortraits(Output& output);

}  // namespace torvex::generator
