// The line of a track for screens: the sprite "track_" with the layout's name, to lie over a picture of its place.
#pragma once

#include "generator/tracks/road_line.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteMap(Output& output, const Layout& layout, const RoadLine& road);

}  // namespace torvex::generator
