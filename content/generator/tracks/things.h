// Things that people put beside a race: lamps, signs, hoardings, flags, gantries, stands, spectators, and set pieces.
#pragma once

#include "generator/tracks/scenery.h"

namespace torvex::generator {

// Everything faces the road: its front looks along -z.
Model BuildThing(const std::string& kind, const Place& place, uint32_t seed);

}  // namespace torvex::generator
