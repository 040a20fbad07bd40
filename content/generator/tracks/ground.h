// What cars meet on a track: the surfaces under their wheels, by layer, and the walls that hold them.
#pragma once

#include "generator/tracks/road.h"

namespace torvex::generator {

// By layer: Road, RoadRunOff, BeachRunOff, MudRunOff, Reset, WallCollision.
std::map<std::string, Mesh> LayGround(const Place& place, const Layout& layout, const RoadLine& road,
                                      const Land& land);

}  // namespace torvex::generator
