// Coherent noise: the same position always gives the same value, and near positions similar ones.
#pragma once

namespace torvex {

// From 0 to 1; it rises and falls about once in each unit.
float PerlinNoise(float x, float y);

}  // namespace torvex
