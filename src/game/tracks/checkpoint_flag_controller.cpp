/*
 * Swings a pivot when a car touches one of three gates, and drags a chain of joints after it. At
 * creation the rest pose is recorded relative to the pivot, and the gates that are set get a
 * detector. A fixed step either turns the pivot back and looks for a car, or goes on with a swing
 * until its time is over. The joints are moved last, so that they follow the pivot's rotation of
 * the same step.
 */
#include "game/tracks/checkpoint_flag_controller.h"

#include "core/random.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {

DESCRIBE(CheckpointFlagController, Component) {
    FIELDS(m_joints, m_lerpSpeed, m_lengthLerpCurve, m_masterTransform, m_triggerLeft, m_triggerMiddle,
           m_triggerRight, m_collisionDelayMiddle, m_collisionDelaySides, m_collisionSpeedMiddle,
           m_collisionSpeedSides, m_collisionCurve, m_resetSpeedMiddle, m_resetCurve);
}

void CheckpointFlagController::OnCreate() {
    if (!m_masterTransform) return;
    // The conjugate undoes the pivot's rotation as long as it is a unit quaternion, so the pivot
    // times m_jointRotations[i] gives back the joint's rotation at rest.
    const Quaternion still = glm::conjugate(m_masterTransform->LocalRotation());
    for (size_t i = 0; i < m_joints.size(); ++i) {
        const Node& joint = *m_joints[i];
        m_jointPositions.push_back(m_masterTransform->ToLocal(joint.Position()));
        m_jointRotations.push_back(still * joint.LocalRotation());
        // MoveChain reads all three lists by joint index, so each joint adds one entry to each.
        // The first has no joint before it, hence 0.
        m_jointDistances.push_back(i ? glm::distance(m_joints[i - 1]->Position(), joint.Position()) : 0);
    }
    if (!m_joints.empty()) m_joint0EulerAngles = ToEuler(m_joints[0]->LocalRotation());
    m_collisionDetectorLeft = WatchGate(m_triggerLeft);
    m_collisionDetectorMiddle = WatchGate(m_triggerMiddle);
    m_collisionDetectorRight = WatchGate(m_triggerRight);
}

Ref<CollisionDetector> CheckpointFlagController::WatchGate(const Ref<Collider>& gate) const {
    if (!gate) return nullptr;
    const Ref<CollisionDetector> detector = gate->GetNode()->Add<CollisionDetector>();
    detector->ValidLayerMask = 1u << CollisionLayers::kCarBody | 1u << CollisionLayers::kNoSurfaceCarBody;
    return detector;
}

void CheckpointFlagController::OnFixedUpdate() {
    if (!m_masterTransform) return;
    // The gates are looked at only while no swing is active, so a second car can't restart or
    // redirect one.
    if (m_activeCollision == kNone) {
        SwingBack();
        LookForCars();
    } else if (Clock::Time() - m_collisionTime > m_collisionDelay) {
        m_activeCollision = kNone;
    } else {
        SwingTowardsTarget();
    }
    MoveChain();
}

void CheckpointFlagController::SwingBack() {
    // Before the first hit m_collisionTime is minus infinity, so this is infinite and, with a
    // positive reset speed, clamps to 1.
    const double since = Clock::Time() - m_collisionTime + m_collisionDelay;
    const float way = Clamp01(m_resetCurve.At(Clamp01(static_cast<float>(since) * m_resetSpeedMiddle)));
    m_masterTransform->SetLocalRotation(
        glm::slerp(m_masterTransform->LocalRotation(), Quaternion(1, 0, 0, 0), way));
}

// Whoever drives below it lifts it; beside it, the wind of a car moves it a little.
void CheckpointFlagController::LookForCars() {
    const auto isHit = [](const Ref<CollisionDetector>& gate) {
        return gate && (gate->ContactTrigger || gate->ContactCollider);
    };
    const auto swing = [this](Gate gate, float delay, const Vector3& target) {
        m_activeCollision = gate;
        m_collisionTime = Clock::Time();
        m_collisionDelay = delay;
        m_targetRotation = FromEuler(target);
    };
    // If several gates are hit in the same step, the middle one wins, then the left.
    if (isHit(m_collisionDetectorMiddle)) {
        Vector3 velocity = m_collisionDetectorMiddle->GetColliderVelocity();
        velocity.y = 0;
        // Only the sign counts: driving along the pivot's forward axis lifts the flag to 90
        // degrees, driving against it to -90. A speed of zero, as after a solid contact, counts as
        // forward.
        const float way = Dot(velocity, m_masterTransform->Forward()) >= 0 ? 90.0f : -90.0f;
        swing(kMiddle, m_collisionDelayMiddle, {way, Random::Effects().Range(-15, 15), 0});
    } else if (isHit(m_collisionDetectorLeft)) {
        swing(kLeft, m_collisionDelaySides, {20, 20, -15});
    } else if (isHit(m_collisionDetectorRight)) {
        swing(kRight, m_collisionDelaySides, {20, -20, 15});
    }
}

void CheckpointFlagController::SwingTowardsTarget() {
    const float speed = m_activeCollision == kMiddle ? m_collisionSpeedMiddle : m_collisionSpeedSides;
    // With the default speeds this reaches 1 after 1/30 s in the middle and 0.1 s at the sides.
    // The slerp starts from the present rotation, so the curve gives the share of the remaining
    // angle to take in this step.
    const float way = Clamp01(speed * static_cast<float>(Clock::Time() - m_collisionTime));
    m_masterTransform->SetLocalRotation(
        glm::slerp(m_masterTransform->LocalRotation(), m_targetRotation, Clamp01(m_collisionCurve.At(way))));
}

// Each joint follows the pivot, the later the further down it hangs, and none tears off.
void CheckpointFlagController::MoveChain() {
    const Quaternion pivot = m_masterTransform->LocalRotation();
    for (size_t i = 0; i < m_joints.size(); ++i) {
        Node& joint = *m_joints[i];
        const Quaternion turned = pivot * m_jointRotations[i];
        if (i == 0) {
            // The root takes only its x angle from the pivot and keeps its other two from the rest
            // pose.
            joint.SetLocalRotation(
                FromEuler({ToEuler(turned).x, m_joint0EulerAngles.y, m_joint0EulerAngles.z}));
            continue;
        }
        const float along = static_cast<float>(i) / static_cast<float>(m_joints.size());
        // With a step of 0.02 s, say, and the default speed and curve, this is 0.6, but 6 and so
        // clamped to 1 during a middle swing.
        const float way = Clamp01((m_activeCollision == kMiddle ? 10.0f : 1.0f) * Clock::kFixedStep *
                                  m_lerpSpeed * m_lengthLerpCurve.At(along));
        Vector3 place = glm::mix(joint.Position(), m_masterTransform->ToWorld(m_jointPositions[i]), way);
        // The joint before has already moved in this step, so the loop must run from the root.
        // Joints may come closer together than at rest, but not further apart.
        const Vector3 before = m_joints[i - 1]->Position(), away = place - before;
        if (Length(away) > m_jointDistances[i]) place = before + Normalised(away) * m_jointDistances[i];
        joint.SetPosition(place);
        joint.SetLocalRotation(glm::slerp(joint.LocalRotation(), turned, way));
    }
}

}  // namespace torvex::game
