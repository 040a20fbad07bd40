/*
 * Treats hue as a circle of six sectors: HsvToRgb picks the order of the channels by sector, HueOf
 * finds the sector from the greatest channel, and WithHueOf chains both.
 */
#include "core/colour_utils.h"

namespace torvex {

Colour ColourUtils::HsvToRgb(float h, float s, float v) {
    const float sector = std::floor(h * 6), f = h * 6 - sector;
    const float p = v * (1 - s), q = v * (1 - f * s), t = v * (1 - (1 - f) * s);
    const Colour sectors[] = {{v, t, p}, {q, v, p}, {p, v, t}, {p, q, v}, {t, p, v}, {v, p, q}};
    if (sector < -1 || sector > 6)
        return s == 0 ? Colour{Clamp01(v), Clamp01(v), Clamp01(v)} : Colour::kBlack;
    // Adding 6 lets sector -1 wrap to 5, and hue 1, sector 6, falls back on 0: red again.
    const Colour& found = sectors[(static_cast<int>(sector) + 6) % 6];
    return {Clamp01(found.r), Clamp01(found.g), Clamp01(found.b)};
}

float ColourUtils::HueOf(const Colour& c) {
    const float most = std::max({c.r, c.g, c.b}), range = most - std::min({c.r, c.g, c.b});
    if (range <= 0) return 0;
    const float sector = most == c.r   ? (c.g - c.b) / range
                         : most == c.g ? (c.b - c.r) / range + 2
                                       : (c.r - c.g) / range + 4;
    // Reds that lean to blue come out negative: (1, 0, 0.5) gives -0.5, moved to 5.5, hue 0.917.
    return (sector < 0 ? sector + 6 : sector) / 6;
}

Colour ColourUtils::WithHueOf(const Colour& colour, const Colour& other) {
    const float value = std::max({colour.r, colour.g, colour.b});
    const float saturation = value > 0 ? 1 - std::min({colour.r, colour.g, colour.b}) / value : 0;
    return HsvToRgb(HueOf(other), saturation, value).WithAlpha(colour.a);
}

}  // namespace torvex
