// A view that the real camera can take: where it stands, what it looks at, and through which lens. It counts while its
// node is active.
#pragma once

#include "engine/camera/shake.h"
#include "engine/object/component.h"

namespace torvex {

struct CameraView {
    Pose pose;
    float fieldOfView = 60;
};

class VirtualCamera : public Component {
    REGISTERED(VirtualCamera)
public:
    int32_t m_priority = 0;  // the highest one is shown; among equals, the one that was switched on last
    float m_blendIn = 0;     // seconds on the way from the view before it; 0 cuts

    // ---- lens, in degrees
    float m_fieldOfView = 60;
    float m_roll = 0;

    // ---- where it stands: beside what it follows, or where its own node is. It turns and nods with its target, but
    // doesn't lean with it.
    Ref<Node> m_follow;
    Vector3 m_followOffset{0};
    float m_orbit = 0;   // degrees around the target
    float m_course = 0;  // 0 to 1: stands behind where the target points, or behind where it moves
    // Seconds until only a hundredth of a change is left to follow.
    Vector3 m_damping{0};
    float m_yawDamping = 0, m_pitchDamping = 0;

    // ---- what it looks at; without, it looks ahead
    Ref<Node> m_lookAt;
    Vector3 m_trackedObjectOffset{0};  // as the looked-at node is turned

    // ---- what it never looks through, and how far it stays above it
    std::vector<std::string> m_obstacles;  // layers
    float m_clearance = 0.3f;              // metres

    // ---- shaking
    CameraNoise m_noise;
    float m_noiseAmplitude = 0, m_noiseFrequency = 1;
    float m_impulseGain = 0;

    // Follows its target for a frame.
    const CameraView& Update();
    const CameraView& View() const { return m_view; }  // of the last frame, without shakes
    Pose Shake() const;

    void OnEnable() override;
    void OnDisable() override;
    static Ref<VirtualCamera> Best();  // none when all are off

private:
    Pose FollowTarget();
    void KeepClear(Vector3& eye, const Vector3& target) const;

    CameraView m_view;
    bool m_isFresh = true;  // it has no past to follow from
    Vector3 m_place{0}, m_lastTarget{0};
    float m_yaw = 0, m_pitch = 0;
};

}  // namespace torvex
