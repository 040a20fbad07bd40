// A viewpoint that the real camera can take: position, target and lens. It takes part while its node is active.
#pragma once

#include "core/spline.h"
#include "engine/camera/shake.h"
#include "engine/object/component.h"

namespace torvex {

class CameraPath;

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

    // ---- or on a path; each waypoint counts as 1
    Ref<CameraPath> m_path;
    float m_pathPosition = 0;

    // ---- or, with a distance, turned as its node is and that far from what it follows
    float m_cameraDistance = 0;
    float m_screenY = 0.5f;  // where the target then stands in the picture, from the upper edge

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

protected:
    virtual CameraView Compose();

private:
    Pose FollowTarget();
    Pose FrameTarget() const;
    void KeepClear(Vector3& eye, const Vector3& target) const;

    CameraView m_view;
    bool m_isFresh = true;  // it has no past to follow from
    Vector3 m_place{0}, m_lastTarget{0};
    float m_yaw = 0, m_pitch = 0;
    double m_noiseTime = 0;  // runs as fast as the noise's frequency says
};

// A view between those of the virtual cameras on its child nodes. They are never shown on their own.
class MixingCamera : public VirtualCamera {
    REGISTERED(MixingCamera)
public:
    std::vector<float> m_weights;  // one for each child; only their shares count
    std::vector<Ref<VirtualCamera>> ChildCameras() const;

protected:
    CameraView Compose() override;
};

// A smooth way for a virtual camera. It moves with its node.
class CameraPath : public Component {
    REGISTERED(CameraPath)
public:
    int WaypointCount() const { return static_cast<int>(m_waypoints.size()); }
    Pose At(float position) const;  // in the world; a loop goes round, an open path holds its ends

    void OnCreate() override;

private:
    std::vector<Vector3> m_waypoints;
    bool m_isLooped = true;
    Spline m_spline;
};

}  // namespace torvex
