// A drift is a state that the track begins and ends. In it the rear tyres let go, and a torque holds the angle.
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"
#include "game/cars/current_race.h"

namespace torvex::game {

using eDriftingState = CarZones::eDriftingState;

// The friction easing in car_drive.cpp needs the state before and the time since the change, so
// the three move together. Setting the same state again restarts the time.
void CarZones::SetDriftingState(eDriftingState state) {
    PreviousDriftingState = std::exchange(DriftingState, state);
    DriftingStateTime = 0;
}

// Marks the first zone that the car is in as triggered. The drift itself begins in a later step,
// in UpdateDrifting.
static void FindDriftZone(CarController& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (!car.SplineTracker || !race || !race->TrackDriftZones) return;
    const bool mayRepeat = race->IsSmashRace();
    const float tf = car.SplineTracker->TotalFragment();
    const auto& zones = race->TrackDriftZones->Zones();
    for (int i = 0; i < static_cast<int>(zones.size()); ++i) {
        const auto& zone = zones[static_cast<size_t>(i)];
        float start = zone.m_startTF;
        // A slow computer driver starts later, near the indent, and a fast one at the zone's
        // start. With start 0.20, indent 0.24 and a speed halfway between the two entry speeds, he
        // starts at 0.22.
        if (car.PlayerType == ePlayerType::AI && zone.m_indentTF > start && zone.m_maxEntrySpeed > 0)
            start =
                Lerp(zone.m_indentTF, start, car.SpeedFraction(zone.m_minEntrySpeed, zone.m_maxEntrySpeed));
        // The zone that was left last is passed over, or a car still inside a late start could
        // drift in it twice. Smash races allow that. Triggering any zone clears the memory.
        const bool isNew = i != car.LastDriftTriggeredZoneIndex || mayRepeat;
        if (!isNew || start > tf || tf > zone.m_endTF || zone.m_endTF <= start) continue;
        car.DriftTriggered = true;
        car.DriftTriggeredZoneIndex = i;
        car.DriftTriggeredTime = Clock::Time();
        car.LastDriftTriggeredZoneIndex = -1;
        return;
    }
}

static void PushDrift(CarController& car) {
    const Node& node = *car.GetNode();
    // This push grows with the slide and acts in every drifting state, even when drift zones are
    // not in use.
    car.Rigidbody->AddForce(node.Forward() * (car.SideSlipAbs * car.DriftAssistSpeed));
    if (car.DriftingState != eDriftingState::Drifting) return;

    const float side = car.SideSlip >= 0 ? 1.0f : -1.0f;
    float torque = 0;
    // Steered out means that slip and steering have opposite signs. Steering of exactly 0 does not
    // count, so it falls to the counter torque below.
    const bool isSteeredOut = car.SideSlip * car.TargetSteerAngle < 0;
    if (isSteeredOut && car.SideSlipAbs > car.DriftAssistSideSlipStart &&
        car.SideSlipAbs < car.DriftAssistSideSlipEnd) {
        const float speed =
            car.DriftAssistCurve.At(car.SpeedFraction(car.DriftAssistMinSpeed, car.DriftAssistMaxSpeed));
        // The sine lets the torque rise from nothing and fade again without a jump. With limits of
        // 0.2 and 0.6 it peaks at a slip of 0.4.
        torque = -side * Lerp(car.DriftAssistMinScale, car.DriftAssistMaxScale, Clamp01(speed)) *
                 std::sin(kPi * Fraction(car.SideSlipAbs, car.DriftAssistSideSlipStart,
                                         car.DriftAssistSideSlipEnd));
    }
    if (!isSteeredOut && car.SideSlipAbs >= car.DriftCounterSideSlipStart) {
        const float speed =
            car.DriftCounterCurve.At(car.SpeedFraction(car.DriftCounterMinSpeed, car.DriftCounterMaxSpeed));
        // Turns the opposite way to the assist and grows with the excess: from a start of 0.5, a
        // slip of 0.7 counts as 0.2.
        torque += side * (car.SideSlipAbs - car.DriftCounterSideSlipStart) *
                  Lerp(car.DriftCounterMinScale, car.DriftCounterMaxScale, Clamp01(speed));
    }
    if (torque != 0) car.Rigidbody->AddTorque(node.Up() * torque);
}

void UpdateDrifting(CarController& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (car.UseDriftZonesForTracking) {
        const eDriftingState before = car.DriftingState;
        if (car.DriftingState == eDriftingState::None) {
            car.SetDriftingState(eDriftingState::Straight);
        } else if (car.DriftingState == eDriftingState::Drifting) {
            // Race, tracker and index are used unchecked, so Drifting must be entered with a
            // triggered zone, as FindDriftZone leaves it.
            const auto& zone =
                race->TrackDriftZones->Zones()[static_cast<size_t>(car.DriftTriggeredZoneIndex)];
            const float tf = car.SplineTracker->TotalFragment();
            if (tf < zone.m_startTF || tf > zone.m_endTF) {
                // The index is kept as the last one for FindDriftZone. The trigger has to go too,
                // or the next step would begin the drift again.
                car.LastDriftTriggeredZoneIndex = std::exchange(car.DriftTriggeredZoneIndex, -1);
                car.DriftTriggered = false;
                car.DriftTriggeredTime = Clock::Time();
                car.SetDriftingState(eDriftingState::Straight);
            }
        } else if (car.DriftTriggered) {
            // The player begins the drift himself.
            const Ref<CarInputsLocal> player = car.Inputs.As<CarInputsLocal>();
            // Until he steers, the trigger stands and no other zone is looked for.
            if (car.PlayerType != ePlayerType::Local || (player && player->IsSteering()))
                car.SetDriftingState(eDriftingState::Drifting);
        } else {
            FindDriftZone(car);
        }
        // A new state keeps its time of 0 for this step, so the easing starts from its beginning.
        if (car.DriftingState == before) car.DriftingStateTime += Clock::kFixedStep;
    }
    PushDrift(car);
}

void CarZones::ResetDrifting() {
    DriftTriggered = false;
    DriftTriggeredTime = 0;
    DriftTriggeredZoneIndex = LastDriftTriggeredZoneIndex = -1;
    // Set directly, because SetDriftingState would remember the old state, and a car just reset
    // would then ease out of a drift.
    DriftingState = PreviousDriftingState = eDriftingState::None;
    DriftingStateTime = 0;
}

}  // namespace torvex::game
