#include "core/easing.h"

namespace torvex {

float Ease(Easing easing, float t) {
    switch (easing) {
        case Easing::Linear: return t;
        case Easing::CubicIn: return t * t * t;
        case Easing::CubicOut: return 1 - (1 - t) * (1 - t) * (1 - t);
        case Easing::CubicInOut: return t < 0.5f ? 4 * t * t * t : 1 - 4 * (1 - t) * (1 - t) * (1 - t);
        case Easing::SineIn: return 1 - std::cos(t * kPi / 2);
        case Easing::SineOut: return std::sin(t * kPi / 2);
        case Easing::SineInOut: return 0.5f * (1 - std::cos(t * kPi));
        case Easing::ExpoIn: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
        case Easing::ExpoOut: return t >= 1 ? 1 : 1 - std::exp2(-10 * t);
        case Easing::ExpoInOut:
            if (t <= 0 || t >= 1) return t;
            return t < 0.5f ? 0.5f * std::exp2(20 * t - 10) : 1 - 0.5f * std::exp2(10 - 20 * t);
        case Easing::Step: return t < 1 ? 0 : 1;
    }
    return t;
}

}  // namespace torvex
