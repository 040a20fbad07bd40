// From the driver's hands to the front wheels, and along the course.
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"

namespace torvex::game {

using SteeringSettings = CarTuning::SteeringSettings;

// The settings' angle scaled by a curve over speed. With the default curve, 1 at both ends, it
// stays at 30 degrees.
static float CalculateMaxSteerAngle(const CarController& car, const SteeringSettings& settings) {
    return settings.MaxSteerAngle *
           settings.MaxSteerAngleCurve.At(car.SpeedFraction(settings.MaxSteerAngleCurveMinSpeedMPH,
                                                            settings.MaxSteerAngleCurveMaxSpeedMPH));
}

// How fast the wheels may turn in this step, in degrees per second. In Time mode the curve runs
// over how long the player has been steering; in the other mode it runs over speed, and only there
// does SteerAngleRateMultiplier count.
static float CalculateSteerAngleRateChange(const CarController& car, const SteeringSettings& settings,
                                           float steering) {
    const float rate = settings.SteerAngleRateChange;
    if (settings.SteerAngleRateChangeMode == SteeringSettings::SteerAngleRateChangeModeType::Time) {
        const Ref<CarInputsLocal> player = car.Inputs.As<CarInputsLocal>();
        // Without a local player's inputs there is no SteeringDuration to look up, so the plain
        // rate applies.
        if (!player) return rate;
        return rate * settings.SteerAngleRateChangeCurve.At(
                          Fraction(player->SteeringDuration(), 0, settings.SteerAngleRateChangeCurveTime));
    }
    // Outward means steering to the side where the wheels already point. Letting go, with steering
    // at 0, is a return to the centre and gets no multiplier.
    const bool isOutward = steering != 0 && (steering > 0) == (car.SteerAngle >= 0);
    return rate * (isOutward ? settings.SteerAngleRateMultiplier : 1) *
           settings.SteerAngleRateChangeCurve.At(car.SpeedFraction(
               settings.SteerAngleRateChangeCurveMinSpeedMPH, settings.SteerAngleRateChangeCurveMaxSpeedMPH));
}

// Takes one fixed step towards the wanted angle. The rate is worked out first because it depends
// on SteerAngle as the last step left it.
void Steer(CarController& car, float steering) {
    const SteeringSettings& settings = car.CurrentSteeringSettings();
    const float rate = CalculateSteerAngleRateChange(car, settings, steering);
    // Steering of -0.5 with a limit of 30 degrees wants -15.
    car.TargetSteerAngle = CalculateMaxSteerAngle(car, settings) * steering;
    car.SteerAngle = MoveTowards(car.SteerAngle, car.TargetSteerAngle, rate * Clock::kFixedStep);
    // The visible wheels chase the same target, but never faster than the real ones: with the
    // defaults of 200 and 1000 they turn at 200 degrees per second.
    car.VisualSteerAngle = MoveTowards(car.VisualSteerAngle, car.TargetSteerAngle,
                                       std::min(car.VisualSteerAngleRateChange, rate) * Clock::kFixedStep);

    const auto& wheels = car.Physics->WheelColliders;
    // The colliders get their angles from SteerAngle and the visible wheels from VisualSteerAngle,
    // so the slower look doesn't affect the physics.
    std::tie(wheels[CarWheel::FrontLeft]->steerAngle, wheels[CarWheel::FrontRight]->steerAngle) =
        car.CalculateAckermanSteerAngles(car.SteerAngle);
    std::tie(car.VisualSteerAngleL, car.VisualSteerAngleR) =
        car.CalculateAckermanSteerAngles(car.VisualSteerAngle);
}

std::pair<float, float> CarController::CalculateAckermanSteerAngles(float steerAngle) const {
    const auto place = [&](size_t wheel) { return Physics->WheelColliders[wheel]->GetNode()->Position(); };
    const Vector3 frontLeft = place(CarWheel::FrontLeft);
    return CalculateAckermanSteerAngles(steerAngle, glm::distance(frontLeft, place(CarWheel::FrontRight)),
                                        glm::distance(frontLeft, place(CarWheel::RearLeft)));
}

// Returns the left and the right angle. The given angle goes to the wheel on the inside of the
// bend; the outer one turns less, so that both circle the same point. With 30 degrees, a track of
// 1.5 and a wheelbase of 2.5, the outer gets atan(1 / (0.6 + 1.732)), about 23.2: a right turn
// gives (23.2, 30), a left turn (-30, -23.2).
std::pair<float, float> CarController::CalculateAckermanSteerAngles(float steerAngle, float frontTrack,
                                                                    float wheelbase) {
    // Straight ahead the cotangent would divide by zero, as would a wheelbase of 0 further down.
    if (steerAngle == 0 || !(wheelbase > 0)) return {steerAngle, steerAngle};
    const float cotangent = 1 / std::tan(Radians(std::abs(steerAngle)));
    const float outer = Degrees(std::atan(1 / (frontTrack / wheelbase + cotangent)));
    return steerAngle > 0 ? std::pair(outer, steerAngle) : std::pair(steerAngle, -outer);
}

// At the end of a course that isn't the last, the tracker is replaced by one on the next spline.
// Its constructor already finds the car, so UpdateSpline is left out that time, and its lap count
// starts afresh. The last course is never left; there UpdateSpline counts the laps.
void CarController::UpdateCurrentSplineSegment() {
    if (SplineTracker) {
        if (SplineTracker->TotalFragment() >= 1 && !FollowingMainRaceSpline())
            SplineTracker.emplace(this, m_splines[static_cast<size_t>(++m_current_spline_index)]);
        else
            SplineTracker->UpdateSpline();
    }
    if (Inputs) Inputs->UpdateCurrentSplineSegment();
    UpdateWaypoints(*this);
}

}  // namespace torvex::game
