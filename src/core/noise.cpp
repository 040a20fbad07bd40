#include "core/noise.h"

#include "core/math.h"

namespace torvex {
namespace {

// Each corner of the grid has a slope of its own; this is how high that leads at an offset from it.
float Rise(double column, double row, float x, float y) {
    const auto whole = [](double number) {
        return static_cast<uint32_t>(static_cast<int64_t>(std::fmod(number, 65536)));
    };
    uint32_t hash = whole(column) * 0x9E3779B1u ^ whole(row) * 0x85EBCA77u;
    hash = (hash ^ hash >> 15) * 0x2C1B3C6Du;
    return (hash >> 31 ? x : -x) + (hash >> 30 & 1 ? y : -y);
}

float Fade(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

}  // namespace

float PerlinNoise(float x, float y) {
    if (!std::isfinite(x) || !std::isfinite(y)) return 0.5f;
    const float column = std::floor(x), row = std::floor(y);
    x -= column;
    y -= row;
    const float near = Lerp(Rise(column, row, x, y), Rise(column + 1, row, x - 1, y), Fade(x));
    const float far = Lerp(Rise(column, row + 1, x, y - 1), Rise(column + 1, row + 1, x - 1, y - 1), Fade(x));
    return Clamp01(0.5f + 0.5f * Lerp(near, far, Fade(y)));
}

}  // namespace torvex
