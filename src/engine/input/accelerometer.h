// How the device is held.
#pragma once

#include "core/math.h"

namespace torvex {

struct Accelerometer {
    // Towards the ground, in g: x to the right of the screen, y up. A desktop has none and leaves it at zero.
    static inline Vector3 Acceleration{0};
};

}  // namespace torvex
