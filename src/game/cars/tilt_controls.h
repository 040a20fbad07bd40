// Steering by rolling the phone: how strongly, the phone's neutral pose, and how the cameras follow. The same in all
// scenes. Start at UpdateSteering.
#pragma once

#include "engine/engine.h"
#include "engine/input/gyroscope.h"

namespace torvex::game {

class TiltControls : public Component {
    REGISTERED(TiltControls)
public:
    static constexpr int NumberOfSensitivtyLevels = 5;
    static constexpr const char* kTurnSensitivityPrefKey = "TiltControlsTurnSensitivity";

    // ---- the player's choices
    static bool IsAvailable();  // not before he has learnt to drift
    static bool DeviceHasWorkingGyro();
    static void SetTiltControlsEnabled(bool isOn);  // his preferences keep it
    static inline bool TiltControlsEnabled = false;
    static int TurnSensitivity() { return m_turnSensitivity; }  // from 1
    static void SetTurnSensitivity(int level);                  // whoever offers it also keeps it

    // ---- steering, in each fixed step: -1 full left to 1
    static float UpdateSteering(bool isDrifting);
    static inline float SteeringDeadZone = 1.2f;  // degrees of roll
    static inline float DriftZoneSteeringMultiplier = 0.7f;
    static inline float ChangeInZRotation = 0;  // the phone's roll, 0 to 360 degrees
    static inline float TiltTurnAmount = 0;     // as a share of the roll that steers fully; -1 to the right

    // ---- the image rolls against the phone
    static inline float MaxCameraRotation = 40;  // degrees
    static inline float CameraRotationMultiplier = 0.45f;
    static inline bool LerpToCameraRotation = true;
    static inline float CameraLerpSpeed = 7;  // per second

    // ---- the neutral pose is measured for three seconds, also in a pause
    static void StartManualDeviceCalibration();
    static bool IsCalibrating() { return m_isCalibrating; }
    static inline bool HasManuallyCalibrated = false;
    static inline DeviceOrientation StartingOrientation = DeviceOrientation::Unknown;
    // A phone that was calibrated lying on its right side tells its roll the other way round.
    static bool IsReversed() {
        return HasManuallyCalibrated && StartingOrientation == DeviceOrientation::LandscapeRight;
    }

    void OnStart() override;
    void OnDeveloperPage() override;

private:
    static float MaxTurnAngle();  // degrees of roll that steer fully
    Routine ManuallyCalibrateGyro();

    static inline int m_turnSensitivity = 3;
    static inline bool m_isCalibrating = false;
    static inline Quaternion CalibrationRotation{1, 0, 0, 0};  // back from the neutral pose
};

}  // namespace torvex::game
