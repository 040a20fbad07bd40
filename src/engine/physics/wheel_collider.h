// A sprung, gripping, spinning wheel of the Rigidbody on its node or above. The node stands where the hub is when
// the spring is fully compressed; the wheel hangs below it. It stands on what the node's layer meets.
#pragma once

#include "engine/object/component.h"

namespace torvex {

class Collider;

// Grip as a multiple of the wheel's load: rises to the extremum, falls to the asymptote and stays there.
struct FrictionCurve {
    REGISTERED_VALUE(FrictionCurve)
    float extremumSlip = 0.1f;
    float extremumValue = 1;
    float asymptoteSlip = 0.5f;
    float asymptoteValue = 0.8f;
    float stiffness = 1;  // multiplies both values

    float Grip(float slip) const;
    float Peak() const { return extremumValue * stiffness; }
};

// What a wheel touches, refreshed on every fixed step.
struct GroundHit {
    Ref<Collider> collider;
    Vector3 point{0}, normal = kUp;
    float force = 0;        // newtons along the normal
    float forwardSlip = 0;  // (tread speed - road speed) / the larger of both: near 1 spins, -1 is locked
    float sidewaysSlip =
        0;  // radians between rolling direction and motion, positive when sliding to the right
};

class WheelCollider : public Component {
    REGISTERED(WheelCollider)
public:
    // ---- set-up; the load is shared anew when a wheel of the body appears, moves or goes
    float radius = 0.3f;              // metres
    float mass = 20;                  // kilograms; only the spin feels it
    float suspensionDistance = 0.2f;  // metres of travel
    float targetPosition = 0.5f;      // where the body rests: 0 fully extended, 1 fully compressed
    float spring = 60000;             // newtons per metre
    float damper = 5000;              // newton seconds per metre
    float dampingRate = 0.25f;        // newton metres of drag per rad/s of spin
    float forceHeight = 0;            // metres above the ground at which tyre forces push the body
    FrictionCurve forwardFriction, sidewaysFriction;

    // ---- controls
    float motorTorque = 0, brakeTorque = 0;  // newton metres
    float steerAngle = 0;                    // degrees

    // ---- state
    const GroundHit* Ground() const { return m_hit.collider ? &m_hit : nullptr; }  // none in the air
    float Rpm() const { return m_spin * (30 / kPi); }
    Vector3 Hub() const;  // the wheel's centre in the world
    void Stop();          // after the body was placed: no spin, no contact

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct BodyState;

    GroundHit m_hit;
    float m_spin = 0;         // rad/s, positive when rolling forward
    float m_compression = 0;  // metres
};

}  // namespace torvex
