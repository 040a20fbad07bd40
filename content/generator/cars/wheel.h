// Wheels: tyre, turned rim, spokes of many styles, brake disc and caliper. The outer face looks along +x.
#pragma once

#include "generator/description.h"
#include "generator/forms/mesh.h"

namespace torvex::generator {

struct WheelSize {
    float radius = 0.34f, width = 0.25f, rim = 0.25f;
};

// detail: 0 finest, 2 coarsest
Mesh BuildWheel(const WheelSize& size, const Description& style, int detail);
Mesh BuildCaliper(const WheelSize& size, const Description& style, int detail);

}  // namespace torvex::generator
