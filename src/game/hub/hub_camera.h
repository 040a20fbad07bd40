// The views of the player's car in the hub: round it, close to it while it is customised, and for photographs.
#pragma once

#include "core/curve.h"
#include "engine/physics/collider.h"
#include "game/hub/touch_camera.h"

namespace torvex::game {

// One finger swings it round its target; two zoom and roll. It coasts, and keeps out of floor and cars.
class HubCamera : public TouchVirtualCameraBase {
    REGISTERED(HubCamera)
public:
    Ref<Node> Target;

    // ---- orbit: degrees a second, and seconds in which a limit is reached
    float DragRotationForce = 7, DragRotationMaxVel = 100;
    float DragRotationTouchDamping = 0.95f, DragRotationNoTouchDamping = 0.98f;
    float CameraMinHeight = 0.1f;
    float VerticalRotationMaxAngle = 160;  // between the view and straight up
    float VerticalRotationClampDamping = 0.05f, VerticalRotationHeightClampDamping = 0.01f;

    // ---- roll
    float RollRotationForce = 0.6f, RollRotationDamping = 0.7f;
    float RollRotationMaxAngle = 30, RollRotationClampDamping = 0.05f;

    // ---- zoom: metres from the target, for the lowest car and for the highest
    float DefaultZoom = 0.5f;
    float ZoomForce = 0.008f, ZoomDamping = 0.7f;
    float ZoomMinTargetDist = 0.5f, ZoomMaxTargetDist = 14;
    float ZoomMinTargetDistHigh = 2, ZoomMaxTargetDistHigh = 14;
    float CameraWeightBlendDuration = 1;
    Curve CameraWeightBlendCurve{{{0, 0}, {1, 1}}};

    // ---- cars behind it: the distance that it keeps, and a ball that feels for them
    float ZoomMinColliderDist = 0.3f;
    float RaycastOffset = 1.5f, RaycastSize = 1.5f;
    uint32_t CarCollisionLayerMask = 0;

    // ---- as it stands now
    float RollRotationAng = 0;  // degrees
    float ZoomFactor = 0.5f;    // 0 nearest, 1 farthest
    float CameraWeight = 1;     // 0 for the lowest car, 1 for the highest

    void Setup();
    void Setup(const Vector3& position, float roll);
    void ResetValues();
    void StopMoving();                           // what it sees stays
    void SetVehicleHeight(float vehicleHeight);  // the zoom's range glides to it
    float GetMinTargetDistance() const {
        return Lerp(ZoomMinTargetDist, ZoomMinTargetDistHigh, Clamp01(CameraWeight));
    }
    float GetMaxTargetDistance() const {
        return Lerp(ZoomMaxTargetDist, ZoomMaxTargetDistHigh, Clamp01(CameraWeight));
    }
    float ZoomRange() const { return ZoomMaxTargetDist - ZoomMinTargetDist; }
    Vector3 GetZoomPosition(float zoomFactor) const;

    void OnCreate() override;
    void OnUpdate() override;

private:
    void SetupCamera();
    void BlendWeight();
    void ReadGestures();
    void LimitVelocities();
    void Move();
    void StopAtOwnCar();
    void StopAtCarBehind();

    Vector2 RotationVel{0};  // yaw, pitch
    float RollRotationVel = 0, ZoomVel = 0;
    float CameraWeightPrev = 1, CameraWeightTarget = 1;
    double CameraWeightBlendStartTime = -1;  // -1 while no blend runs
    float m_dpiScale = 1;
};

// Frames the car by its height. The first drag hands back to the hub's own view.
class CustomisationCamera : public TouchVirtualCameraBase {
    REGISTERED(CustomisationCamera)
public:
    void Setup();
    void SetVehicleHeight(float vehicleHeight);

    void OnUpdate() override;

private:
    float m_distanceLow = 6.3f, m_distanceHigh = 7.4f;
    float m_screenYLow = 0.5f, m_screenYHigh = 0.65f;
};

// Steps back on a narrow screen and forward on a wide one, so that a photograph holds the same on all.
class PhotoCamera : public Component {
    REGISTERED(PhotoCamera)
public:
    static constexpr float kOriginalAspectRatio = 16.0f / 9;

    const Ref<VirtualCamera>& Camera() const { return m_camera; }
    void Setup();  // where it stands now is its home
    void ResetToOriginalPosition();
    void AdjustForAspectRatio();

private:
    Ref<VirtualCamera> m_camera;
    float m_magnitudeAdjust = 1;
    Vector3 m_originalPosition{0};
    bool m_isSetup = false;
};

}  // namespace torvex::game
