/*
 * Decides for one reason whether a computer driver must brake, and how hard. Each fixed step
 * forgets the car seen before, looks for one in the way the mode prescribes, and leaves the
 * finding and that car's speed in two fields. From these the manoeuvre is started, held or ended.
 * Two modes look at places ahead; the other two rely on a flag raised from outside and on the
 * driver's own swerve.
 */
#include "game/cars/car_inputs_ai_braking.h"

#include "core/easing.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_ai.h"
#include "game/cars/current_race.h"

namespace torvex::game {

// The force is drawn from m_params, so m_params must stay declared before it in the class: members
// are initialised in that order, not in the order written here.
CarInputsAIBraking::CarInputsAIBraking(const AICarParams::CarAvoidanceBrakingParams& params,
                                       DetectionMode mode)
    : m_params(params), m_mode(mode), m_braking_manouver_force_pct(GetBrakingManouverForcePct()) {}

float CarInputsAIBraking::GetBrakingManouverForcePct() const {
    return Random::Game().Range(m_params.CarAvoidanceBrakingForceMin, m_params.CarAvoidanceBrakingForceMax);
}

void CarInputsAIBraking::Reset() {
    m_last_mavouver_test_time = 0;
    m_car_in_avoidance_zone = m_is_braking = m_player_car_in_collision_trigger = false;
    m_car_in_avoidance_zone_velocity_ms = m_current_brake_pct = 0;
}

void CarInputsAIBraking::PlayerLeftCollisionDetectionTrigger() {
    m_player_car_in_collision_trigger = m_is_braking = false;
}

// ---------------------------------------------------------------- what is ahead

int CarInputsAIBraking::GetNumAvoidanceBrakingTestPoints() const {
    const float count = m_params.CarAvoidanceBrakingDetectionDistance /
                        m_params.CarAvoidanceBrakingCarDistanceToDetectionPoint;
    // A detection distance of 10 and a radius of 3 give 3.33, cut to 3 places. A radius of 0 gives
    // infinity or NaN, which must not be cast to int, so one place is left.
    return std::isfinite(count) ? std::max(static_cast<int>(count), 1) : 1;
}

Vector3 CarInputsAIBraking::GetAvoidanceBrakingTestPoint(const CarController& own, int index) const {
    constexpr float kHeight = 0.5f, kSlowest = 0.001f;  // metres; m²/s²
    const Node& car = *own.GetNode();
    const float farthest = m_params.CarAvoidanceBrakingDetectionDistance;
    const float distance = farthest - farthest / static_cast<float>(GetNumAvoidanceBrakingTestPoints()) *
                                          static_cast<float>(index);
    const Vector3 velocity = own.Rigidbody->Velocity();
    Vector3 direction = kForward;
    // Below about 0.03 m/s the motion has no usable direction, and a zero vector can't be
    // normalised, so the nose decides. The velocity is turned into the car's space because ToWorld
    // turns it back.
    if (m_params.CarAvoidanceBrakingDirection == AICarParams::AvoidanceDirection::DirectionOfMotion &&
        Dot(velocity, velocity) > kSlowest)
        direction = glm::inverse(car.Rotation()) * Normalised(velocity);
    return car.ToWorld({direction.x * distance, kHeight, direction.z * distance});
}

// The zone is a row of spheres. Cutting the count down makes their spacing at least the radius but
// less than twice it, so neighbours overlap: 3.33 metres apart at a radius of 3.
bool CarInputsAIBraking::IsPositionWithinAvoidanceBrakingZone(const CarController& own,
                                                              const Vector3& position) const {
    const float radius = m_params.CarAvoidanceBrakingCarDistanceToDetectionPoint;
    for (int i = 0; i < GetNumAvoidanceBrakingTestPoints(); ++i) {
        const Vector3 gap = position - GetAvoidanceBrakingTestPoint(own, i);
        if (Dot(gap, gap) <= radius * radius) return true;
    }
    return false;
}

const CarController* CarInputsAIBraking::FindCarToAvoid(const CarController& own,
                                                        const CarController& player) const {
    switch (m_mode) {
        case DetectionMode::PlayerHeadOnCollison: return TestPlayerInAvoidanceZone(own, player);
        case DetectionMode::AIHeadOnCollison: return TestAIInAvoidanceZone(own);
        case DetectionMode::PlayerPredictiveCollision: return TestPlayerInCollisionDetectionTrigger(player);
        case DetectionMode::PlayerSideOnCollision:
            return TestPlayerSideOnCollisionSteeringActive(own, player);
    }
    return nullptr;
}

const CarController* CarInputsAIBraking::TestPlayerInAvoidanceZone(const CarController& own,
                                                                   const CarController& player) const {
    return IsPositionWithinAvoidanceBrakingZone(own, player.GetNode()->Position()) ? &player : nullptr;
}

// A recorded drive is in nobody's way.
const CarController* CarInputsAIBraking::TestAIInAvoidanceZone(const CarController& own) const {
    if (!CurrentRace::Exists()) return nullptr;
    // The first match in list order is taken, which need not be the nearest car; its speed is what
    // the braking is then measured against.
    for (const Ref<CarController>& other : CurrentRace::Get()->OpponentCars)
        if (other && other.Get() != &own && !other->IsReplayingRealGhost &&
            IsPositionWithinAvoidanceBrakingZone(own, other->GetNode()->Position()))
            return other.Get();
    return nullptr;
}

const CarController* CarInputsAIBraking::TestPlayerInCollisionDetectionTrigger(
    const CarController& player) const {
    return m_player_car_in_collision_trigger ? &player : nullptr;
}

const CarController* CarInputsAIBraking::TestPlayerSideOnCollisionSteeringActive(
    const CarController& own, const CarController& player) {
    const auto* driver = dynamic_cast<const CarInputsAI*>(own.Inputs.Get());
    return driver && driver->IsPerformingSideOnCollisionSteeringAvoidanceActive() ? &player : nullptr;
}

// ---------------------------------------------------------------- the manoeuvre

void CarInputsAIBraking::UpdateBraking(const CarController& own, const CarController& player) {
    using eRaceState = CarController::eRaceState;
    if (CurrentRace::IsGhostTest()) return;
    m_car_in_avoidance_zone = false;
    m_car_in_avoidance_zone_velocity_ms = 0;
    if (own.RaceState == eRaceState::Finishing || own.RaceState == eRaceState::Finished) return Reset();
    if (own.RaceState != eRaceState::Racing || own.NumWheelsOnGround < CarWheel::Count) return;

    if (const CarController* other = FindCarToAvoid(own, player)) {
        m_car_in_avoidance_zone = true;
        m_car_in_avoidance_zone_velocity_ms = other->SpeedMS;
    }
    UpdateBrakingManouver(own);
}

bool CarInputsAIBraking::ShouldStart(const CarController& own) const {
    // An overspeed limit of 0 turns this braking off; it is also the divisor in
    // UpdateBrakingManouver.
    if (!m_car_in_avoidance_zone || m_params.CarAvoidanceBrakingMaxOverspeedMS <= 0) return false;
    const float other = m_car_in_avoidance_zone_velocity_ms;
    const float nearly = m_params.CarAvoidanceBrakingPredictiveCollisionTriggerMinSpeedModifier;
    switch (m_mode) {
        // A modifier of 0.9 starts the braking above 36 m/s behind a player at 40, before he is
        // matched. The minimum keeps a modifier above 1 from delaying the start.
        case DetectionMode::PlayerPredictiveCollision: return own.SpeedMS > std::min(other * nearly, other);
        case DetectionMode::PlayerSideOnCollision: return true;
        default: return own.SpeedMS > other;
    }
}

void CarInputsAIBraking::UpdateBrakingManouver(const CarController& own) {
    const bool isDrifting = own.DriftingState == CarController::eDriftingState::Drifting;
    constexpr double kRounding =
        Clock::kFixedStep / 2;  // or the same race could end differently an hour later
    // The frequency is really the number of seconds between two decisions. A refused start also
    // sets the time and waits out the interval, while ending is checked in each step below.
    const bool isDue =
        m_last_mavouver_test_time == 0 || Clock::Time() - m_last_mavouver_test_time >=
                                              m_params.CarAvoidanceBrakingDetectionFrequency - kRounding;
    if (m_params.CarAvoidanceBrakingEnabled && !isDrifting && !m_is_braking && isDue) {
        m_is_braking = ShouldStart(own);
        m_last_mavouver_test_time = Clock::Time();
    }
    if (!m_is_braking) return;

    const float overspeed = own.SpeedMS - m_car_in_avoidance_zone_velocity_ms;
    // Head-on braking ends once the speeds are equal; the other two go on while their reason
    // lasts, even at a lower speed.
    if (!m_car_in_avoidance_zone || isDrifting || (IsHeadOn() && overspeed <= 0)) {
        m_is_braking = false;
        m_current_brake_pct = 0;
        return;
    }
    const float most = m_params.CarAvoidanceBrakingMaxOverspeedMS;
    const float least = m_mode == DetectionMode::PlayerPredictiveCollision
                            ? m_params.CarAvoidanceBrakingPredictiveCollisionTriggerMinSpeedValue
                            : 0;
    // An overspeed of 5 with a limit of 10 gives a share of 0.5, which the easing leaves at 0.5; a
    // drawn force of 0.8 then brakes with 0.4. When slower than the other car, a side-on braking
    // gets a share of 0.
    const float share = (overspeed < least ? least : std::min(overspeed, most)) / most;
    m_current_brake_pct = Ease(Easing::SineInOut, share) * m_braking_manouver_force_pct;
}

}  // namespace torvex::game
