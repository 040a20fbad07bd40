// What presses a car down, and what keeps it upright over a jump.
#include "game/cars/car_controller.h"

namespace torvex::game {

void CarController::UpdateAirTime() {
    constexpr float kMostOnGround = 23000;  // newtons
    if (NumWheelsOnGround > 0 || IsAnimated) {
        TimeOnRoof = TimeOnSide = TimeInAir = 0;
    } else if ((TimeInAir += Clock::kFixedStep) > MaxTimeInAir) {
        Debug::LogError(this, "{0} has been in the air for longer than {1}s, resetting.", GetNode()->Name(),
                        MaxTimeInAir);
        FloorMaterialResetCount = CarWheel::Count;
        return;
    }
    if (TimeInAir > GlobalParams->AutoLevelMinAirTime) return StabiliseInAir();
    Rigidbody->AddForce(GetNode()->Up() * -std::min(SpeedMS * SpeedMS * DownForce, kMostOnGround));
}

void CarController::StabiliseInAir() {
    constexpr float OnRoofCosAngle = 0.125f, OnSideCosAngle = 0.825f, CarStuckVelocityReductionScaler = 0.33f;
    constexpr float kMostInAir = 4000;  // newtons
    const GlobalCarParams& params = *GlobalParams;
    const Vector3 right = GetNode()->Right(), up = GetNode()->Up(), forward = GetNode()->Forward();

    TimeOnRoof = up.y < -OnRoofCosAngle ? TimeOnRoof + Clock::kFixedStep : 0;
    TimeOnSide = std::abs(right.y) > OnSideCosAngle ? TimeOnSide + Clock::kFixedStep : 0;
    if (TimeOnRoof >= params.StuckOnRoofMinTime || TimeOnSide >= params.StuckOnSideMinTime)
        return Rigidbody->SetVelocity(Rigidbody->Velocity() * CarStuckVelocityReductionScaler);

    const float pressure =
        DownForce * Lerp(1, DownForceInAirScaler, Fraction(TimeInAir, 0, DownForceInMaxScaleTime));
    Rigidbody->AddForce(up * -std::min(SpeedMS * SpeedMS * pressure, kMostInAir));

    // A nose that points below the course is lifted.
    if (params.StabilizeNoseDive && SplineTracker) {
        const Vector3 tangent = SplineTracker->CurrentSplineTangent();
        const Vector3 across = Normalised(Cross(tangent, kUp));
        const Vector3 nose = Normalised(forward - across * Dot(forward, across));
        const float angle = Degrees(std::acos(std::clamp(Dot(tangent, nose), -1.0f, 1.0f)));
        if (tangent.y > nose.y && angle > params.NoseDiveResistAngle && angle < params.NoseDiveResistAngleMax)
            Rigidbody->AddTorque(
                right * -std::min((angle - params.NoseDiveResistAngle) * params.NoseDiveResistForceScale,
                                  params.NoseDiveResistForceMax));
    }
    if (params.StabilizeSidewaysRoll) {
        const float roll = Degrees(std::asin(std::clamp(right.y, -1.0f, 1.0f)));
        const float over = std::abs(roll) - params.SidewaysRollResistAngle;
        if (over > 0 && std::abs(roll) < params.SidewaysRollResistAngleMax)
            Rigidbody->AddTorque(forward * -std::copysign(std::min(over * params.SidewaysRollResistForceScale,
                                                                   params.SidewaysRollResistForceMax),
                                                          roll));
    }
}

}  // namespace torvex::game
