// Skin of a solid given by a function: where the function is zero is the surface, inside it is negative.
// The skin is meshed once, cut along lines drawn on it, and thinned out for each detail level.
#pragma once

#include <functional>
#include <vector>

#include "generator/forms/numbers.h"
#include "generator/forms/parallel.h"

namespace torvex::generator {

struct Field {
    virtual ~Field() = default;
    virtual float At(const Vector3& p) const = 0;
    virtual Dual Slope(const Vector3& p) const = 0;  // value with gradient
};

struct Skin {
    std::vector<Vector3> positions, normals;
    std::vector<uint32_t> corners;  // three a triangle
    std::vector<uint8_t> labels;    // one a triangle: which panel it belongs to
    std::vector<uint8_t> pinned;    // one a vertex: lies on the middle or on a drawn line and stays there
    std::vector<float> care;        // one a vertex, or none: how much an error there counts
    size_t Triangles() const { return labels.size(); }
};

// Meshes the part with x >= 0 of a field that is symmetrical in x. Vertices lie exactly on the surface.
Skin MeshHalf(const Field& field, const Vector3& low, const Vector3& high, float cell);

// Moves a point onto the surface and gives its normal; with keepMiddle it stays in the plane x = 0.
void Settle(const Field& field, Vector3& p, Vector3& normal, bool keepMiddle, int steps = 3);

// Splits triangles along the line where the drawing is zero. Triangles for which allowed(label, centre, normal)
// holds and that lie where the drawing is negative take the new label.
using Drawing = std::function<float(const Vector3&)>;
using Allowed = std::function<bool(uint8_t label, const Vector3& centre, const Vector3& normal)>;
constexpr uint8_t kNoLabel = 255;  // the triangles are split and keep theirs
// Nothing outside the reach is looked at.
struct Reach {
    Vector3 low{-1e9f}, high{1e9f};
};
void Cut(Skin& skin, const Field& field, const Drawing& drawing, const Allowed& allowed, uint8_t label,
         const Reach& reach = {});

// Removes vertices where the shape, its normals and the borders between labels suffer least.
void ThinOut(Skin& skin, size_t triangles);

}  // namespace torvex::generator
