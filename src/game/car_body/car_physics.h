// The physical parts of a car, and how they are placed.
#pragma once

#include "engine/engine.h"
#include "engine/physics/physics.h"

namespace torvex::game {

class CarPhysics : public Component {
    REGISTERED(CarPhysics)
public:
    Ref<torvex::Rigidbody> RigidBody;
    Ref<MeshCollider> BodyCollider;
    std::vector<Ref<Collider>> AdditionalColliders;
    std::vector<Ref<WheelCollider>> WheelColliders;  // front left, front right, rear left, rear right

    // Where the wheels hang, of the right side; the left one mirrors it.
    void SetWheelOffsets(const Vector3& front, const Vector3& rear);

    // Puts a pose onto the floor below it, level with it, so that the car rests on its springs. False, and the pose
    // stays, without a floor. The offset is what the front right wheel will lose of its radius afterwards.
    bool GetCarFloorPos(Vector3& position, Quaternion& rotation, float radiusOffset);
    // The same for a car that comes back to the road: all wheels must find a floor, and one as far below as the car's
    // middle does; the tolerance is a fraction of that distance.
    bool GetCarFloorPosCarReset(Vector3& position, Quaternion& rotation, float tolerance) const;

    void DisableAllColliders();
    void SetBodyCollisionLayer(int layer);

    // The floor on which the car was first placed.
    const Ref<Collider>& StartlineCollider() const { return m_startlineCollider; }
    void SetStartlineCollider(Ref<Collider> collider) { m_startlineCollider = std::move(collider); }

private:
    void StandOn(const RayHit& floor, Vector3& position, Quaternion& rotation, float radiusOffset) const;

    Ref<Collider> m_startlineCollider;
};

}  // namespace torvex::game
