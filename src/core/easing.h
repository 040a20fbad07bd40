// How something gets from 0 to 1. The names say where it is slow: In at its start, Out at its end.
#pragma once

#include "core/shape.h"

namespace torvex {

ENUM(Easing, uint8_t, Linear, CubicIn, CubicOut, CubicInOut, SineIn, SineOut, SineInOut, ExpoIn, ExpoOut,
     ExpoInOut,
     Step)  // stays at 0 until the end

float Ease(Easing easing, float t);

}  // namespace torvex
