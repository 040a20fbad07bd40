// The physical parts of a car, and how they are placed.
#pragma once

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/wheel_collider.h"

namespace torvex::game {

class CarPhysics : public Component {
    REGISTERED(CarPhysics)
public:
    Ref<torvex::Rigidbody> RigidBody;
    Ref<MeshCollider> BodyCollider;
    std::vector<Ref<Collider>> AdditionalColliders;
    std::vector<Ref<WheelCollider>> WheelColliders;  // front left, front right, rear left, rear right
};

}  // namespace torvex::game
