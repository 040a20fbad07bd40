// Tells what lies in the build's content folder, for people who look for a mesh or a place on a track.
#pragma once

#include "core/prelude.h"

namespace torvex::generator {

// Prints meshes (triangles, where they lie, slots) and the nodes of templates whose names hold the word.
void Show(const std::string& folder, const std::string& word);

}  // namespace torvex::generator
