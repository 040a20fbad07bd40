// What the window's graphics can do. Window::GraphicsDriver() has their name.
#pragma once

namespace torvex {

int LargestTexture();  // pixels along an edge; 0 when unknown

}  // namespace torvex
