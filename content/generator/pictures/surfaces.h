// Tiling surfaces and leaves, painted by the program. Each surface holds a tone between two colours that the place
// chooses, its relief and its shape as a normal, so one set serves all places.
#pragma once

#include "generator/pictures/picture.h"

namespace torvex::generator {

// Square layers below each other. Red: tone. Green, blue: normal across and up. Alpha: height.
Picture PaintSurfaces();
// The number of a layer: "grass", "rock", "asphalt".
int SurfaceNumber(const std::string& name);
// In the order of Leaf. Red: tone. Green: blossom. Blue: thickness. Alpha: shape.
Picture PaintLeaves();
// What both take in a device's memory, with all their smaller levels.
size_t BytesOfSurfacesAndLeaves();

}  // namespace torvex::generator
