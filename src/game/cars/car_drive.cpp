// Engine, tyres and body: how torque becomes speed, and what slows it.
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

using eDriftingState = CarZones::eDriftingState;
using eRaceState = CarController::eRaceState;

// Works out afresh what depends on the upgrades. EnableSpeedLimit and the two curve adjustment
// flags must be set before, since the ratio at the end reads them.
void CarController::UpdateCarUpgradeSettings(const CarUpgrades& upgrades) {
    m_upgrades = upgrades;
    const game::CarData* car = CarData.Get();
    const CarAttributes* attributes = Attributes.Get();
    const CarUpgrades& u = upgrades;
    // Drag follows the mean of the six parts: two at 1 and four at 0 make about 0.33.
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
    // Without car data the top speed is 0, which gives a ratio of 1 and leaves the torque curve as
    // it is.
    RPMCurveAdjustedRatio = GetRPMCurveAdjustedRatio(
        car ? car->IntendedTopSpeedMPH : 0, AdjustTorqueCurveUpwards, AdjustTorqueCurveDownwards, false);
}

// ---------------------------------------------------------------- torque

void CarController::UpdateWheelForces(float steering, float throttle, float brake) {
    switch (RaceState) {
        case eRaceState::Intro:
        case eRaceState::RestartingPosition:
            // Cleared in each call, so that no push can build up speed while the car is being held
            // in place.
            Rigidbody->SetVelocity({0, 0, 0});
            Rigidbody->SetAngularVelocity({0, 0, 0});
            SetWheelTorques(*this, 0, BrakeTorque);
            break;
        case eRaceState::Racing: {
            Throttle = CalculateThrottleInZone(*this, throttle);
            const float rpm = GetWheelRPM(), topSpeed = CarData->IntendedTopSpeedMPH;
            // The ratio scales the rpm before the curve is read: with 1.25, wheels at 800 rpm get
            // the torque that the curve has at 1000.
            const float share = Clamp01(TorqueCurve.At(rpm * RPMCurveAdjustedRatio));
            const float limit = GetSpeedLimitInZone(*this);
            // A zone slower than the car, or any zone limit when the car has no top speed, reads
            // the curve again as if it ran out at that limit. A share of 0 has to be left out,
            // because it is the divisor below.
            if (share > 0 && (limit < topSpeed || topSpeed == 0)) {
                const float ratio = GetRPMCurveAdjustedRatio(limit, false, true, false);
                // Dividing by share cancels the share in the motor torque. If share is 0.8 and the
                // limited curve gives 0.2, the throttle is at most 0.25, and the wheels get 0.2 of
                // MotorTorque.
                Throttle = std::min(Clamp01(TorqueCurve.At(rpm * std::max(ratio, 1.0f))) / share, Throttle);
            }
            const bool isCapped = HardCapTopSpeed && SpeedMPH > topSpeed;
            // The start boost is added after the throttle, so it pushes even with none. Above a
            // hard cap both are dropped, while the brakes still work.
            SetWheelTorques(*this, isCapped ? 0 : MotorTorque * share * Throttle + RaceStartTorqueBoost,
                            BrakeTorque * brake);
            break;
        }
        case eRaceState::Finishing:
        case eRaceState::Finished: RollOut(*this); break;
    }
    // Steering and the spline segment are kept up in every race state, even while the car is held.
    Steer(*this, steering);
    UpdateCurrentSplineSegment();
}

// Each wheel gets the full value, so torques are per wheel and not shared out among them.
void SetWheelTorques(CarController& car, float motorTorque, float brakeTorque) {
    for (const Ref<WheelCollider>& wheel : car.Physics->WheelColliders) {
        wheel->motorTorque = motorTorque;
        wheel->brakeTorque = brakeTorque;
    }
}

float CarController::GetWheelRPM() const {
    float sum = 0;
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) sum += wheel->Rpm();
    // Wheels that turn backwards on the whole count as standing still, so the torque curve is read
    // from 0 when the car rolls back.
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
    // The mean of the wheels that touch the ground. With all of them in the air it is 0, not a
    // division by zero.
    return grounded ? sum / static_cast<float>(grounded) : 0;
}

// Drag takes its share in every step, so the wheels must turn for a little more.
static float GetNeededRPMWithDrag(float topSpeed, float drag) {
    // With a drag of 0.5 and a step of 0.02 seconds, 0.99 is left, so 100 becomes about 101. Drag
    // that would leave nothing is ignored.
    const float left = 1 - drag * Clock::kFixedStep;
    return left > 0 ? topSpeed / left : topSpeed;
}

