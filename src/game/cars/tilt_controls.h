// Steering by rolling the phone, as far as the cameras follow it. The same in all scenes.
#pragma once

namespace torvex::game {

struct TiltControls {
    static inline bool TiltControlsEnabled = false;
    static inline float TiltTurnAmount = 0;  // -1 rolled fully to the left, to 1

    // ---- the picture rolls against the phone
    static inline float MaxCameraRotation = 40;  // degrees
    static inline float CameraRotationMultiplier = 0.45f;
    static inline bool LerpToCameraRotation = true;
    static inline float CameraLerpSpeed = 7;  // per second

    // A phone that was calibrated lying on its right side tells its roll the other way round.
    static inline bool HasManuallyCalibrated = false, StartedInLandscapeRight = false;
};

}  // namespace torvex::game
