// The bar of a smash race, in the race and on its result.
#pragma once

#include <cstdint>
#include <span>

namespace torvex::game {

// From 0 to 1. Each star has its points, rising, and its place on the bar; between two the bar rises evenly.
float SmashBarFill(int32_t points, int stars, std::span<const int32_t> steps, std::span<const float> places);

}  // namespace torvex::game
