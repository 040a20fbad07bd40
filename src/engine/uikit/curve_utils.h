// The easing curves that UI templates choose by name.
#pragma once

#include "core/shape.h"

namespace torvex {

struct CurveUtils {
    NESTED_ENUM(CurveType, int32_t, kNone, kCubicIn, kCubicOut, kCubicInOut, kSineIn, kSineOut, kSineInOut,
                kExpoIn, kExpoOut, kExpoInOut, kBounceIn, kBounceOut, kBounceInOut, kSmoothstep)

    // t runs from 0 to 1. Without a curve it comes back unchanged.
    static float ApplyCurve(CurveType curveType, float t);

    static float BounceIn(float t) { return 1 - BounceOut(1 - t); }
    static float BounceOut(float t);
    static float BounceInOut(float t);
    static float Smoothstep(float t) { return t * t * (3 - 2 * t); }

    static float Sinh(float x) { return std::sinh(x); }
    static float Asinh(float x) { return std::asinh(x); }
    static float Cosh(float x) { return std::cosh(x); }
    static float Acosh(float x) { return std::acosh(x); }  // not a number below 1
    static float Tanh(float x) { return std::tanh(x); }
    static float Atanh(float x) { return std::atanh(x); }  // endless at 1 and -1
    static double Tanh(double x) { return std::tanh(x); }
    static double Atanh(double x) { return std::atanh(x); }
};

}  // namespace torvex