float CarController::GetSpeedRPM(float mph) const {
    // A result of 0 tells GetRPMCurveAdjustedRatio to leave the curve alone.
    if (TorqueCurve.keys.size() < 2) return 0;
    float radius = UniformWheelRadius;
    if (!ForceWheelCollidersToUniformSize) {
        radius = 0;
        for (const Ref<WheelCollider>& wheel : Physics->WheelColliders)
            radius += wheel->radius / CarWheel::Count;
        if (radius == 0) return 0;
    }
    // Miles per turn of the wheel. A radius of 0.34 metres gives about 0.00133, so 120 mph, which
    // is 2 miles a minute, needs about 1507 rpm before drag and slip are added.
    const float turn = 2 * kPi * radius * MathUtils::Meter2Mile;
    // The drag is that of a car with full upgrades, not the car's own, so better parts do not
    // change the rpm found here.
    const float rpm = GetNeededRPMWithDrag(mph, CarAttributes::CalculateDrag(CarData.Get(), 1)) / 60 / turn;
    // Slipping wheels turn faster than the car moves: a slip of 0.1 divides by 0.9. A slip of 1
    // would divide by zero and is left out.
    return MaxUpgradeWheelSlip == 1 ? rpm : rpm / (1 - MaxUpgradeWheelSlip);
}

float CarController::GetRPMCurveAdjustedRatio(float mph, bool adjustTorqueCurveUpwards,
                                              bool adjustTorqueCurveDownwards, bool forceCalculation) const {
    // The comparison is written this way round so that a speed that is not a number gives 1 as
    // well.
    if (!(mph > 0) || !(EnableSpeedLimit || forceCalculation) || TorqueCurve.IsEmpty()) return 1;
    const float end = TorqueCurve.keys.back().time, rpm = GetSpeedRPM(mph);
    if (end == 0 || rpm == 0) return 1;
    // Puts the end of the curve at the rpm that this speed needs. If the curve ends at 1500 and
    // the car needs 1200, the ratio is 1.25, and wheels at 1200 read the last key.
    float ratio = end / rpm;
    // Without leave to adjust upwards, the curve is not stretched to a higher rpm; without leave
    // downwards, it is not cut shorter. With neither, the ratio is 1.
    if (!adjustTorqueCurveUpwards) ratio = std::max(ratio, 1.0f);
    if (!adjustTorqueCurveDownwards) ratio = std::min(ratio, 1.0f);
    return ratio;
}

// ---------------------------------------------------------------- tyres and body, in each fixed step

void UpdateSideSlip(CarController& car) {
    const auto& wheels = car.Physics->WheelColliders;
    car.NumWheelsOnGround = 0;
    for (const Ref<WheelCollider>& wheel : wheels) car.NumWheelsOnGround += wheel->Ground() != nullptr;
    float sum = 0;
    int grounded = 0;
    // Just the rear pair makes up the side slip, as the front wheels are turned by the steering.
    // With both in the air it is 0, so a flying car does not count as sliding.
    for (const size_t i : {CarWheel::RearLeft, CarWheel::RearRight})
        if (const GroundHit* ground = wheels[i]->Ground()) {
            sum += ground->sidewaysSlip;
            ++grounded;
        }
    car.SideSlip = grounded ? sum / static_cast<float>(grounded) : 0;
    car.SideSlipAbs = std::abs(car.SideSlip);
}

void UpdateWheelHitInfo(CarController& car) {
    for (size_t i = 0; i < CarWheel::Count; ++i) {
        CarContact::WheelHitInfo& info = car.m_wheelHitInfos[i];
        eFloorMaterial& current = car.FloorMaterialTypesCurrent[i];
        // Counts steps, not seconds. It goes up before the floor is compared, so the first step on
        // a new floor ends at 0.
        ++car.FloorMaterialTimers[i];
        const GroundHit* ground = info.m_wheelCollider->Ground();
        info.m_grounded = ground != nullptr;
        if (!ground) {
            // The wheel's own m_floorMaterial is left at the last floor it touched.
            // UpdateRigidbody reads it for wheels in the air too, so it must not be cleared here.
            car.FloorMaterialsCurrent[i] = nullptr;
            current = eFloorMaterial::None;
            continue;
        }
        car.FloorMaterialsCurrent[i] = info.m_floorMaterial =
            &car.GlobalParams->GetFloorMaterial(ground->collider);
        if (info.m_floorMaterial->Type != current) car.FloorMaterialTimers[i] = 0;
        current = info.m_floorMaterial->Type;
        // Every wheel on such a floor adds one in each step, and nothing here takes it back. One
        // wheel that stays there fills the count by itself.
        if (current == eFloorMaterial::Reset)
            car.FloorMaterialResetCount = std::min(car.FloorMaterialResetCount + 1, CarWheel::Count);
    }
}

void UpdateRigidbody(CarController& car) {
    float drag = 0;
    for (const CarContact::WheelHitInfo& info : car.m_wheelHitInfos)
        drag += info.m_floorMaterial->DragMultiplier / CarWheel::Count;
    // The mean over all wheels: of four, three on a multiplier of 1 and one on 3 make 1.5.
    car.Rigidbody->SetDrag(car.Drag * drag);

    Vector3 spin = car.Rigidbody->AngularVelocity();
    // Limits the turning about the upright axis and keeps its direction. An AngVelMax of 0 means
    // no limit.
    if (car.AngVelMax > 0 && std::abs(spin.y) > car.AngVelMax) {
        spin.y = std::copysign(car.AngVelMax, spin.y);
        car.Rigidbody->SetAngularVelocity(spin);
    }
    // The share of the speed kept in this step. An automatic brake of 0.98 and an AiBrakePercent
    // of 0.01 leave 0.97, and ten such steps leave about 0.74.
    const float autoBrake = GetAutoBrakeVelocityScale(car), scale = autoBrake - car.AiBrakePercent;
    // The front left wheel can speak for the rest, because SetWheelTorques brakes them all alike.
    UpdateBrakeLights(car,
                      car.Physics->WheelColliders[CarWheel::FrontLeft]->brakeTorque != 0 || autoBrake != 1);
    if (scale != 1) car.Rigidbody->SetVelocity(car.Rigidbody->Velocity() * scale);
}

