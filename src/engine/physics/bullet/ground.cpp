/*
 * Finds what lies under the wheels of a body in two stages. Gather asks the broadphase for the
 * objects in a box and sorts them: triangles of meshes without a body are copied into world space,
 * other objects are kept as pointers. Below then casts a segment against both lists and returns
 * the nearest hit. The lists hold pointers into collider states and Bullet objects, so Gather must
 * run again once one of these is rebuilt or removed.
 */
#include "engine/physics/bullet/ground.h"

namespace torvex {
namespace {

// Lets a lambda serve as a Bullet callback. It keeps only a reference, so the lambda must outlive
// it; returning true lets the search go on.
template <class Base, class Act>
struct ObjectsIn : Base {
    explicit ObjectsIn(const Act& a) : act(a) {}
    bool process(const btBroadphaseProxy* proxy) override {
        act(*proxy);
        return true;
    }
    const Act& act;
};

template <class Act>
struct TrianglesIn : btTriangleCallback {
    explicit TrianglesIn(const Act& a) : act(a) {}
    void processTriangle(btVector3* corners, int part, int triangle) override {
        act(corners, part, triangle);
    }
    const Act& act;
};

}  // namespace

void Ground::Gather(btCollisionWorld& world, const BodyState& body, uint32_t layers, const Vector3& low,
                    const Vector3& high) {
    m_triangles.clear();
    m_others.clear();
    const auto gatherMesh = [&](const ColliderState& ground) {
        const Pose& pose = ground.standing.pose;
        const auto add = [&](const btVector3* corners, int part, int triangle) {
            const Vector3 first = pose.Point(FromBullet(corners[0]));
            // Bullet counts triangles anew in each part, while the normals lie in one list. With 6
            // corners in part 0, triangle 1 of part 1 starts at 6 + 1 * 3 = 9.
            const size_t at =
                ground.partStarts[static_cast<size_t>(part)] + static_cast<size_t>(triangle) * 3;
            m_triangles.push_back({first, pose.Point(FromBullet(corners[1])) - first,
                                   pose.Point(FromBullet(corners[2])) - first, &ground,
                                   &ground.smoothNormals[at]});
        };
        btVector3 localLow, localHigh;
        const btVector3 middle = ToBullet((low + high) * 0.5f), half = ToBullet((high - low) * 0.5f);
        // The box around the turned box can be larger than the one asked for, so triangles outside
        // it may be gathered too. They cost time but change no result, as Below tests each one
        // exactly.
        btTransformAabb(
            half, 0,
            ground.object->getWorldTransform().inverse() * btTransform(btQuaternion::getIdentity(), middle),
            localLow, localHigh);
        TrianglesIn triangles(add);
        static_cast<const btBvhTriangleMeshShape&>(*ground.shape)
            .processAllTriangles(&triangles, localLow, localHigh);
    };
    const auto gather = [&](const btBroadphaseProxy& proxy) {
        auto* object = static_cast<btCollisionObject*>(proxy.m_clientObject);
        if (!(static_cast<uint32_t>(proxy.m_collisionFilterGroup) & layers) ||
            !object->hasContactResponse() || BodyOf(*object) == &body)
            return;
        // Only a static mesh has its ColliderState behind the user pointer here; the object of a
        // body points at a BodyState, so the order of these checks guards the cast.
        if (!BodyOf(*object) && object->getCollisionShape()->getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE)
            gatherMesh(*static_cast<const ColliderState*>(object->getUserPointer()));
        else
            m_others.push_back(object);
    };
    ObjectsIn<btBroadphaseAabbCallback, decltype(gather)> objects(gather);
    world.getBroadphase()->aabbTest(ToBullet(low), ToBullet(high), objects);
}

Ground::Hit Ground::Below(const Vector3& from, const Vector3& to) const {
    Hit hit;
    const Vector3 way = to - from;
    const Triangle* nearest = nullptr;
    float shareOfSecond = 0, shareOfThird = 0;
    for (const Triangle& triangle : m_triangles) {
        // Solves for the point where the way meets the triangle, as shares of its two edges and a
        // fraction of the way. From height 2 to 0, a triangle at 0.5 gives 0.75. Both sides count,
        // and a hit exactly at the end doesn't, since hit.fraction starts at 1.
        const Vector3 across = Cross(way, triangle.toThird);
        const float volume = Dot(triangle.toSecond, across);
        if (std::abs(volume) < 1e-8f) continue;  // along its plane
        const Vector3 offset = from - triangle.corner;
        const float second = Dot(offset, across) / volume;
        if (second < 0 || second > 1) continue;
        const Vector3 along = Cross(offset, triangle.toSecond);
        const float third = Dot(way, along) / volume;
        if (third < 0 || second + third > 1) continue;
        const float fraction = Dot(triangle.toThird, along) / volume;
        if (fraction < 0 || fraction >= hit.fraction) continue;
        hit.fraction = fraction;
        nearest = &triangle;
        shareOfSecond = second;
        shareOfThird = third;
    }
    if (nearest) {
        const Vector3* normals = nearest->normals;
        // The three shares add up to 1: with 0.25 and 0.25 for the second and third corner, the
        // first weighs 0.5.
        const Vector3 smooth = normals[0] * (1 - shareOfSecond - shareOfThird) + normals[1] * shareOfSecond +
                               normals[2] * shareOfThird;
        hit.normal = Normalised(nearest->ground->standing.pose.rotation * smooth);
        if (Dot(hit.normal, way) > 0) hit.normal = -hit.normal;
        hit.point = from + way * hit.fraction;
        hit.collider = &nearest->ground->collider;
    }
    for (btCollisionObject* object : m_others) {
        btCollisionWorld::ClosestRayResultCallback ray(ToBullet(from), ToBullet(to));
        // Starting from the best fraction so far makes Bullet report only what is nearer, so each
        // hit may simply replace the last.
        ray.m_closestHitFraction = hit.fraction;
        btCollisionWorld::rayTestSingle(btTransform(btQuaternion::getIdentity(), ray.m_rayFromWorld),
                                        btTransform(btQuaternion::getIdentity(), ray.m_rayToWorld), object,
                                        object->getCollisionShape(), object->getWorldTransform(), ray);
        if (!ray.hasHit()) continue;
        hit = {ColliderOf(*object), FromBullet(ray.m_hitPointWorld), FromBullet(ray.m_hitNormalWorld),
               ray.m_closestHitFraction};
    }
    return hit;
}

}  // namespace torvex
