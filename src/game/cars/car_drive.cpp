// Engine, tyres and body: how torque becomes speed, and what slows it.
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

void CarController::UpdateCarUpgradeSettings(const CarUpgrades& upgrades) {
    m_upgrades = upgrades;
    const game::CarData* car = CarData.Get();
    const CarAttributes* attributes = Attributes.Get();
    const CarUpgrades& u = upgrades;
    Drag = CarAttributes::CalculateDrag(
        car, Clamp01((u.IntakeUpgradePercent + u.EngineUpgradePercent + u.ExhaustUpgradePercent +
                      u.BoostUpgradePercent + u.GearboxUpgradePercent + u.TiresUpgradePercent) /
                     6));
    DampingRate =
        CarAttributes::CalculateDampingRate(attributes, u.TiresUpgradePercent, u.GearboxUpgradePercent);
    MotorTorque = CarAttributes::CalculateMotorTorque(attributes, car, u.IntakeUpgradePercent,
                                                      u.EngineUpgradePercent, u.ExhaustUpgradePercent,
                                                      u.GearboxUpgradePercent, u.TorqueAugmentsBonus);
    DriftAssistSpeed = CarAttributes::CalculateDriftAssistSpeed(attributes, car, u.TiresUpgradePercent);
    BoostForce = CarAttributes::CalculateBoostForce(car, u.BoostUpgradePercent);
    BoostDrainDuration = BoostDrainDurationUnmodified = CarAttributes::CalculateBoostDuration(
        attributes, car, u.BoostUpgradePercent, u.BoostDurationAugmentsBonus);
    RPMCurveAdjustedRatio = GetRPMCurveAdjustedRatio(
        car ? car->IntendedTopSpeedMPH : 0, AdjustTorqueCurveUpwards, AdjustTorqueCurveDownwards, false);
}

// ---------------------------------------------------------------- torque

void CarController::UpdateWheelForces(float steering, float throttle, float brake) {
    switch (RaceState) {
        case eRaceState::Intro:
        case eRaceState::RestartingPosition:
            Rigidbody->SetVelocity({0, 0, 0});
            Rigidbody->SetAngularVelocity({0, 0, 0});
            SetWheelTorques(0, BrakeTorque);
            break;
        case eRaceState::Racing: {
            Throttle = CalculateThrottleInZone(throttle);
            const float rpm = GetWheelRPM(), topSpeed = CarData->IntendedTopSpeedMPH;
            const float share = Clamp01(TorqueCurve.At(rpm * RPMCurveAdjustedRatio));
            const float limit = GetSpeedLimitInZone();
            if (share > 0 && (limit < topSpeed || topSpeed == 0)) {
                const float ratio = GetRPMCurveAdjustedRatio(limit, false, true, false);
                Throttle = std::min(Clamp01(TorqueCurve.At(rpm * std::max(ratio, 1.0f))) / share, Throttle);
            }
            const bool isCapped = HardCapTopSpeed && SpeedMPH > topSpeed;
            SetWheelTorques(isCapped ? 0 : MotorTorque * share * Throttle + RaceStartTorqueBoost,
                            BrakeTorque * brake);
            break;
        }
        case eRaceState::Finishing:
        case eRaceState::Finished: RollOut(); break;
    }
    Steer(steering);
    UpdateCurrentSplineSegment();
}

void CarController::SetWheelTorques(float motorTorque, float brakeTorque) {
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) {
        wheel->motorTorque = motorTorque;
        wheel->brakeTorque = brakeTorque;
    }
}

float CarController::GetWheelRPM() const {
    float sum = 0;
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) sum += wheel->Rpm();
    return std::max(0.0f, sum / CarWheel::Count);
}

float CarController::GetWheelSlip() const {
    float sum = 0;
    int grounded = 0;
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders)
        if (const GroundHit* ground = wheel->Ground()) {
            sum += ground->forwardSlip;
            ++grounded;
        }
    return grounded ? sum / static_cast<float>(grounded) : 0;
}

