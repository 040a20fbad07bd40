#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE_VALUE(CarController::SteeringSettings) {
    FIELDS(MaxSteerAngle, MaxSteerAngleCurve, MaxSteerAngleCurveMinSpeedMPH, MaxSteerAngleCurveMaxSpeedMPH,
           SteerAngleRateChange, SteerAngleRateMultiplier, SteerAngleRateChangeMode,
           SteerAngleRateChangeCurve, SteerAngleRateChangeCurveMinSpeedMPH,
           SteerAngleRateChangeCurveMaxSpeedMPH, SteerAngleRateChangeCurveTime);
}
DESCRIBE(CarController, Component) {
    FIELDS(CentreOfMass, AngVelMax, AutoAdjustBodyColliderClearance, ForceWheelCollidersToUniformSize,
           UseAccurateStartPositionOffset);
    FIELDS(TorqueCurve, BrakeTorque, MaxUpgradeWheelSlip, HardCapTopSpeed, AdjustTorqueCurveUpwards,
           AdjustTorqueCurveDownwards);
    FIELDS(DefaultSteeringSettings, TrackedDriftingSteeringSettings, VisualSteerAngleRateChange);
    FIELDS(OverrideFrontWheelStiffness, FrontWheelStiffnessMin, FrontWheelStiffnessMax,
           FrontWheelStiffnessMinSpeedMPH, FrontWheelStiffnessMaxSpeedMPH, FrontWheelStiffnessCurve);
    FIELDS(DriftAssistSideSlipStart, DriftAssistSideSlipEnd, DriftAssistMinScale, DriftAssistMaxScale,
           DriftAssistCurve, DriftAssistMinSpeed, DriftAssistMaxSpeed, DriftCounterSideSlipStart,
           DriftCounterMinScale, DriftCounterMaxScale, DriftCounterCurve, DriftCounterMinSpeed,
           DriftCounterMaxSpeed);
    FIELDS(UseDriftZonesForTracking, TrackedDriftingFrictionMultiplier, TrackedDriftingEaseOutToDriftTime,
           TrackedDriftingEaseInFromDriftTime, TrackedDriftingEaseInFromDriftTimePlayerMultiplier,
           TrackedDriftingEaseOutToDriftCurve, TrackedDriftingEaseInFromDriftCurve, BoostFillSideSlipStart,
           SkidmarkSideSlipStart, SkidmarkSideSlipFull);
    FIELDS(DownForce, DownForceInAirScaler, DownForceInMaxScaleTime);
}

}  // namespace torvex::game
