/*
 * Turns noise and impulses into small pose offsets. Raise adds a jolt, stamped with the clock's
 * time, to a global list; CombinedOffset drops those that are over and chains the others.
 */
#include "engine/camera/shake.h"

#include "engine/app/clock.h"

namespace torvex {
namespace {

struct Jolt {
    CameraImpulse impulse;
    float gain;
    double start;
};
std::vector<Jolt> g_jolts;

// Three swings whose lengths have no common measure.
float Wander(float swings, float phase) {
    const float angle = swings * 2 * kPi;
    // The weights 1, 0.6 and 0.4 add up to 2, so halving keeps the result between -1 and 1.
    return (std::sin(angle + phase) + 0.6f * std::sin(angle * 1.618f + 2 * phase) +
            0.4f * std::sin(angle * 0.527f + 3 * phase)) /
           2;
}

}  // namespace

DESCRIBE_VALUE(CameraNoise) { FIELDS(m_positionAmplitude, m_rotationAmplitude, m_frequency); }

Pose CameraNoise::At(double seconds, float strength) const {
    // Wrapped as a double, because a float loses the fraction of a swing as the count grows.
    const float swings = static_cast<float>(std::fmod(seconds * m_frequency, 100000));
    const auto wander = [&](float phase) {
        return strength *
               Vector3(Wander(swings, phase), Wander(swings, phase + 2), Wander(swings, phase + 4));
    };
    return {m_positionAmplitude * wander(0.3f), FromEuler(m_rotationAmplitude * wander(1))};
}

float CameraImpulse::Strength(float age) const {
    if (age < 0) return 0;
    if (age < attack) return age / attack;
    // With attack 0.1, sustain 0.2 and decay 0.5, an age of 0.55 gives 0.25 faded and a strength
    // of 0.5.
    const float faded = age - attack - sustain;
    return faded <= 0 ? 1 : faded < decay ? 1 - faded / decay : 0;
}

void CameraImpulse::Raise(float gain) const { g_jolts.push_back({*this, gain, Clock::Time()}); }

Pose CameraImpulse::CombinedOffset(float sensitivity) {
    const double now = Clock::Time();
    std::erase_if(g_jolts, [&](const Jolt& jolt) {
        const CameraImpulse& impulse = jolt.impulse;
        return now - jolt.start > impulse.attack + impulse.sustain + impulse.decay || now < jolt.start;
    });
    Pose felt;
    for (const Jolt& jolt : g_jolts) {
        const float strength = jolt.impulse.Strength(static_cast<float>(now - jolt.start));
        felt = felt * jolt.impulse.signal.At(now, strength * jolt.gain * sensitivity);
    }
    return felt;
}

}  // namespace torvex
