// Words on signs and banners, cut from the font of the game's titles.
#pragma once

#include "generator/forms/mesh.h"

namespace torvex::generator {

// Centred on the origin, to be read from -z. Capitals are that high, and on average no wider.
Mesh Lettering(const std::string& words, float high, const Vector3& colour,
               const std::string& slot = "plain");

}  // namespace torvex::generator
