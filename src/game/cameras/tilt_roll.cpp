#include "game/cameras/tilt_roll.h"

#include "engine/app/clock.h"
#include "game/cars/tilt_controls.h"

namespace torvex::game {

void ApplyCameraRoll(const Ref<VirtualCamera>& camera) {
    using Tilt = TiltControls;
    if (!camera || !Tilt::TiltControlsEnabled) return;
    const float side = Tilt::HasManuallyCalibrated && Tilt::StartedInLandscapeRight ? -1 : 1;
    const float roll = side * Tilt::TiltTurnAmount * Tilt::MaxCameraRotation * Tilt::CameraRotationMultiplier;
    const float share = Tilt::LerpToCameraRotation ? Clamp01(Clock::Step() * Tilt::CameraLerpSpeed) : 1;
    camera->m_roll = Lerp(camera->m_roll, roll, share);
}

}  // namespace torvex::game
