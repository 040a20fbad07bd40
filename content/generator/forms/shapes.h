// Simple bodies the car and track builders put together: turned parts, swept bars, rounded boxes, plates.
#pragma once

#include <string>
#include <vector>

#include "generator/forms/mesh.h"

namespace torvex::generator {

Matrix4 Placed(const Vector3& at, float yaw = 0.0f, float pitch = 0.0f, float roll = 0.0f,
               const Vector3& scale = Vector3(1.0f));

// A point of a profile; at a sharp one the shading breaks.
struct ProfilePoint {
    float along, radius;
    bool sharp = false;
    float shade = 1.0f;
};
// Turned about the x axis; the outside lies to the left when walking along the profile.
void Turn(Mesh& mesh, const std::string& slot, const std::vector<ProfilePoint>& profile, int segments,
          float from = 0.0f, float to = 2.0f * kPi, const Vector3& tint = Vector3(1.0f));

// A bar swept along a path; the section is a rounded rectangle or an ellipse with the given half sizes.
struct SweepPoint {
    Vector3 at;
    Vector2 half;
};
void Sweep(Mesh& mesh, const std::string& slot, const std::vector<SweepPoint>& path, const Vector3& up,
           int sides = 8, float square = 0.0f, bool caps = true, const Vector4& colour = Vector4(1.0f));

// A box with bevelled edges.
void Box(Mesh& mesh, const std::string& slot, const Vector3& centre, const Vector3& half, float bevel = 0.0f,
         const Vector4& colour = Vector4(1.0f));
void BoxAt(Mesh& mesh, const std::string& slot, const Matrix4& place, const Vector3& half, float bevel = 0.0f,
           const Vector4& colour = Vector4(1.0f));

// A smooth closed body through rings of points (a mirror, a seat): every ring has the same number of points.
void Loft(Mesh& mesh, const std::string& slot, const std::vector<std::vector<Vector3>>& rings, bool closed,
          bool caps, const Vector4& colour = Vector4(1.0f),
          const Vector3& facing = Vector3(0, 1, 0));  // where an open sheet looks

// A ball or egg.
void Egg(Mesh& mesh, const std::string& slot, const Vector3& centre, const Vector3& radius, int rings = 8,
         int segments = 12, const Vector4& colour = Vector4(1.0f));

}  // namespace torvex::generator