// Drag takes its share in every step, so the wheels must turn for a little more.
static float GetNeededRPMWithDrag(float topSpeed, float drag) {
    const float left = 1 - drag * Clock::kFixedStep;
    return left > 0 ? topSpeed / left : topSpeed;
}

float CarController::GetSpeedRPM(float mph) const {
    if (TorqueCurve.keys.size() < 2) return 0;
    float radius = UniformWheelRadius;
    if (!ForceWheelCollidersToUniformSize) {
        radius = 0;
        for (const Ref<WheelCollider>& wheel : Physics->WheelColliders)
            radius += wheel->radius / CarWheel::Count;
        if (radius == 0) return 0;
    }
    const float turn = 2 * kPi * radius * MathUtils::Meter2Mile;
    const float rpm = GetNeededRPMWithDrag(mph, CarAttributes::CalculateDrag(CarData.Get(), 1)) / 60 / turn;
    return MaxUpgradeWheelSlip == 1 ? rpm : rpm / (1 - MaxUpgradeWheelSlip);
}

float CarController::GetRPMCurveAdjustedRatio(float mph, bool adjustTorqueCurveUpwards,
                                              bool adjustTorqueCurveDownwards, bool forceCalculation) const {
    if (!(mph > 0) || !(EnableSpeedLimit || forceCalculation) || TorqueCurve.IsEmpty()) return 1;
    const float end = TorqueCurve.keys.back().time, rpm = GetSpeedRPM(mph);
    if (end == 0 || rpm == 0) return 1;
    float ratio = end / rpm;
    if (!adjustTorqueCurveUpwards) ratio = std::max(ratio, 1.0f);
    if (!adjustTorqueCurveDownwards) ratio = std::min(ratio, 1.0f);
    return ratio;
}

// ---------------------------------------------------------------- tyres and body, in each fixed step

void CarController::UpdateSideSlip() {
    const auto& wheels = Physics->WheelColliders;
    NumWheelsOnGround = 0;
    for (const Ref<WheelCollider>& wheel : wheels) NumWheelsOnGround += wheel->Ground() != nullptr;
    float sum = 0;
    int grounded = 0;
    for (const size_t i : {CarWheel::RearLeft, CarWheel::RearRight})
        if (const GroundHit* ground = wheels[i]->Ground()) {
            sum += ground->sidewaysSlip;
            ++grounded;
        }
    SideSlip = grounded ? sum / static_cast<float>(grounded) : 0;
    SideSlipAbs = std::abs(SideSlip);
}

void CarController::UpdateWheelHitInfo() {
    for (size_t i = 0; i < CarWheel::Count; ++i) {
        WheelHitInfo& info = m_wheelHitInfos[i];
        eFloorMaterial& current = FloorMaterialTypesCurrent[i];
        ++FloorMaterialTimers[i];
        const GroundHit* ground = info.m_wheelCollider->Ground();
        info.m_grounded = ground != nullptr;
        if (!ground) {
            FloorMaterialsCurrent[i] = nullptr;
            current = eFloorMaterial::None;
            continue;
        }
        FloorMaterialsCurrent[i] = info.m_floorMaterial = &GlobalParams->GetFloorMaterial(ground->collider);
        if (info.m_floorMaterial->Type != current) FloorMaterialTimers[i] = 0;
        current = info.m_floorMaterial->Type;
        if (current == eFloorMaterial::Reset)
            FloorMaterialResetCount = std::min(FloorMaterialResetCount + 1, CarWheel::Count);
    }
}

