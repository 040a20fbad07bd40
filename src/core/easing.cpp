/*
 * Computes easing curves and plays them over time. Halves joins an In and an Out curve into one,
 * and Ease picks a curve by its enumerator once both ends are pinned. Animate turns clock readings
 * into a share of its duration and calls its function directly, so the pinning in Ease doesn't
 * apply there.
 */
#include "core/easing.h"

namespace torvex {
namespace {

// One curve for the first half of the way, another for the second.
float Halves(float t, float (*first)(float), float (*second)(float)) {
    // With EaseInOut, t = 0.75 gives EaseOut(0.5) = 0.75, which is halved and raised to 0.875.
    return t < 0.5f ? first(2 * t) / 2 : second(2 * t - 1) / 2 + 0.5f;
}

}  // namespace

float EasingFunctions::EaseInOut(float t) { return Halves(t, &EaseIn, &EaseOut); }
float EasingFunctions::SineEaseIn(float t) { return 1 - std::cos(t * kPi / 2); }
float EasingFunctions::SineEaseOut(float t) { return std::sin(t * kPi / 2); }
float EasingFunctions::SineEaseInOut(float t) { return 0.5f * (1 - std::cos(t * kPi)); }
float EasingFunctions::CubicEaseInOut(float t) { return Halves(t, &CubicEaseIn, &CubicEaseOut); }
float EasingFunctions::ExpoEaseInOut(float t) { return Halves(t, &ExpoEaseIn, &ExpoEaseOut); }
float EasingFunctions::BellCurve(float t) { return (std::sin((t - 0.25f) * 2 * kPi) + 1) / 2; }
// The coefficients add up to 1 (3.2 - 8.5 + 6.3), which makes the curve end at 1; changing one
// means adjusting another.
float EasingFunctions::CameraCubicEaseIn(float t) { return ((3.2f * t - 8.5f) * t + 6.3f) * t * t * t; }
float EasingFunctions::CameraCubicEaseOut(float t) {
    return ((((2.95f * t - 6.7f) * t + 3.4f) * t + 0.5f) * t + 0.85f) * t;
}
float EasingFunctions::CameraCubicEaseInOut(float t) {
    return Halves(t, &CameraCubicEaseIn, &CameraCubicEaseOut);
}

float Ease(Easing easing, float t) {
    // Makes the Expo curves exact at their ends, clamps t outside 0 to 1, and is where Step gets
    // its 1.
    if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
    switch (easing) {
        case Easing::Linear: return t;
        case Easing::CubicIn: return EasingFunctions::CubicEaseIn(t);
        case Easing::CubicOut: return EasingFunctions::CubicEaseOut(t);
        case Easing::CubicInOut: return EasingFunctions::CubicEaseInOut(t);
        case Easing::SineIn: return EasingFunctions::SineEaseIn(t);
        case Easing::SineOut: return EasingFunctions::SineEaseOut(t);
        case Easing::SineInOut: return EasingFunctions::SineEaseInOut(t);
        case Easing::ExpoIn: return EasingFunctions::ExpoEaseIn(t);
        case Easing::ExpoOut: return EasingFunctions::ExpoEaseOut(t);
        case Easing::ExpoInOut: return EasingFunctions::ExpoEaseInOut(t);
        case Easing::Step: return 0;
    }
    // A number that is no enumerator plays as Linear.
    return t;
}

std::optional<float> Animate::Next(double now) {
    if (m_hasEnded) return std::nullopt;
    if (!m_start) {
        m_start = now;
        return m_ease(0);
    }
    // Start 10, now 10.5 and a duration of 2 give 0.25. The subtraction is done in double, as a
    // float loses fractions of a second on a large clock.
    const auto share = static_cast<float>((now - *m_start) / m_duration);
    if (share < 1) return m_ease(share);  // without a duration there is no share, and it ends
    m_hasEnded = true;
    return 1.0f;
}

}  // namespace torvex
