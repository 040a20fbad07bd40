// Contacts, ray casts and overlap queries. Colliders, bodies and wheels are components; every fixed step moves
// them after OnFixedUpdate.
#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/wheel_collider.h"

namespace torvex {

struct ContactPoint {
    Vector3 position{0}, normal{0};  // the normal points to the one who is told
};

// Two solid things touch. Their nodes are told, and the nodes of their bodies.
struct Contact {
    Ref<Collider> own, other;
    Ref<Rigidbody> otherBody;              // none for what stands
    Vector3 relativeVelocity{0};           // of the other, before this step's collision
    Vector3 impulse{0};                    // newton seconds that pushed the one who is told in this step
    std::span<const ContactPoint> points;  // for the length of the callback; none once they are apart
};

struct RayHit {
    Ref<Collider> collider;
    Vector3 point{0}, normal{0};
    float distance = 0;
    explicit operator bool() const { return static_cast<bool>(collider); }
};

// Triggers are never found. A mask has one bit for each layer (Layers::Mask).
class Physics {
public:
    static RayHit RayCast(const Vector3& from, const Vector3& direction, float length, uint32_t mask = ~0u);
    // Fill the buffer in order of creation and answer how many fitted in.
    static size_t OverlapBox(const Pose& centre, const Vector3& halfSize, uint32_t mask,
                             std::span<Ref<Collider>> found);
    static size_t OverlapSphere(const Vector3& centre, float radius, uint32_t mask,
                                std::span<Ref<Collider>> found);
    // How deep two colliders lie in each other, triggers too; 0 when they are apart.
    static float Penetration(const Collider& one, const Collider& other);
    // The spot of a convex collider that is nearest to a point: the point itself when it lies inside.
    static Vector3 ClosestPoint(const Collider& collider, const Vector3& point);

    // Forgets all that lies between the steps, so that a race started anew runs as it would in a new scene.
    static void Restart();
};

}  // namespace torvex
