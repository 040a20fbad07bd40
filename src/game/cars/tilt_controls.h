// Steering by rolling the phone, as far as the cameras follow it and the player sets it. The same in all scenes.
#pragma once

namespace torvex::game {

struct TiltControls {
    static constexpr int kNumSensitivityLevels = 5;
    static inline bool HasGyroscope = false;  // said by whoever reads it

    // ---- the player's choices; his preferences keep them
    static bool IsAvailable();  // not before he has learnt to drift
    static void SetTiltControlsEnabled(bool isOn);
    static int TurnSensitivity();  // from 1
    static void SetTurnSensitivity(int level);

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
