// Layer masks for the ray casts around a car.
#pragma once

#include "core/shape.h"

namespace torvex {

class RaycastMask {
public:
    NESTED_ENUM(eLayers, uint8_t, None = 0, CarCollider = 1, CarWheel = 2, RenderToDepthProxy = 4, Car = 7)

    static uint32_t GetMask(eLayers doNotCollideLayers);    // all others, from 0 to 30
    static uint32_t GetIncludeMask(eLayers collideLayers);  // only these
    static std::optional<int> GetLayer(eLayers layer);      // of the first one that is named; none for None
};

}  // namespace torvex
