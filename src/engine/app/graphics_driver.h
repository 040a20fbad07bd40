// What the window's graphics can do. Window::GraphicsDriver() has their name.
#pragma once

#include <string>

namespace torvex {

int LargestTexture();  // pixels along an edge; 0 when unknown

struct GraphicsFacts {
    std::string chip, vendor, version;  // version: of the interface, "4.5 (Core Profile) Mesa 22.3.6"
    int largestTexture = 0;             // pixels on a side
    int renderTargets = 0;              // that one draw call can fill
};
const GraphicsFacts& Graphics();  // all empty without a window

}  // namespace torvex