static std::optional<float> EaseInFromDriftProgress(const CarController& car) {
    const float easeIn =
        car.TrackedDriftingEaseInFromDriftTime *
        (car.PlayerType == ePlayerType::Local ? car.TrackedDriftingEaseInFromDriftTimePlayerMultiplier : 1);
    // No value means that no easing is under way. An easing time of 0 also ends here, before it
    // could be divided by.
    if (car.DriftingState != eDriftingState::Straight ||
        car.PreviousDriftingState != eDriftingState::Drifting || car.DriftingStateTime >= easeIn)
        return std::nullopt;
    return Clamp01(car.DriftingStateTime / easeIn);
}

// The tracked drift: outside drift zones the rear tyres hold many times better. Both changes take a moment.
static float TrackedFriction(const CarController& car, float& extremumSlip) {
    const float full = car.TrackedDriftingFrictionMultiplier;
    const float straightSlip = car.Attributes->DefaultExtremumSlip(),
                driftSlip = car.Attributes->DriftingExtremumSlip();
    extremumSlip = straightSlip;
    if (car.RaceState != eRaceState::Racing) return 1;
    if (car.DriftingState == eDriftingState::Drifting) {
        extremumSlip = driftSlip;
        if (car.DriftingStateTime >= car.TrackedDriftingEaseOutToDriftTime) return 1;
        // The curve runs between loose at 0 and full grip at 1, so it has to fall for the tyres to
        // let go. With a full multiplier of 4, a curve value of 0.25 gives 1.75.
        return Lerp(1, full,
                    car.TrackedDriftingEaseOutToDriftCurve.At(car.DriftingStateTime /
                                                              car.TrackedDriftingEaseOutToDriftTime));
    }
    const std::optional<float> t = EaseInFromDriftProgress(car);
    if (!t) return full;
    // The slip limit follows the plain time, while the grip below follows the curve.
    extremumSlip = Lerp(driftSlip, straightSlip, *t);
    return Lerp(1, full, car.TrackedDriftingEaseInFromDriftCurve.At(*t));
}

// A wheel in the air keeps the grip that it had.
void UpdateWheelFriction(CarController& car) {
    float extremumSlip = 0;
    const float multiplier = TrackedFriction(car, extremumSlip);
    // Straight, with the last drift fully eased out. In any other state the front wheels get their
    // lowest stiffness.
    const bool isFirm = car.DriftingState == eDriftingState::Straight && !EaseInFromDriftProgress(car);
    for (size_t i = 0; i < CarWheel::Count; ++i) {
        const CarContact::WheelHitInfo& info = car.m_wheelHitInfos[i];
        if (!info.m_grounded) continue;
        WheelCollider& wheel = *info.m_wheelCollider;
        // Relies on the front wheels coming before RearLeft in CarWheel.
        if (i < CarWheel::RearLeft) {
            if (!car.OverrideFrontWheelStiffness || car.RaceState != eRaceState::Racing) continue;
            const float speed =
                car.SpeedFraction(car.FrontWheelStiffnessMinSpeedMPH, car.FrontWheelStiffnessMaxSpeedMPH);
            wheel.sidewaysFriction.stiffness =
                isFirm ? Lerp(car.FrontWheelStiffnessMin, car.FrontWheelStiffnessMax,
                              Clamp01(car.FrontWheelStiffnessCurve.At(speed)))
                       : car.FrontWheelStiffnessMin;
            continue;
        }
        const FloorMaterial& floor = *info.m_floorMaterial;
        wheel.forwardFriction.stiffness =
            floor.ForwardFriction *
            CarAttributes::CalculateTerrainModifierForwardFriction(
                car.Attributes.Get(), car.CarData.Get(), car.m_upgrades.TiresUpgradePercent, floor.Type);
        // A multiplier of 0 or less leaves the floor's own friction, so the rear tyres do not lose
        // all hold.
        wheel.sidewaysFriction.stiffness = floor.SidewaysFriction * (multiplier > 0 ? multiplier : 1);
        wheel.sidewaysFriction.extremumSlip = extremumSlip;
    }
}

void UpdateSpeed(CarController& car) {
    // Caps the reading and not the body itself: 135 metres a second is about 302 mph. Falling
    // counts as speed, too.
    car.SpeedMS = std::min(Length(car.Rigidbody->Velocity()), CarController::MaxSpeedMS);
    car.SpeedMPH = car.SpeedMS * MathUtils::MS2MPH;
}

}  // namespace torvex::game
