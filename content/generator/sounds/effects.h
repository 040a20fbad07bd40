// Tyres, weather, hits and people.
#pragma once

#include "generator/sounds/wave.h"

namespace torvex::generator {

struct Effect {
    const char* name;
    float loudness;
    Wave (*make)();
};
std::span<const Effect> Effects();

}  // namespace torvex::generator
