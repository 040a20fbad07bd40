// Shows the shop's car, from between a view for high cars and one for low ones. A drag doesn't move it: it gives the
// speed at which the shop turns the car.
#pragma once

#include "core/curve.h"
#include "game/hub/touch_camera.h"

namespace torvex::game {

class ShopCamera : public TouchVirtualCameraBase {
    REGISTERED(ShopCamera)
public:
    float DragRotationForce = 7, DragRotationMaxVel = 100;
    float DragRotationTouchDamping = 0.95f, DragRotationNoTouchDamping = 0.98f;

    void Setup();
    // The view glides to that of the car; then the action is called. It stays until it is cleared.
    void SetVehicleHeight(float vehicleHeight, std::function<void()> cameraBlendFinishedAction = {});
    void ClearCameraBlendFinishedAction() { m_cameraBlendFinishedAction = {}; }
    void CameraBlendFinishedAction();  // now, and for the last time

    const Vector2& RotationVelocity() const { return m_rotationVel; }
    void SetRotationVelocity(const Vector2& velocity) { m_rotationVel = velocity; }

    void OnCreate() override;
    void OnUpdate() override;

private:
    void SetupMixingCamera();
    void UpdateMix();

    float m_lowestVehicle = LowestVehicle, m_highestVehicle = HighestVehicle;
    float m_tabletHeightBlendMin = 0.2f, m_tabletHeightBlendMax = 0.8f;
    float m_cameraBlendDuration = 0.5f;  // seconds
    Curve m_cameraBlendCurve{{{0, 0}, {1, 1}}};

    Ref<MixingCamera> m_mixingCamera;  // its first child is the view for the highest car
    float m_cameraWeight = 1, m_cameraWeightPrev = 1;
    double m_cameraBlendStartTime = -1;  // -1 while no blend runs
    std::function<void()> m_cameraBlendFinishedAction;
    Vector2 m_rotationVel{0};
};

}  // namespace torvex::game
