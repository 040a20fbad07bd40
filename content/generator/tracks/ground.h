// What cars meet on a track: the surfaces under their wheels, by layer, and the walls that hold them.
#pragma once

#include "generator/tracks/road.h"
#include "generator/tracks/scenery.h"

namespace torvex::generator {

// By layer: the floors of roads and run-offs, Water and DeepWater in fords, Reset, WallCollision.
std::map<std::string, Mesh> LayGround(const Place& place, const Layout& layout, const RoadLine& road,
                                      const Land& land, const Room& room);

}  // namespace torvex::generator
