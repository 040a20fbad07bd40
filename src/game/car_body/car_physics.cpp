/*
 * Hangs a car's wheels, works out poses on the floor and switches its colliders. Both pose methods
 * cast a ray along the pose's own down direction and share one last step, which turns the pose to
 * the floor's normal and takes its height from the front right wheel. They change only the pose
 * that is passed in, not the car's node, so the caller has to apply it.
 */
#include "game/car_body/car_physics.h"

#include "engine/object/layers.h"

namespace torvex::game {
namespace {

constexpr float kRayHeight = 5, kRayLength = 100;  // metres: a ray begins above the pose

RayHit FloorBelow(const Vector3& position, const Vector3& up, uint32_t mask) {
    // The hit's distance counts from the raised start: a floor right at the pose is 5 m away, and
    // one more than 95 m below it isn't found.
    return Physics::RayCast(position + up * kRayHeight, -up, kRayLength, mask);
}

}  // namespace

DESCRIBE(CarPhysics, Component) { FIELDS(RigidBody, BodyCollider, AdditionalColliders, WheelColliders); }

void CarPhysics::SetWheelOffsets(const Vector3& front, const Vector3& rear) {
    for (size_t i = 0; i < WheelColliders.size(); ++i) {
        if (!WheelColliders[i]) continue;
        const Vector3& right = i < 2 ? front : rear;
        // Odd indices are right wheels. With an x of 0.8 wheel 1 hangs at 0.8 and wheel 0 at -0.8.
        const Vector3 place(i % 2 ? right.x : -right.x, right.y, right.z);
        // A wheel that is moved has the car's load shared anew.
        if (Node& node = *WheelColliders[i]->GetNode(); node.LocalPosition() != place)
            node.SetLocalPosition(place);
    }
}

bool CarPhysics::GetCarFloorPos(Vector3& position, Quaternion& rotation, float radiusOffset) {
    static const uint32_t mask = ~Layers::Mask({"CarBody", "AIGhost", "Ignore Raycast"});
    const RayHit floor = FloorBelow(position, rotation * kUp, mask);
    if (!floor) return false;
    // Only the first floor found is kept; later calls don't replace it.
    if (!m_startlineCollider) m_startlineCollider = floor.collider;
    StandOn(floor, position, rotation, radiusOffset);
    return true;
}

bool CarPhysics::GetCarFloorPosCarReset(Vector3& position, Quaternion& rotation, float tolerance) const {
    static const uint32_t mask = ~Layers::Mask({"CarBody", "AIGhost", "WallCollision"});
    const Vector3 up = rotation * kUp;
    const RayHit floor = FloorBelow(position, up, mask);
    if (!floor) return false;
    const Pose car = GetNode()->WorldPose();
    for (const Ref<WheelCollider>& wheel : WheelColliders) {
        // The wheel's place is measured in the car's present pose and then turned into the wanted
        // one, so the car needn't stand there yet.
        const Vector3 offset = rotation * car.ToLocal(wheel->GetNode()->Position());
        const RayHit below = FloorBelow(position + offset, up, mask);
        // The distance includes the ray's 5 m head start, so on level ground a tolerance of 0.1
        // lets a wheel's floor differ by about 0.5 m.
        if (!below || std::abs(floor.distance - below.distance) > floor.distance * tolerance) return false;
    }
    StandOn(floor, position, rotation, 0);
    return true;
}

void CarPhysics::StandOn(const RayHit& floor, Vector3& position, Quaternion& rotation,
                         float radiusOffset) const {
    const Vector3 up = rotation * kUp;
    const WheelCollider& wheel = *WheelColliders.at(1);
    // The hub's height over the floor at rest: a radius of 0.35, a travel of 0.2 and a target of
    // 0.5 give 0.45.
    const float hub = wheel.radius - radiusOffset + wheel.suspensionDistance * (1 - wheel.targetPosition);
    const float height = hub - GetNode()->ToLocal(wheel.GetNode()->Position()).y;  // the car may lean
    rotation = TurnFromTo(up, floor.normal) * rotation;
    position = floor.point + up * height;
}

void CarPhysics::DisableAllColliders() {
    if (BodyCollider)
        BodyCollider->SetEnabled(false);
    else
        Debug::LogError(this, "No body collider set for {0}", GetNode()->Name());
    for (const Ref<Collider>& collider : AdditionalColliders)
        if (collider) collider->SetEnabled(false);
    for (const Ref<WheelCollider>& wheel : WheelColliders)
        if (wheel) wheel->SetEnabled(false);
}

void CarPhysics::SetBodyCollisionLayer(int layer) {
    if (BodyCollider)
        BodyCollider->GetNode()->SetLayer(layer);
    else
        Debug::LogError(this, "No body collider set for {0}", GetNode()->Name());
    // Wheel colliders keep their own layer.
    for (const Ref<Collider>& collider : AdditionalColliders)
        if (collider) collider->GetNode()->SetLayer(layer);
}

}  // namespace torvex::game
