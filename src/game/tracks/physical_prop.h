// A prop in one piece, such as a cone. Cars drive through it, and it flies off.
#pragma once

#include "core/random.h"
#include "engine/engine.h"
#include "engine/physics/physics.h"

namespace torvex::game {

ENUM(PropMaterial, int32_t, Metal, Wood, Pumpkin)  // what a hit sounds like

// A loose prop may push cars. So the same knock throws it the same way each time the race starts, and two props that
// stand apart fly differently.
uint64_t ThrowSeed(const Vector3& place);

class PhysicalProp : public Component {
    REGISTERED(PhysicalProp)
public:
    void OnCreate() override;
    void OnTriggerEnter(Ref<torvex::Collider> other) override;

    void ResetPos();

    game::PropMaterial PropMaterial = game::PropMaterial::Metal;

private:
    // What it takes over from whoever hits it: shares of the speed along the ground, metres per second upwards, and
    // radians per second about each axis.
    float VelRandXZMin = 1.05f, VelRandXZMax = 1.2f, VelRandYMin = 3, VelRandYMax = 6, AngVelRand = 20;
    bool m_blocksCars =
        true;  // once it is loose. Else cars go through it, and no race depends on where it flies

    Vector3 DefaultPos{0};
    Quaternion DefaultRot{1, 0, 0, 0};
    Random m_throw{0};
    Ref<Rigidbody> RigidBody;
    Ref<torvex::Collider> Collider;
};

}  // namespace torvex::game
