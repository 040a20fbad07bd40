/*
 * Maps linear progress to an eased one: the cubic, sine and exponential curves go to Ease, while
 * the three bounces are all derived from BounceOut.
 */
#include "engine/uikit/curve_utils.h"

#include "core/easing.h"

namespace torvex {

float CurveUtils::ApplyCurve(CurveType curveType, float t) {
    switch (curveType) {
        case CurveType::kNone: return t;
        case CurveType::kCubicIn: return Ease(Easing::CubicIn, t);
        case CurveType::kCubicOut: return Ease(Easing::CubicOut, t);
        case CurveType::kCubicInOut: return Ease(Easing::CubicInOut, t);
        case CurveType::kSineIn: return Ease(Easing::SineIn, t);
        case CurveType::kSineOut: return Ease(Easing::SineOut, t);
        case CurveType::kSineInOut: return Ease(Easing::SineInOut, t);
        case CurveType::kExpoIn: return Ease(Easing::ExpoIn, t);
        case CurveType::kExpoOut: return Ease(Easing::ExpoOut, t);
        case CurveType::kExpoInOut: return Ease(Easing::ExpoInOut, t);
        case CurveType::kBounceIn: return BounceIn(t);
        case CurveType::kBounceOut: return BounceOut(t);
        case CurveType::kBounceInOut: return BounceInOut(t);
        case CurveType::kSmoothstep: return Smoothstep(t);
    }
    // A number outside the enum, as a cast can give, gets past the switch and is treated like
    // kNone.
    return t;
}

// Four parabolic arcs, each lower than the one before.
float CurveUtils::BounceOut(float t) {
    // Neighbouring arcs meet at 1, so the curve never jumps: at 4/11 this one and the next both
    // give 1, and the next sinks to 0.7 before it is back at 1 at 8/11.
    if (t < 4.0f / 11) return 121 * t * t / 16;
    if (t < 8.0f / 11) return 9.075f * t * t - 9.9f * t + 3.4f;
    if (t < 0.9f) return 12.066482f * t * t - 19.635458f * t + 8.898061f;
    return 10.8f * t * t - 20.52f * t + 10.72f;
}

float CurveUtils::BounceInOut(float t) {
    // The halves meet at 0.5. For t = 0.25 it is BounceIn(0.5) / 2, about 0.14.
    return t < 0.5f ? BounceIn(2 * t) / 2 : BounceOut(2 * t - 1) / 2 + 0.5f;
}

}  // namespace torvex
