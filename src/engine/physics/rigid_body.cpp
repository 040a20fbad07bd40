/*
 * Passes the game's wishes on to the Bullet body kept in BodyState. Velocities, forces and
 * impulses go straight to that body, while settings such as gravity or the centre of mass are
 * stored in fields and marked through Changed for the world to apply later. Whatever pushes the
 * body goes through Awake.
 */
#include "engine/physics/rigid_body.h"

#include "engine/physics/bullet/world.h"

namespace torvex {

DESCRIBE(Rigidbody, Component) {
    FIELDS(m_mass, m_drag, m_angularDrag, m_centreOfMass, m_inertiaSize, m_useGravity, m_isKinematic);
}

Rigidbody::Rigidbody() = default;
Rigidbody::~Rigidbody() = default;

// Made on demand even from const getters, so velocities can be read or set before the body is
// enabled. Disabling keeps the state, unlike that of a collider.
BodyState& Rigidbody::State() const {
    if (!m_state) m_state = std::make_unique<BodyState>(const_cast<Rigidbody&>(*this));
    return *m_state;
}

void Rigidbody::OnEnable() { PhysicsWorld::Get().Add(State()); }
void Rigidbody::OnDisable() { PhysicsWorld::Get().Remove(State()); }

void Rigidbody::Changed() {
    State().isChanged = true;
    PhysicsWorld::Get().Changed();
}

btRigidBody& Rigidbody::Awake() const {
    btRigidBody& body = State().bullet;
    // Bullet lets resting bodies sleep and does not move them, so a push without this could go
    // unnoticed.
    body.activate();
    return body;
}

// What an impulse does depends on mass and place, which may have changed since the last step.
btRigidBody& Rigidbody::UpToDate() const {
    PhysicsWorld::Get().Prepared();
    return Awake();
}

Vector3 Rigidbody::Velocity() const { return FromBullet(State().bullet.getLinearVelocity()); }
void Rigidbody::SetVelocity(const Vector3& velocity) { Awake().setLinearVelocity(ToBullet(velocity)); }
Vector3 Rigidbody::AngularVelocity() const { return FromBullet(State().bullet.getAngularVelocity()); }
void Rigidbody::SetAngularVelocity(const Vector3& velocity) {
    Awake().setAngularVelocity(ToBullet(velocity));
}
Vector3 Rigidbody::VelocityAt(const Vector3& point) const {
    // A point off the centre also moves with the spin: at 2 radians per second around y, a point 3
    // m along x gains 6 m/s along -z.
    return Velocity() + Cross(AngularVelocity(), point - CentreOfMass());
}

// Forces are only summed up until the step, so unlike impulses they need no fresh mass here.
void Rigidbody::AddForce(const Vector3& force) { Awake().applyCentralForce(ToBullet(force)); }
void Rigidbody::AddTorque(const Vector3& torque) { Awake().applyTorque(ToBullet(torque)); }
// Changes the velocity at once by impulse over mass: 10 newton seconds on 2 kg add 5 m/s.
void Rigidbody::AddImpulse(const Vector3& impulse) { UpToDate().applyCentralImpulse(ToBullet(impulse)); }
void Rigidbody::AddImpulseAt(const Vector3& impulse, const Vector3& point) {
    // Bullet wants the arm from the centre of mass, not a point in the world.
    UpToDate().applyImpulse(ToBullet(impulse), ToBullet(point - CentreOfMass()));
}
void Rigidbody::AddTorqueImpulse(const Vector3& impulse) { UpToDate().applyTorqueImpulse(ToBullet(impulse)); }

Vector3 Rigidbody::CentreOfMass() const { return GetNode()->WorldPose().Point(State().CentreOfMass()); }
void Rigidbody::SetCentreOfMass(const Vector3& inNode) {
    m_centreOfMass = inNode;
    State().placeVersion = 0;  // the body lies elsewhere in its node now
    Changed();
}
void Rigidbody::SetUseGravity(bool useGravity) {
    // Setting the same value again costs no rebuild.
    if (m_useGravity == useGravity) return;
    m_useGravity = useGravity;
    Changed();
}
void Rigidbody::SetKinematic(bool isKinematic) {
    if (m_isKinematic == isKinematic) return;
    m_isKinematic = isKinematic;
    Changed();
}

}  // namespace torvex
