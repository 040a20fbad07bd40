// Our z points forward, the library's towards the viewer. Everything that crosses over goes through here.
// A mirrored axis turns triangles inside out, so their corners are handed over in the opposite order.
#pragma once

#include <math/mat4.h>
#include <math/vec3.h>

#include "core/math.h"

namespace torvex::gpu {

inline filament::math::float3 ToLibrary(const Vector3& v) { return {v.x, v.y, -v.z}; }
inline Vector3 FromLibrary(const filament::math::float3& v) { return {v.x, v.y, -v.z}; }
inline filament::math::mat4f ToLibrary(const Matrix4& place) {
    filament::math::mat4f mirrored;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row)
            mirrored[size_t(column)][size_t(row)] =
                place[column][row] * ((column == 2) != (row == 2) ? -1.0f : 1.0f);
    return mirrored;
}

}  // namespace torvex::gpu
