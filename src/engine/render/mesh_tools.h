// Meshes made by program. Each has one slot.
#pragma once

#include "core/spline.h"
#include "engine/render/mesh.h"

namespace torvex {

struct MeshUtils {
    static Shared<Mesh> GetCube(float xSize, float ySize, float zSize);  // eight corners, without normals
    static Shared<Mesh> GetSphere(float radius);
};

struct SplineUtils {
    struct Ribbon {
        std::vector<Vector3> vertices;
        std::vector<uint32_t> triangles;
    };
    // A flat strip along a part of a spline, as wide as the third value of its points says: to the left, and to the
    // right. A part shorter than a metre gives none.
    static Ribbon GenerateMeshForSplineSection(const Spline& spline, float start, float end);
};

// The light of the surroundings, as nine numbers for each colour.
struct LightProbeUtil {
    using Coefficients = std::array<std::array<float, 9>, 3>;

    // What reaches a surface that looks along the normal. Out of doors it is the same everywhere.
    static Vector3 SampleLightProbe(const Vector3& normal);
    static Vector3 ShadeSH9(const Coefficients& coefficients, const Vector3& normal);
};

}  // namespace torvex
