// What is left of a thing when it is seen from afar.
#pragma once

#include "generator/forms/mesh.h"

namespace torvex::generator {

// Leaves out its parts that are thinner than so many metres, as far as it keeps its outline, and undersides.
Mesh WithoutDetails(const Mesh& mesh, float thin);

// All surfaces but lamps and leaves in one slot, "distant": their textures can't be made out.
Mesh InOneColour(const Mesh& mesh);

}  // namespace torvex::generator
