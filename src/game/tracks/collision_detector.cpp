/*
 * Filters contacts and triggers by the other node's layer and keeps the latest accepted one of
 * each kind until Reset clears both.
 */
#include "game/tracks/collision_detector.h"

namespace torvex::game {

DESCRIBE(CollisionDetector, Component) { ORDER(1000); }
DESCRIBE(CollisionDetectorStay, CollisionDetector) {}

void CollisionDetector::OnContactBegin(const torvex::Contact& contact) {
    if (!IsValidCollisionLayer(contact.other->GetNode()->Layer())) return;
    ContactCollider = true;
    Collision = contact;
    Collision.points = {};
}

void CollisionDetector::OnTriggerEnter(Ref<torvex::Collider> other) {
    if (!IsValidCollisionLayer(other->GetNode()->Layer())) return;
    ContactTrigger = true;
    Collider = other;
}

void CollisionDetector::Reset() {
    ContactCollider = ContactTrigger = false;
    Collision = {};
    Collider = nullptr;
}

// Only a trigger sets Collider, so after a solid contact alone this is zero, as it is when the
// collider has no body.
Vector3 CollisionDetector::GetColliderVelocity() const {
    const Ref<Rigidbody> body = Collider ? Collider->Body() : nullptr;
    return body ? body->Velocity() : Vector3(0);
}

}  // namespace torvex::game
