// What nobody may see beside a road.
#pragma once

#include "generator/tracks/scenery.h"

namespace torvex::generator {

// Stops the build, with all that is wrong: people on the cars' side of a barrier, plants in stands, what stands on
// nothing, wires without a pole, and arrows under water.
void InspectScenery(const Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
                    const Land& land);

// The same for land and water that lie over the road.
void InspectLand(const Stretches& land, const Layout& layout, const RoadLine& road);

}  // namespace torvex::generator
