// Converts coordinates: our z points forward, Filament's towards the viewer. The mirrored axis flips the winding
// of triangles, so their indices are reversed.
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
// For what has no frame of ours, such as a projection.
inline filament::math::mat4f Unmirrored(const Matrix4& matrix) {
    filament::math::mat4f same;
    std::copy_n(&matrix[0][0], 16, &same[0][0]);
    return same;
}
// A camera's own space looks along -z for both; only the world is mirrored.
inline filament::math::mat4f EyeToLibrary(const Matrix4& cameraToWorld) {
    filament::math::mat4f place = Unmirrored(cameraToWorld);
    for (size_t column = 0; column < 4; ++column) place[column].z *= -1;
    return place;
}

}  // namespace torvex::gpu
