// Size, density and safe area of the display: the window's, or simulated ones in a headless run.
#pragma once

#include "core/math.h"

namespace torvex {

class Display {
public:
    static Vector2 Size();                      // pixels
    static float Dpi();                         // pixels an inch; 0 when it doesn't tell
    static void Simulate(const Vector2& size);  // of a run without a window
};

}  // namespace torvex
