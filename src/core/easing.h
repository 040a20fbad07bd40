// Easing functions: from 0 to 1, or from 1 to 0 and back.
#pragma once

#include "core/shape.h"

namespace torvex {

// A share of the time in, a share of the way out. The names say where it is slow: In at its start, Out at its end.
// Expo curves begin and end a thousandth beside their goal.
struct EasingFunctions {
    static float Linear(float t) { return t; }
    static float EaseIn(float t) { return t * t; }
    static float EaseOut(float t) { return (2 - t) * t; }
    static float EaseInOut(float t);
    static float SineEaseIn(float t);
    static float SineEaseOut(float t);
    static float SineEaseInOut(float t);
    static float CubicEaseIn(float t) { return t * t * t; }
    static float CubicEaseOut(float t) { return 1 - CubicEaseIn(1 - t); }
    static float CubicEaseInOut(float t);
    static float ExpoEaseIn(float t) { return std::exp2(10 * (t - 1)); }
    static float ExpoEaseOut(float t) { return 1 - std::exp2(-10 * t); }
    static float ExpoEaseInOut(float t);
    static float BellCurve(float t);  // up to 1 in the middle and down again
    static float CameraCubicEaseIn(float t);
    static float CameraCubicEaseOut(float t);
    static float CameraCubicEaseInOut(float t);
};

// The curves that a file can name.
ENUM(Easing, uint8_t, Linear, CubicIn, CubicOut, CubicInOut, SineIn, SineOut, SineInOut, ExpoIn, ExpoOut,
     ExpoInOut,
     Step)  // stays at 0 until the end

// Exactly 0 at the start and 1 at the end.
float Ease(Easing easing, float t);

// Plays a curve over some seconds of a clock that the caller reads, usually once per frame.
class Animate {
public:
    using Function = float (*)(float t);
    Animate(float duration, Function ease) : m_duration(duration), m_ease(ease) {}

    // The curve's start at first, then what the time says, then exactly 1, then none.
    std::optional<float> Next(double now);

private:
    float m_duration;
    Function m_ease;
    std::optional<double> m_start;
    bool m_hasEnded = false;
};

}  // namespace torvex
