// What is seen of a track: land, road and scenery in stretches, and the furniture that a race shows or hides.
#pragma once

#include "generator/node_text.h"
#include "generator/tracks/scenery.h"
#include "generator/workshop.h"

namespace torvex::generator {

// Adds the nodes "Look", "Furniture" and "Alive". Details end sooner on a track where a view would hold too many triangles.
void WriteLook(Output& output, NodeText& track, const Place& place, const Layout& layout,
               const RoadLine& road, const Land& land, const Scenery& scenery);

}  // namespace torvex::generator
