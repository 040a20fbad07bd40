// A closed room that shows cars: walls, lamps and furniture from a list of blocks. Its light is worked out once and kept
// in the corners of its meshes, "NAME_Room" and "NAME_Floor".
#pragma once

#include "generator/description.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteRoom(Output& output, const std::string& name, const Description& from);

}  // namespace torvex::generator
