// The map as a model on a table: an island with hills and woods, a road from pin to pin, and the sea round it.
// Writes the meshes "NAME_Land" and "NAME_Sea", and the template "NAME_Pins" with a node for each pin.
#pragma once

#include "generator/description.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteIsland(Output& output, const std::string& name, const Description& from);

}  // namespace torvex::generator
