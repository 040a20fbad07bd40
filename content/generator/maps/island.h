// A world map: regions with their ground, woods and landmarks, the roads between them, and the markers of the races.
// content/maps/Island.yaml explains the keys.
#pragma once

#include "generator/description.h"
#include "generator/workshop.h"

namespace torvex::generator {

// The meshes NAME_Land, NAME_Things and NAME_Sea, and the template NAME_Markers. Landmarks come from the places and
// kits in the content folder.
void WriteIsland(Output& output, const std::string& name, const Description& from,
                 const std::string& content);

}  // namespace torvex::generator
