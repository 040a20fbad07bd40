/*
 * Turns the steering tilt into a camera roll angle and eases a camera towards a given one.
 */
#include "game/cameras/tilt_roll.h"

#include "engine/app/clock.h"
#include "game/cars/tilt_controls.h"

namespace torvex::game {

using Tilt = TiltControls;

std::optional<float> TiltRoll() {
    if (!Tilt::TiltControlsEnabled) return std::nullopt;
    const float side = Tilt::IsReversed() ? -1 : 1;
    return side * Tilt::TiltTurnAmount * Tilt::MaxCameraRotation * Tilt::CameraRotationMultiplier;
}

void ApplyCameraRoll(const Ref<VirtualCamera>& camera, float dutch) {
    if (!camera) return;
    // The share stops at 1, so a long step lands on the angle instead of swinging past it.
    const float share = Tilt::LerpToCameraRotation ? Clamp01(Clock::Step() * Tilt::CameraLerpSpeed) : 1;
    camera->m_roll = Lerp(camera->m_roll, dutch, share);
}

}  // namespace torvex::game
