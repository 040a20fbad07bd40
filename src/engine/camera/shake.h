// Camera shake: noise and impulses.
#pragma once

#include "core/registry.h"

namespace torvex {

// A tremble that never repeats, so that nobody sees a pattern in it.
struct CameraNoise {
    REGISTERED_VALUE(CameraNoise)
    Vector3 m_positionAmplitude{0};  // metres to either side
    Vector3 m_rotationAmplitude{0};  // degrees: pitch, yaw, roll
    float m_frequency = 10;          // swings per second

    Pose At(double seconds, float strength) const;
};

// A jolt that swells, lasts and fades. All cameras that listen feel it, wherever they are.
struct CameraImpulse {
    CameraNoise signal;
    float attack = 0, sustain = 0, decay = 0;  // seconds

    void Raise(float gain = 1) const;
    float Strength(float age) const;  // 0 to 1

    static Pose CombinedOffset(float sensitivity);  // by all that are going on, together
};

}  // namespace torvex
