// Remembers what touched its node in the last physics step, until its owner's next fixed step has passed.
#pragma once

#include "engine/engine.h"
#include "engine/physics/physics.h"

namespace torvex::game {

class CollisionDetector : public Component {
    REGISTERED(CollisionDetector)
public:
    void OnFixedUpdate() override { Reset(); }
    void OnDisable() override { Reset(); }
    void OnContactBegin(const torvex::Contact& contact) override;
    void OnTriggerEnter(Ref<torvex::Collider> other) override;

    void Reset();
    bool IsValidCollisionLayer(int layer) const { return (ValidLayerMask >> layer & 1) != 0; }
    Vector3 GetColliderVelocity() const;  // of the body that entered the trigger

    bool ContactCollider = false, ContactTrigger = false;
    torvex::Contact Collision;  // without its points
    Ref<torvex::Collider> Collider;
    uint32_t ValidLayerMask = 0;  // a bit for each layer that counts
};

// Also remembers what goes on touching it.
class CollisionDetectorStay : public CollisionDetector {
    REGISTERED(CollisionDetectorStay)
public:
    void OnContactStay(const torvex::Contact& contact) override { OnContactBegin(contact); }
    void OnTriggerStay(Ref<torvex::Collider> other) override { OnTriggerEnter(other); }
};

}  // namespace torvex::game
