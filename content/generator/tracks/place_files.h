// The materials of a place: its ground, roads, water and leaves.
#pragma once

#include "generator/tracks/place.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WritePlace(Output& output, const std::string& name, const Place& place);

}  // namespace torvex::generator
