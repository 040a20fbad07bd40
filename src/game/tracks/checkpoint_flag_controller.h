// A flag that hangs over the road on a chain of joints, and swings when a car passes below or beside it.
#pragma once

#include "core/curve.h"
#include "game/tracks/collision_detector.h"

namespace torvex::game {

class CheckpointFlagController : public Component {
    REGISTERED(CheckpointFlagController)
public:
    void OnCreate() override;
    void OnFixedUpdate() override;

private:
    enum Gate : int32_t { kNone = -1, kLeft, kMiddle, kRight };
    struct Swing {
        float delay = 0;  // seconds that it lasts
        Quaternion target{1, 0, 0, 0};
    };

    Ref<CollisionDetector> WatchGate(const Ref<Collider>& gate) const;
    void SwingBack();
    void LookForCars();
    void SwingTowardsTarget();
    void MoveChain();

    std::vector<Ref<Node>> m_joints;  // from the root
    Ref<Node> m_masterTransform;      // the pivot that swings
    Ref<Collider> m_triggerLeft, m_triggerMiddle, m_triggerRight;

    float m_lerpSpeed = 30;
    Curve m_lengthLerpCurve{{{0, 1}, {1, 1}}};                      // along the chain
    float m_collisionDelayMiddle = 2, m_collisionDelaySides = 1;    // seconds that a swing lasts
    float m_collisionSpeedMiddle = 30, m_collisionSpeedSides = 10;  // of the way along the curve, per second
    Curve m_collisionCurve{{{0, 0}, {1, 1}}}, m_resetCurve{{{0, 0}, {1, 1}}};
    float m_resetSpeedMiddle = 0.05f;

    Ref<CollisionDetector> m_collisionDetectorLeft, m_collisionDetectorMiddle, m_collisionDetectorRight;
    int32_t m_activeCollision = kNone;
    double m_collisionTime = -std::numeric_limits<double>::infinity();
    float m_collisionDelay = 0;
    Quaternion m_targetRotation{1, 0, 0, 0};

    // How the chain hangs: in the pivot's space, and metres to the joint before.
    std::vector<Vector3> m_jointPositions;
    std::vector<Quaternion> m_jointRotations;
    std::vector<float> m_jointDistances;
    Vector3 m_joint0EulerAngles{0};
};

}  // namespace torvex::game
