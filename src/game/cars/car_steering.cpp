// From the driver's hands to the front wheels, and along the course.
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"

namespace torvex::game {

void CarController::Steer(float steering) {
    const SteeringSettings& settings = CurrentSteeringSettings();
    const float rate = CalculateSteerAngleRateChange(settings, steering);
    TargetSteerAngle = CalculateMaxSteerAngle(settings) * steering;
    SteerAngle = MoveTowards(SteerAngle, TargetSteerAngle, rate * Clock::kFixedStep);
    VisualSteerAngle = MoveTowards(VisualSteerAngle, TargetSteerAngle,
                                   std::min(VisualSteerAngleRateChange, rate) * Clock::kFixedStep);

    const auto& wheels = Physics->WheelColliders;
    std::tie(wheels[CarWheel::FrontLeft]->steerAngle, wheels[CarWheel::FrontRight]->steerAngle) =
        CalculateAckermanSteerAngles(SteerAngle);
    std::tie(VisualSteerAngleL, VisualSteerAngleR) = CalculateAckermanSteerAngles(VisualSteerAngle);
}

std::pair<float, float> CarController::CalculateAckermanSteerAngles(float steerAngle) const {
    const auto place = [&](size_t wheel) { return Physics->WheelColliders[wheel]->GetNode()->Position(); };
    const Vector3 frontLeft = place(CarWheel::FrontLeft);
    return CalculateAckermanSteerAngles(steerAngle, glm::distance(frontLeft, place(CarWheel::FrontRight)),
                                        glm::distance(frontLeft, place(CarWheel::RearLeft)));
}

float CarController::CalculateMaxSteerAngle(const SteeringSettings& settings) const {
    return settings.MaxSteerAngle *
           settings.MaxSteerAngleCurve.At(
               SpeedFraction(settings.MaxSteerAngleCurveMinSpeedMPH, settings.MaxSteerAngleCurveMaxSpeedMPH));
}

float CarController::CalculateSteerAngleRateChange(const SteeringSettings& settings, float steering) const {
    const float rate = settings.SteerAngleRateChange;
    if (settings.SteerAngleRateChangeMode == SteeringSettings::SteerAngleRateChangeModeType::Time) {
        const Ref<CarInputsLocal> player = Inputs.As<CarInputsLocal>();
        if (!player) return rate;
        return rate * settings.SteerAngleRateChangeCurve.At(
                          Fraction(player->SteeringDuration(), 0, settings.SteerAngleRateChangeCurveTime));
    }
    const bool isOutward = steering != 0 && (steering > 0) == (SteerAngle >= 0);
    return rate * (isOutward ? settings.SteerAngleRateMultiplier : 1) *
           settings.SteerAngleRateChangeCurve.At(SpeedFraction(
               settings.SteerAngleRateChangeCurveMinSpeedMPH, settings.SteerAngleRateChangeCurveMaxSpeedMPH));
}

std::pair<float, float> CarController::CalculateAckermanSteerAngles(float steerAngle, float frontTrack,
                                                                    float wheelbase) {
    if (steerAngle == 0 || !(wheelbase > 0)) return {steerAngle, steerAngle};
    const float cotangent = 1 / std::tan(Radians(std::abs(steerAngle)));
    const float outer = Degrees(std::atan(1 / (frontTrack / wheelbase + cotangent)));
    return steerAngle > 0 ? std::pair(outer, steerAngle) : std::pair(steerAngle, -outer);
}

void CarController::UpdateCurrentSplineSegment() {
    if (SplineTracker) {
        if (SplineTracker->TotalFragment() >= 1 && !FollowingMainRaceSpline())
            SplineTracker.emplace(this, m_splines[static_cast<size_t>(++m_current_spline_index)]);
        else
            SplineTracker->UpdateSpline();
    }
    if (Inputs) Inputs->UpdateCurrentSplineSegment();
    UpdateWaypoints();
}

}  // namespace torvex::game
