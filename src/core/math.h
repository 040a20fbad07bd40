// Vectors, rotations and colours. x points right, y up, z forward; positive yaw turns right; angles are in
// degrees. `a * b` on rotations applies b first.
#pragma once

#define GLM_FORCE_SILENT_WARNINGS
#define GLM_FORCE_XYZW_ONLY
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include "core/prelude.h"

namespace torvex {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Matrix4 = glm::mat4;
using Quaternion = glm::quat;

constexpr float kPi = 3.14159265358979f;
constexpr Vector3 kUp{0, 1, 0};
constexpr Vector3 kForward{0, 0, 1};
constexpr Vector3 kRight{1, 0, 0};

constexpr float Radians(float degrees) { return degrees * (kPi / 180.0f); }
constexpr float Degrees(float radians) { return radians * (180.0f / kPi); }
constexpr float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }
constexpr float Lerp(float from, float to, float t) { return from + (to - from) * t; }
inline Vector3 Lerp(const Vector3& from, const Vector3& to, float t) { return from + (to - from) * t; }

// Where a value lies between two bounds, 0 to 1; 0 when the bounds are equal.
constexpr float Fraction(float value, float from, float to) {
    return from == to ? 0.0f : Clamp01((value - from) / (to - from));
}

// Moves towards a target by at most a step.
constexpr float MoveTowards(float value, float target, float step) {
    return value < target ? std::min(value + step, target) : std::max(value - step, target);
}

inline float Dot(const Vector3& a, const Vector3& b) { return glm::dot(a, b); }
inline Vector3 Cross(const Vector3& a, const Vector3& b) { return glm::cross(a, b); }
inline float Length(const Vector3& v) { return glm::length(v); }

// The direction of a vector; the zero vector when it is too short to have one.
inline Vector3 Normalised(const Vector3& v) {
    const float length = glm::length(v);
    return length > 1e-5f ? v / length : Vector3(0);
}

// Pitch, yaw and roll in degrees, applied in the order roll (z), pitch (x), yaw (y).
Quaternion FromEuler(const Vector3& degrees);
Vector3 ToEuler(const Quaternion& rotation);
inline Quaternion AngleAxis(float degrees, const Vector3& axis) {
    return glm::angleAxis(Radians(degrees), axis);
}
// Turns forward into the direction, with the head as near to up as it can be.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = kUp);
// The shortest turn from one direction to another.
Quaternion TurnFromTo(const Vector3& from, const Vector3& to);

// Place, rotation and scale of a thing.
struct Pose {
    Vector3 position{0};
    Quaternion rotation{1, 0, 0, 0};

    Vector3 Point(const Vector3& local) const { return position + rotation * local; }
    Vector3 Direction(const Vector3& local) const { return rotation * local; }
    Vector3 ToLocal(const Vector3& point) const { return glm::conjugate(rotation) * (point - position); }
    Pose operator*(const Pose& local) const { return {Point(local.position), rotation * local.rotation}; }
    bool operator==(const Pose& other) const {
        return position == other.position && rotation == other.rotation;
    }
};

struct Colour {
    float r = 1, g = 1, b = 1, a = 1;  // gamma-encoded, 0 to 1, alpha not multiplied in

    static const Colour kWhite, kBlack, kClear, kRed;

    bool operator==(const Colour&) const = default;
    Colour WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    // "#RRGGBB" or "#RRGGBBAA", with or without the mark; none for anything else.
    static std::optional<Colour> FromHex(std::string_view text);
    std::string ToHex() const { return "#" + ToHexWithoutHash(); }
    std::string ToHexWithoutHash() const;  // "RRGGBBAA"
};
inline constexpr Colour Colour::kWhite{1, 1, 1, 1};
inline constexpr Colour Colour::kBlack{0, 0, 0, 1};
inline constexpr Colour Colour::kClear{0, 0, 0, 0};
inline constexpr Colour Colour::kRed{1, 0, 0, 1};

Colour Lerp(const Colour& from, const Colour& to, float t);

// The one conversion from floating point to a whole number: cuts the fraction; throws RangeError for
// anything that doesn't fit.
int32_t ToInt32(double value);
// Halves go to the even neighbour.
double RoundToEven(double value);

}  // namespace torvex
