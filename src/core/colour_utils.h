// Conversions between colour models.
#pragma once

#include "core/math.h"

namespace torvex {

struct ColourUtils {
    // Hue, saturation and value from 0 to 1. Red is at both ends of the hues.
    static Colour HsvToRgb(float h, float s, float v);
    static float HueOf(const Colour& colour);  // 0 for greys
    // The colour with another one's hue; its saturation, value and alpha stay.
    static Colour WithHueOf(const Colour& colour, const Colour& other);
};

}  // namespace torvex
