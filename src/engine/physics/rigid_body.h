// A body that moves by forces, with all colliders on its node and below. The node follows the body; a node that
// the game places takes the body along.
#pragma once

#include "engine/object/component.h"

class btRigidBody;

namespace torvex {

struct BodyState;

class Rigidbody : public Component {
    REGISTERED(Rigidbody)
public:
    Rigidbody();
    ~Rigidbody() override;
    void OnEnable() override;
    void OnDisable() override;

    // Metres and radians per second.
    Vector3 Velocity() const;
    void SetVelocity(const Vector3& velocity);
    Vector3 AngularVelocity() const;
    void SetAngularVelocity(const Vector3& velocity);
    Vector3 VelocityAt(const Vector3& point) const;

    // Newtons and newton metres, for the coming step.
    void AddForce(const Vector3& force);
    void AddTorque(const Vector3& torque);
    // Newton seconds, at once.
    void AddImpulse(const Vector3& impulse);
    void AddImpulseAt(const Vector3& impulse, const Vector3& point);
    void AddTorqueImpulse(const Vector3& impulse);

    float Mass() const { return m_mass; }
    Vector3 CentreOfMass() const;  // in the world
    void SetCentreOfMass(const Vector3& inNode);
    void SetDrag(float perSecond) { m_drag = perSecond; }
    void SetUseGravity(bool useGravity);
    bool IsKinematic() const { return m_isKinematic; }
    void SetKinematic(bool isKinematic);

private:
    friend struct BodyState;
    friend class PhysicsWorld;
    BodyState& State() const;  // made on first use
    btRigidBody& Awake() const;
    btRigidBody& UpToDate() const;
    void Changed();  // shape and mass are set anew before the next step or question

    float m_mass = 1;           // kilograms
    float m_drag = 0;           // per second: each step scales the velocity by 1 - drag * step
    float m_angularDrag = 0;    // the same for the spin
    Vector3 m_centreOfMass{0};  // in the node's space
    Vector3 m_inertiaSize{
        0};  // a box of this size and the body's mass turns alike; 0: as large as the colliders
    bool m_useGravity = true;
    bool m_isKinematic = false;  // moved by the game alone; pushes others
    mutable std::unique_ptr<BodyState> m_state;
};

}  // namespace torvex
