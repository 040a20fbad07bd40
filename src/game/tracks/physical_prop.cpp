/*
 * Holds a prop in place as a kinematic trigger until a body enters it, then makes it solid and
 * throws it with random shares of that body's velocity. ResetPos restores the pose and the random
 * seed.
 */
#include "game/tracks/physical_prop.h"

#include "game/tracks/collision_layers.h"

namespace torvex::game {

DESCRIBE(PhysicalProp, Component) {
    FIELDS(PropMaterial, VelRandXZMin, VelRandXZMax, VelRandYMin, VelRandYMax, AngVelRand, m_blocksCars);
}

uint64_t ThrowSeed(const Vector3& place) {
    // The bits of x go above those of z, and height is left out: x = 1 and z = 2 give
    // 0x3F80000040000000.
    return uint64_t{std::bit_cast<uint32_t>(place.x)} << 32 | std::bit_cast<uint32_t>(place.z);
}

void PhysicalProp::OnCreate() {
    DefaultPos = GetNode()->Position();
    DefaultRot = GetNode()->Rotation();
    RigidBody = Find<Rigidbody>();
    Collider = Find<torvex::Collider>();
    ResetPos();
}

void PhysicalProp::ResetPos() {
    GetNode()->SetWorldPose({DefaultPos, DefaultRot});
    m_throw.Seed(ThrowSeed(DefaultPos));
    if (RigidBody) RigidBody->SetKinematic(true);
    if (Collider) Collider->SetTrigger(true);
    GetNode()->SetLayer(CollisionLayers::kProp);
}

void PhysicalProp::OnTriggerEnter(Ref<torvex::Collider> other) {
    const Ref<Rigidbody> hitBy = other->Body();
    // Its own collider stops being a trigger at the first hit, so it is thrown only once until
    // ResetPos.
    if (other->IsTrigger() || !hitBy || !RigidBody || !Collider || !Collider->IsTrigger()) return;
    Collider->SetTrigger(false);
    RigidBody->SetKinematic(false);
    if (!m_blocksCars) GetNode()->SetLayer(CollisionLayers::kDebris);

    const auto share = [&] { return m_throw.Range(VelRandXZMin, VelRandXZMax); };
    const auto spin = [&] { return m_throw.Range(-AngVelRand, AngVelRand); };
    const Vector3 velocity = hitBy->Velocity();
    // The order of the draws decides the throw, so moving one changes the result. By default, 20
    // m/s along x becomes 21 to 24.
    const float x = velocity.x * share(), y = m_throw.Range(VelRandYMin, VelRandYMax),
                z = velocity.z * share();
    RigidBody->SetVelocity({x, y, z});
    const float pitch = spin(), yaw = spin(), roll = spin();
    RigidBody->SetAngularVelocity({pitch, yaw, roll});
}

}  // namespace torvex::game
