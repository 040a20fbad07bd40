/*
 * Answers questions about the scene by running Bullet queries against the physics world. Each
 * query first calls Prepared, so that edits made since the last step count. Rays and overlaps
 * filter by layer and skip triggers through IsWanted, then map Bullet objects back to colliders
 * with ColliderOf. Penetration and ClosestPoint work on temporary objects that Probe fills from
 * the colliders they are given.
 */
#include "engine/physics/physics.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>

#include "engine/physics/bullet/world.h"

namespace torvex {
namespace {

// Solid things on some layers.
bool IsWanted(const btBroadphaseProxy& proxy, uint32_t mask) {
    // One shared bit is enough: group 8 passes mask 12 but not mask 4. Triggers fail the second
    // test, as they have no contact response.
    return (static_cast<uint32_t>(proxy.m_collisionFilterGroup) & mask) != 0 &&
           static_cast<const btCollisionObject*>(proxy.m_clientObject)->hasContactResponse();
}

struct SolidRay : btCollisionWorld::ClosestRayResultCallback {
    SolidRay(const btVector3& from, const btVector3& to, uint32_t layers)
        : ClosestRayResultCallback(from, to), mask(layers) {}
    // Replaces Bullet's own group and mask test, so only the caller's mask decides.
    bool needsCollision(btBroadphaseProxy* proxy) const override { return IsWanted(*proxy, mask); }
    uint32_t mask;
};

struct Finder : btCollisionWorld::ContactResultCallback {
    Finder(uint32_t layers, std::span<Ref<Collider>> buffer) : mask(layers), found(buffer) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override { return IsWanted(*proxy, mask); }
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* one, int, int,
                             const btCollisionObjectWrapper* other, int, int) override {
        const auto* object = one->getCollisionObject();
        // Bullet may name the pair in either order. The probe has no user pointer, so an object
        // without one is the probe and the collider is on the other side.
        if (!object->getUserPointer()) object = other->getCollisionObject();
        const Ref<Collider> collider = ColliderOf(*object);
        const auto end = found.begin() + static_cast<std::ptrdiff_t>(count);
        // Bullet also reports points with a small gap, and several points for one collider: keep
        // touching ones, once each. When the buffer is full, further colliders are dropped.
        if (point.getDistance() <= 0 && count < found.size() &&
            std::find(found.begin(), end, collider) == end)
            found[count++] = collider;
        return 0;
    }
    uint32_t mask;
    std::span<Ref<Collider>> found;
    size_t count = 0;
};

size_t Overlap(btCollisionShape& shape, const Pose& centre, uint32_t mask, std::span<Ref<Collider>> found) {
    btCollisionObject probe;
    probe.setCollisionShape(&shape);
    probe.setWorldTransform(ToBullet(centre));
    Finder finder(mask, found);
    PhysicsWorld::Get().Prepared().contactTest(&probe, finder);
    // Bullet's order of discovery means nothing to callers; sorting by serial makes the result
    // repeatable. Only the filled part is sorted, as the rest may hold empty references.
    std::sort(found.begin(), found.begin() + static_cast<std::ptrdiff_t>(finder.count),
              [](const auto& a, const auto& b) { return a->Serial() < b->Serial(); });
    return finder.count;
}

}  // namespace

RayHit Physics::RayCast(const Vector3& from, const Vector3& direction, float length, uint32_t mask) {
    // The direction may have any length but zero. Since the ray is exactly as long as asked, the
    // hit fraction gives the distance: 0.25 of a 20 m ray is 5 m.
    const Vector3 to = from + Normalised(direction) * length;
    SolidRay ray(ToBullet(from), ToBullet(to), mask);
    PhysicsWorld::Get().Prepared().rayTest(ray.m_rayFromWorld, ray.m_rayToWorld, ray);
    if (!ray.hasHit()) return {};
    return {ColliderOf(*ray.m_collisionObject), FromBullet(ray.m_hitPointWorld),
            FromBullet(ray.m_hitNormalWorld), length * ray.m_closestHitFraction};
}

size_t Physics::OverlapBox(const Pose& centre, const Vector3& halfSize, uint32_t mask,
                           std::span<Ref<Collider>> found) {
    btBoxShape box(ToBullet(halfSize));
    return Overlap(box, centre, mask, found);
}
size_t Physics::OverlapSphere(const Vector3& centre, float radius, uint32_t mask,
                              std::span<Ref<Collider>> found) {
    btSphereShape sphere(radius);
    return Overlap(sphere, {centre}, mask, found);
}

float Physics::Penetration(const Collider& one, const Collider& other) {
    btDiscreteDynamicsWorld& world = PhysicsWorld::Get().Prepared();
    btCollisionObject first, second;
    if (!PhysicsWorld::Probe(one, first) || !PhysicsWorld::Probe(other, second)) return 0;

    struct Deepest : btCollisionWorld::ContactResultCallback {
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                                 const btCollisionObjectWrapper*, int, int) override {
            // The distance is negative inside: -0.2 gives a depth of 0.2. A gap never counts,
            // because depth starts at 0.
            depth = std::max(depth, -point.getDistance());
            return 0;
        }
        float depth = 0;
    } deepest;
    world.contactPairTest(&first, &second, deepest);
    return deepest.depth;
}

Vector3 Physics::ClosestPoint(const Collider& collider, const Vector3& point) {
    // Called for its effect alone: shapes must be up to date before Probe reads them.
    PhysicsWorld::Get().Prepared();
    btCollisionObject body;
    if (!PhysicsWorld::Probe(collider, body) || !body.getCollisionShape()->isConvex()) return point;

    btGjkEpaSolver2::sResults found;
    const float distance = btGjkEpaSolver2::SignedDistance(
        ToBullet(point), 0, static_cast<const btConvexShape*>(body.getCollisionShape()),
        body.getWorldTransform(), found);
    // The distance is negative for a point inside and SIMD_INFINITY when the solver finds no
    // answer; both give the point back. Otherwise the first witness is the spot on the collider.
    return distance > 0 && distance < SIMD_INFINITY ? FromBullet(found.witnesses[0]) : point;
}

void Physics::Restart() { PhysicsWorld::Get().Restart(); }

}  // namespace torvex
