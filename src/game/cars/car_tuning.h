// How a model drives, as its template sets it. Upgrades and CarAttributes change some of it for a single car.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class CameraOverrideAsset;

struct CarTuning {
    static constexpr float UniformWheelRadius = 0.3f;  // metres

    struct SteeringSettings {
        REGISTERED_VALUE(SteeringSettings)
        NESTED_ENUM(SteerAngleRateChangeModeType, int32_t, Speed, Time)

        float MaxSteerAngle = 30;  // degrees
        Curve MaxSteerAngleCurve{{{0, 1}, {1, 1}}};
        float MaxSteerAngleCurveMinSpeedMPH = 0, MaxSteerAngleCurveMaxSpeedMPH = 100;

        float SteerAngleRateChange = 1000;   // degrees per second
        float SteerAngleRateMultiplier = 1;  // while steering further out
        SteerAngleRateChangeModeType SteerAngleRateChangeMode = SteerAngleRateChangeModeType::Speed;
        Curve SteerAngleRateChangeCurve{{{0, 1}, {1, 1}}};
        float SteerAngleRateChangeCurveMinSpeedMPH = 0, SteerAngleRateChangeCurveMaxSpeedMPH = 100;
        float SteerAngleRateChangeCurveTime = 1;  // seconds
    };

    // ---- body and wheels
    Vector3 CentreOfMass{0};
    float AngVelMax = 1.5f;  // radians per second around the vertical
    bool AutoAdjustBodyColliderClearance = true;
    bool ForceWheelCollidersToUniformSize = true;
    bool UseAccurateStartPositionOffset = false;

    // ---- motor and brake. The torque curve runs over wheel rpm and ends at the top speed.
    Curve TorqueCurve{{{0, 1}, {1, 1}}};
    float BrakeTorque = 20000;
    float MaxUpgradeWheelSlip = 0.05f;
    bool HardCapTopSpeed = false;
    bool AdjustTorqueCurveUpwards = false, AdjustTorqueCurveDownwards = false;

    // ---- steering
    SteeringSettings DefaultSteeringSettings, TrackedDriftingSteeringSettings;
    float VisualSteerAngleRateChange = 200;  // degrees per second

    // ---- the front tyres' sideways stiffness over speed
    bool OverrideFrontWheelStiffness = false;
    float FrontWheelStiffnessMin = 1, FrontWheelStiffnessMax = 1.35f;
    float FrontWheelStiffnessMinSpeedMPH = 0, FrontWheelStiffnessMaxSpeedMPH = 200;
    Curve FrontWheelStiffnessCurve{{{0, 0}, {1, 1}}};

    // ---- drifting: slips in radians, forces as torque, speeds in mph
    float DriftAssistSideSlipStart = 0.05f, DriftAssistSideSlipEnd = 0.5f;
    float DriftAssistMinScale = 5500, DriftAssistMaxScale = 5500;
    Curve DriftAssistCurve{{{0, 1}, {1, 1}}};
    float DriftAssistMinSpeed = 0, DriftAssistMaxSpeed = 100;
    float DriftCounterSideSlipStart = 0.05f;
    float DriftCounterMinScale = 3000, DriftCounterMaxScale = 3000;
    Curve DriftCounterCurve{{{0, 1}, {1, 1}}};
    float DriftCounterMinSpeed = 0, DriftCounterMaxSpeed = 100;
    bool UseDriftZonesForTracking = true;
    float TrackedDriftingFrictionMultiplier = 5;  // of the rear tyres, while the car doesn't drift
    float TrackedDriftingEaseOutToDriftTime = 0.2f, TrackedDriftingEaseInFromDriftTime = 0.2f;
    float TrackedDriftingEaseInFromDriftTimePlayerMultiplier = 1.5f;
    Curve TrackedDriftingEaseOutToDriftCurve{{{0, 1}, {1, 1}}},
        TrackedDriftingEaseInFromDriftCurve{{{0, 1}, {1, 1}}};
    float BoostFillSideSlipStart = 0.2f;
    float SkidmarkSideSlipStart = 0.15f, SkidmarkSideSlipFull = 0.3f;

    // ---- how it wants to be filmed; none for the rig's own way
    Asset<CameraOverrideAsset> ChaseCameraOverride, DriftCameraOverride;

    // ---- what presses the car down
    float DownForce = 10, DownForceInAirScaler = 5, DownForceInMaxScaleTime = 2.5f;
};

}  // namespace torvex::game
