/*
 * Hands colliders to the physics world while they are enabled and reports edits to it. A setter
 * writes its fields and calls Changed, which only marks the state and tells the world; no shape is
 * built here.
 */
#include "engine/physics/collider.h"

#include "engine/physics/bullet/world.h"

namespace torvex {

DESCRIBE(Collider, Component) { FIELDS(m_isTrigger, m_friction, m_restitution); }
DESCRIBE(BoxCollider, Collider) { FIELDS(m_centre, m_size); }
DESCRIBE(CapsuleCollider, Collider) { FIELDS(m_centre, m_radius, m_height); }
DESCRIBE(MeshCollider, Collider) { FIELDS(m_mesh); }

// Defined here because unique_ptr needs the whole ColliderState to delete it, and the header only
// declares it.
Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::OnEnable() {
    m_state = std::make_unique<ColliderState>(*this);
    PhysicsWorld::Get().Add(*m_state);
}
void Collider::OnDisable() {
    // Remove still needs the state, so it has to run before the reset.
    PhysicsWorld::Get().Remove(*m_state);
    m_state.reset();
}
void Collider::OnParentChanged() { PhysicsWorld::Get().Regroup(); }

void Collider::Changed() {
    // While disabled there is no state to mark; the new values wait in the fields.
    if (!m_state) return;
    m_state->isChanged = true;
    PhysicsWorld::Get().Changed();
}

void Collider::SetTrigger(bool isTrigger) {
    if (m_isTrigger == isTrigger) return;
    m_isTrigger = isTrigger;
    Changed();
    PhysicsWorld::Get().Regroup();
}
void Collider::SetFriction(float friction) {
    m_friction = friction;
    Changed();
}
Ref<Rigidbody> Collider::Body() const { return BodyAbove(*this); }

void BoxCollider::Set(const Vector3& centre, const Vector3& size) {
    m_centre = centre;
    m_size = size;
    Changed();
}
void CapsuleCollider::Set(const Vector3& centre, float radius, float height) {
    m_centre = centre;
    m_radius = radius;
    m_height = height;
    Changed();
}
void MeshCollider::SetMesh(Asset<MeshFile> mesh) {
    m_mesh = std::move(mesh);
    Changed();
}

}  // namespace torvex
