// Things that people put beside a race: lamps, signs, hoardings, flags, gantries, stands, spectators, and set pieces.
#pragma once

#include "generator/tracks/scenery.h"

namespace torvex::generator {

// One of the strong colours that flags, shirts and awnings have.
Vector3 Bright(Dice& dice);

bool IsThing(const std::string& kind, const Place& place);
// One of the place's kits or houses, a plant, or one that all places have. Its front looks along -z.
Model BuildThing(const std::string& kind, const Place& place, uint32_t seed);

}  // namespace torvex::generator
