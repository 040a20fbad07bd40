/*
 * Converts between Euler angles in degrees and quaternions, builds rotations from directions, and
 * converts colours and numbers. FromEuler and ToEuler must agree on the order of turns, so change
 * them together. Input out of range is clamped by ToHexWithoutHash but makes ToInt32 throw.
 */
#include "core/math.h"

#include <charconv>

#include "core/error.h"

namespace torvex {

Quaternion FromEuler(const Vector3& degrees) {
    // The rightmost turn acts first: z, then x, then y.
    return AngleAxis(degrees.y, kUp) * AngleAxis(degrees.x, kRight) * AngleAxis(degrees.z, kForward);
}

Vector3 ToEuler(const Quaternion& q) {
    const Vector3 forward = q * kForward, up = q * kUp, right = q * kRight;
    // Rounding can push forward.y just past 1, where asin gives NaN.
    const float pitch = -std::asin(std::clamp(forward.y, -1.0f, 1.0f));
    // Near the poles right.y and up.y both approach 0, so roll can't be told from yaw.
    if (std::abs(forward.y) > 0.99999f)  // looks straight up or down: all turning counts as yaw
        return {Degrees(pitch), Degrees(std::atan2(-right.z, right.x)), 0};
    return {Degrees(pitch), Degrees(std::atan2(forward.x, forward.z)), Degrees(std::atan2(right.y, up.y))};
}

Quaternion LookRotation(const Vector3& forward, const Vector3& up) {
    const Vector3 z = Normalised(forward);
    if (z == Vector3(0)) return {1, 0, 0, 0};
    Vector3 x = Normalised(Cross(up, z));
    // Up was parallel to forward. The choice by z.y picks a helper axis that can't be parallel
    // too.
    if (x == Vector3(0)) x = Normalised(Cross(std::abs(z.y) > 0.5f ? kForward : kUp, z));
    return glm::normalize(glm::quat_cast(glm::mat3(x, Cross(z, x), z)));
}

Quaternion TurnFromTo(const Vector3& from, const Vector3& to) {
    const Vector3 a = Normalised(from), b = Normalised(to);
    const float cosine = Dot(a, b);
    // For opposite directions 1 + cosine and the cross product both vanish, leaving nothing to
    // normalise.
    if (cosine < -0.99999f)  // any axis across will do
        return AngleAxis(180, Normalised(Cross(std::abs(a.y) < 0.9f ? kUp : kRight, a)));
    const Vector3 axis = Cross(a, b);
    return glm::normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z));
}

std::optional<Colour> Colour::FromHex(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    if (text.size() != 6 && text.size() != 8) return std::nullopt;

    std::array<float, 4> channels{1, 1, 1, 1};
    for (size_t i = 0; i < text.size(); i += 2) {
        int value = 0;
        const auto [end, error] = std::from_chars(text.data() + i, text.data() + i + 2, value, 16);
        // The end check refuses "4G", where from_chars stops after one digit without an error.
        if (error != std::errc() || end != text.data() + i + 2) return std::nullopt;
        channels[i / 2] = static_cast<float>(value) / 255.0f;
    }
    return Colour{channels[0], channels[1], channels[2], channels[3]};
}

std::string Colour::ToHexWithoutHash() const {
    static constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (const float channel : {r, g, b, a}) {
        // 0.5 gives 127.5, rounded to 128, hence "80".
        const auto byte = static_cast<unsigned>(std::lrint(Clamp01(channel) * 255.0f));
        text += kDigits[byte / 16];
        text += kDigits[byte % 16];
    }
    return text;
}

Colour Lerp(const Colour& from, const Colour& to, float t) {
    return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

int32_t ToInt32(double value) {
    // The cast drops the fraction, so 2147483647.9 still fits. NaN fails both comparisons and
    // throws.
    if (value > -2147483649.0 && value < 2147483648.0) return static_cast<int32_t>(value);
    throw RangeError("not a 32-bit whole number: " + std::to_string(value));
}

double RoundToEven(double value) {
    const double lower = std::floor(value), rest = value - lower;
    if (rest != 0.5) return std::floor(value + 0.5);
    // 2.5 gives 2 and 3.5 gives 4; for -2.5 lower is -3, which is odd, so -2.
    return std::fmod(lower, 2) == 0 ? lower : lower + 1;
}

}  // namespace torvex
