// What presses a car down, and what keeps it upright over a jump.
#include "game/cars/car_controller.h"

namespace torvex::game {

// Runs after UpdateAirTime has counted longer than AutoLevelMinAirTime. It first looks whether the
// car is stuck, then presses it down, then turns nose and roll back by torques that grow with the
// error.
static void StabiliseInAir(CarController& car) {
    // The roof counts once the up axis is about 97 degrees from upright, a side once the right
    // axis stands more than about 56 degrees from level.
    constexpr float OnRoofCosAngle = 0.125f, OnSideCosAngle = 0.825f, CarStuckVelocityReductionScaler = 0.33f;
    constexpr float kMostInAir = 4000;  // newtons
    const GlobalCarParams& params = *car.GlobalParams;
    const Vector3 right = car.GetNode()->Right(), up = car.GetNode()->Up(),
                  forward = car.GetNode()->Forward();

    // Both timers count unbroken time: one step outside the pose starts them from 0 again.
    car.TimeOnRoof = up.y < -OnRoofCosAngle ? car.TimeOnRoof + Clock::kFixedStep : 0;
    car.TimeOnSide = std::abs(right.y) > OnSideCosAngle ? car.TimeOnSide + Clock::kFixedStep : 0;
    // A stuck car keeps 0.33 of its velocity per step, so after three steps about 4 percent is
    // left. The return skips pressure and torques.
    if (car.TimeOnRoof >= params.StuckOnRoofMinTime || car.TimeOnSide >= params.StuckOnSideMinTime)
        return car.Rigidbody->SetVelocity(car.Rigidbody->Velocity() * CarStuckVelocityReductionScaler);

    const float pressure = car.DownForce * Lerp(1, car.DownForceInAirScaler,
                                                Fraction(car.TimeInAir, 0, car.DownForceInMaxScaleTime));
    // It acts along the car's own up axis, so a tilted car is pressed towards its floor side, not
    // straight down.
    car.Rigidbody->AddForce(up * -std::min(car.SpeedMS * car.SpeedMS * pressure, kMostInAir));

    // A nose that points below the course is lifted.
    if (params.StabilizeNoseDive && car.SplineTracker) {
        const Vector3 tangent = car.SplineTracker->CurrentSplineTangent();
        const Vector3 across = Normalised(Cross(tangent, kUp));
        // Without its sideways part the forward axis shows pitch alone, so a car that is merely
        // turned from the course doesn't pass for a diving one.
        const Vector3 nose = Normalised(forward - across * Dot(forward, across));
        // Rounding can carry the dot product just past 1, where acos gives no number.
        const float angle = Degrees(std::acos(std::clamp(Dot(tangent, nose), -1.0f, 1.0f)));
        if (tangent.y > nose.y && angle > params.NoseDiveResistAngle && angle < params.NoseDiveResistAngleMax)
            car.Rigidbody->AddTorque(
                right * -std::min((angle - params.NoseDiveResistAngle) * params.NoseDiveResistForceScale,
                                  params.NoseDiveResistForceMax));
    }
    if (params.StabilizeSidewaysRoll) {
        const float roll = Degrees(std::asin(std::clamp(right.y, -1.0f, 1.0f)));
        // Only the excess counts: with a limit of 20 degrees a roll of 25 gives 5, so the torque
        // starts from 0 without a jerk.
        const float over = std::abs(roll) - params.SidewaysRollResistAngle;
        if (over > 0 && std::abs(roll) < params.SidewaysRollResistAngleMax)
            car.Rigidbody->AddTorque(forward *
                                     -std::copysign(std::min(over * params.SidewaysRollResistForceScale,
                                                             params.SidewaysRollResistForceMax),
                                                    roll));
    }
}

// A low car is pushed below its centre of mass, by others and at a wall. It would go on until it lies on its side.
static void StopRollingOver(CarController& car) {
    constexpr float kMostTilt = 0.4f;  // by how much one side is higher, for each metre between them
    const Vector3 forward = car.GetNode()->Forward(), spin = car.Rigidbody->AngularVelocity();
    // Equal signs mean that the spin lifts the side that is already higher.
    const float tilt = car.GetNode()->Right().y, roll = Dot(spin, forward);
    // Only the spin about the forward axis is taken away; turning and pitching go on.
    if (car.TimeInAir == 0 && car.NumWheelsOnGround <= 2 && std::abs(tilt) > kMostTilt && tilt * roll > 0)
        car.Rigidbody->SetAngularVelocity(spin - forward * roll);
}

void UpdateAirTime(CarController& car) {
    constexpr float MaxTimeInAir = 5;       // seconds
    constexpr float kMostOnGround = 23000;  // newtons
    if (car.NumWheelsOnGround > 0 || car.IsAnimated) {
        car.TimeOnRoof = car.TimeOnSide = car.TimeInAir = 0;
    } else if ((car.TimeInAir += Clock::kFixedStep) > MaxTimeInAir) {
        Debug::LogError(&car, "{0} has been in the air for longer than {1}s, resetting.",
                        car.GetNode()->Name(), MaxTimeInAir);
        car.FloorMaterialResetCount = CarWheel::Count;
        return;
    }
    // A short hop still gets the ground's pressure with its higher limit.
    if (car.TimeInAir > car.GlobalParams->AutoLevelMinAirTime) return StabiliseInAir(car);
    StopRollingOver(car);
    car.Rigidbody->AddForce(car.GetNode()->Up() *
                            -std::min(car.SpeedMS * car.SpeedMS * car.DownForce, kMostOnGround));
}

}  // namespace torvex::game
