/*
 * Mixes two child views by one weight, worked out from a car's height, and turns drags into a
 * velocity that others read. SetVehicleHeight moves nothing itself: it notes the old and new
 * weights and the time. UpdateMix, run from OnUpdate, does the glide and then calls the finished
 * action.
 */
#include "game/hub/shop_camera.h"

namespace torvex::game {

DESCRIBE(ShopCamera, TouchVirtualCameraBase) {
    FIELDS(DragRotationForce, DragRotationMaxVel, DragRotationTouchDamping, DragRotationNoTouchDamping,
           m_lowestVehicle, m_highestVehicle, m_tabletHeightBlendMin, m_tabletHeightBlendMax,
           m_cameraBlendDuration, m_cameraBlendCurve);
}

void ShopCamera::OnCreate() {
    TouchVirtualCameraBase::OnCreate();
    SetupMixingCamera();
}

void ShopCamera::SetupMixingCamera() {
    m_mixingCamera = Find<MixingCamera>();
    if (!m_mixingCamera) return;
    for (const Ref<VirtualCamera>& camera : m_mixingCamera->ChildCameras()) FitLensToScreen(camera);
}

void ShopCamera::Setup() {
    // With both weights equal, the mix is half and half whatever share of a blend has passed.
    m_cameraWeight = m_cameraWeightPrev = 0.5f;
    m_rotationVel = Vector2(0);
    SetupMixingCamera();
    UpdateMix();
}

void ShopCamera::SetVehicleHeight(float vehicleHeight, std::function<void()> cameraBlendFinishedAction) {
    constexpr float kTablet = 1.4f;  // width by height
    m_cameraWeightPrev = m_cameraWeight;
    m_cameraWeight = Fraction(vehicleHeight, m_lowestVehicle, m_highestVehicle);
    // With the default limits the highest car gets 0.8 here instead of 1, and the lowest 0.2
    // instead of 0.
    if (ScreenAspect() < kTablet)
        m_cameraWeight = Lerp(m_tabletHeightBlendMin, m_tabletHeightBlendMax, m_cameraWeight);
    m_cameraBlendFinishedAction = std::move(cameraBlendFinishedAction);
    m_cameraBlendStartTime = Clock::Time();
}

void ShopCamera::CameraBlendFinishedAction() {
    // The member is emptied before the call, so an action set from inside it survives.
    if (const std::function<void()> action = std::exchange(m_cameraBlendFinishedAction, {})) action();
}

void ShopCamera::OnUpdate() {
    TouchVirtualCameraBase::OnUpdate();
    if (!ControlsPermittedOnScreen) return;
    const Vector2 drag = GetTouchDrag();
    // Without a drag the input is 0, so the velocity fades. By default it fades more slowly than
    // it follows a finger: a time constant of about 0.82 seconds against 0.32.
    Filter(m_rotationVel, drag * DragRotationForce,
           drag == Vector2(0) ? DragRotationNoTouchDamping : DragRotationTouchDamping);
    m_rotationVel = glm::clamp(m_rotationVel, -DragRotationMaxVel, DragRotationMaxVel);
    UpdateMix();
}

void ShopCamera::UpdateMix() {
    if (!m_mixingCamera) return;
    const auto seconds = static_cast<float>(Clock::Time() - m_cameraBlendStartTime);
    const bool isBlending = m_cameraBlendStartTime >= 0, isOver = seconds >= m_cameraBlendDuration;
    // Past its duration the share is 1 whatever the curve ends on, so the view lands exactly on
    // the new weight.
    const float share = isBlending && !isOver ? m_cameraBlendCurve.At(seconds / m_cameraBlendDuration) : 1;
    const float weight = Lerp(m_cameraWeightPrev, m_cameraWeight, Clamp01(share));
    m_mixingCamera->m_weights = {weight, 1 - weight};
    if (!isBlending || !isOver) return;

    // Cleared before the action runs, or a blend that the action starts would be lost. The action
    // is copied because it may replace the member while it runs.
    m_cameraBlendStartTime = -1;
    if (const std::function<void()> action = m_cameraBlendFinishedAction)
        action();  // it may set the next one
}

}  // namespace torvex::game