void CarController::UpdateRigidbody() {
    float drag = 0;
    for (const WheelHitInfo& info : m_wheelHitInfos)
        drag += info.m_floorMaterial->DragMultiplier / CarWheel::Count;
    Rigidbody->SetDrag(Drag * drag);

    Vector3 spin = Rigidbody->AngularVelocity();
    if (AngVelMax > 0 && std::abs(spin.y) > AngVelMax) {
        spin.y = std::copysign(AngVelMax, spin.y);
        Rigidbody->SetAngularVelocity(spin);
    }
    const float autoBrake = GetAutoBrakeVelocityScale(), scale = autoBrake - AiBrakePercent;
    UpdateBrakeLights(Physics->WheelColliders[CarWheel::FrontLeft]->brakeTorque != 0 || autoBrake != 1);
    if (scale != 1) Rigidbody->SetVelocity(Rigidbody->Velocity() * scale);
}

// The tracked drift: outside drift zones the rear tyres hold many times better. Both changes take a moment.
float CarController::TrackedFriction(float& extremumSlip) const {
    const float full = TrackedDriftingFrictionMultiplier;
    const float straightSlip = Attributes->DefaultExtremumSlip(),
                driftSlip = Attributes->DriftingExtremumSlip();
    extremumSlip = straightSlip;
    if (RaceState != eRaceState::Racing) return 1;
    if (DriftingState == eDriftingState::Drifting) {
        extremumSlip = driftSlip;
        if (DriftingStateTime >= TrackedDriftingEaseOutToDriftTime) return 1;
        return Lerp(
            1, full,
            TrackedDriftingEaseOutToDriftCurve.At(DriftingStateTime / TrackedDriftingEaseOutToDriftTime));
    }
    const std::optional<float> t = EaseInFromDriftProgress();
    if (!t) return full;
    extremumSlip = Lerp(driftSlip, straightSlip, *t);
    return Lerp(1, full, TrackedDriftingEaseInFromDriftCurve.At(*t));
}

std::optional<float> CarController::EaseInFromDriftProgress() const {
    const float easeIn =
        TrackedDriftingEaseInFromDriftTime *
        (PlayerType == ePlayerType::Local ? TrackedDriftingEaseInFromDriftTimePlayerMultiplier : 1);
    if (DriftingState != eDriftingState::Straight || PreviousDriftingState != eDriftingState::Drifting ||
        DriftingStateTime >= easeIn)
        return std::nullopt;
    return Clamp01(DriftingStateTime / easeIn);
}

// A wheel in the air keeps the grip that it had.
void CarController::UpdateWheelFriction() {
    float extremumSlip = 0;
    const float multiplier = TrackedFriction(extremumSlip);
    const bool isFirm = DriftingState == eDriftingState::Straight && !EaseInFromDriftProgress();
    for (size_t i = 0; i < CarWheel::Count; ++i) {
        const WheelHitInfo& info = m_wheelHitInfos[i];
        if (!info.m_grounded) continue;
        WheelCollider& wheel = *info.m_wheelCollider;
        if (i < CarWheel::RearLeft) {
            if (!OverrideFrontWheelStiffness || RaceState != eRaceState::Racing) continue;
            const float speed = SpeedFraction(FrontWheelStiffnessMinSpeedMPH, FrontWheelStiffnessMaxSpeedMPH);
            wheel.sidewaysFriction.stiffness = isFirm ? Lerp(FrontWheelStiffnessMin, FrontWheelStiffnessMax,
                                                             Clamp01(FrontWheelStiffnessCurve.At(speed)))
                                                      : FrontWheelStiffnessMin;
            continue;
        }
        const FloorMaterial& floor = *info.m_floorMaterial;
        wheel.forwardFriction.stiffness =
            floor.ForwardFriction *
            CarAttributes::CalculateTerrainModifierForwardFriction(
                Attributes.Get(), CarData.Get(), m_upgrades.TiresUpgradePercent, floor.Type);
        wheel.sidewaysFriction.stiffness = floor.SidewaysFriction * (multiplier > 0 ? multiplier : 1);
        wheel.sidewaysFriction.extremumSlip = extremumSlip;
    }
}

void CarController::UpdateSpeed() {
    SpeedMS = std::min(Length(Rigidbody->Velocity()), MaxSpeedMS);
    SpeedMPH = SpeedMS * MathUtils::MS2MPH;
}

}  // namespace torvex::game
