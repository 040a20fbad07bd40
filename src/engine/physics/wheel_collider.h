// A sprung, gripping, spinning wheel of a Rigidbody. The node stands where the hub is when the spring is fully
// compressed; the wheel hangs below it. It stands on what its node's layer meets.
#pragma once

#include "engine/object/component.h"

namespace torvex {

// Grip as a multiple of the wheel's load: rises to the extremum, falls to the asymptote and stays there.
struct FrictionCurve {
    REGISTERED_VALUE(FrictionCurve)
    float extremumSlip = 0.1f;
    float extremumValue = 1;
    float asymptoteSlip = 0.5f;
    float asymptoteValue = 0.8f;
    float stiffness = 1;  // multiplies both values
};

class WheelCollider : public Component {
    REGISTERED(WheelCollider)
private:
    float m_radius = 0.3f;              // metres
    float m_mass = 20;                  // kilograms; only the spin feels it
    float m_suspensionDistance = 0.2f;  // metres of travel
    float m_targetPosition = 0.5f;      // where the body rests: 0 fully extended, 1 fully compressed
    float m_spring = 60000;             // newtons per metre
    float m_damper = 5000;              // newton seconds per metre
    float m_dampingRate = 0.25f;        // newton metres of drag per rad/s of spin
    float m_forceHeight = 0;            // metres above the ground at which tyre forces push the body
    FrictionCurve m_forwardFriction, m_sidewaysFriction;
};

}  // namespace torvex
