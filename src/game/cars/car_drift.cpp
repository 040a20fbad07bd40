// A drift is a state that the track begins and ends. In it the rear tyres let go, and a torque holds the angle.
#include "game/cars/car_controller.h"
#include "game/cars/car_inputs_local.h"
#include "game/cars/current_race.h"

namespace torvex::game {

void CarController::SetDriftingState(eDriftingState state) {
    PreviousDriftingState = std::exchange(DriftingState, state);
    DriftingStateTime = 0;
}

void CarController::UpdateDrifting() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (UseDriftZonesForTracking) {
        const eDriftingState before = DriftingState;
        if (DriftingState == eDriftingState::None) {
            SetDriftingState(eDriftingState::Straight);
        } else if (DriftingState == eDriftingState::Drifting) {
            const auto& zone = race->TrackDriftZones->Zones()[static_cast<size_t>(DriftTriggeredZoneIndex)];
            const float tf = SplineTracker->TotalFragment();
            if (tf < zone.m_startTF || tf > zone.m_endTF) {
                LastDriftTriggeredZoneIndex = std::exchange(DriftTriggeredZoneIndex, -1);
                DriftTriggered = false;
                DriftTriggeredTime = Clock::Time();
                SetDriftingState(eDriftingState::Straight);
            }
        } else if (DriftTriggered) {
            // The player begins the drift himself.
            const Ref<CarInputsLocal> player = Inputs.As<CarInputsLocal>();
            if (PlayerType != ePlayerType::Local || (player && player->IsSteering()))
                SetDriftingState(eDriftingState::Drifting);
        } else {
            FindDriftZone();
        }
        if (DriftingState == before) DriftingStateTime += Clock::kFixedStep;
    }
    PushDrift();
}

void CarController::FindDriftZone() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (!SplineTracker || !race || !race->TrackDriftZones) return;
    const bool mayRepeat = race->IsSmashRace();
    const float tf = SplineTracker->TotalFragment();
    const auto& zones = race->TrackDriftZones->Zones();
    for (int i = 0; i < static_cast<int>(zones.size()); ++i) {
        const auto& zone = zones[static_cast<size_t>(i)];
        float start = zone.m_startTF;
        if (PlayerType == ePlayerType::AI && zone.m_indentTF > start && zone.m_maxEntrySpeed > 0)
            start = Lerp(zone.m_indentTF, start, SpeedFraction(zone.m_minEntrySpeed, zone.m_maxEntrySpeed));
        const bool isNew = i != LastDriftTriggeredZoneIndex || mayRepeat;
        if (!isNew || start > tf || tf > zone.m_endTF || zone.m_endTF <= start) continue;
        DriftTriggered = true;
        DriftTriggeredZoneIndex = i;
        DriftTriggeredTime = Clock::Time();
        LastDriftTriggeredZoneIndex = -1;
        return;
    }
}

void CarController::PushDrift() {
    const Node& car = *GetNode();
    Rigidbody->AddForce(car.Forward() * (SideSlipAbs * DriftAssistSpeed));
    if (DriftingState != eDriftingState::Drifting) return;

    const float side = SideSlip >= 0 ? 1.0f : -1.0f;
    float torque = 0;
    const bool isSteeredOut = SideSlip * TargetSteerAngle < 0;
    if (isSteeredOut && SideSlipAbs > DriftAssistSideSlipStart && SideSlipAbs < DriftAssistSideSlipEnd) {
        const float speed = DriftAssistCurve.At(SpeedFraction(DriftAssistMinSpeed, DriftAssistMaxSpeed));
        torque = -side * Lerp(DriftAssistMinScale, DriftAssistMaxScale, Clamp01(speed)) *
                 std::sin(kPi * Fraction(SideSlipAbs, DriftAssistSideSlipStart, DriftAssistSideSlipEnd));
    }
    if (!isSteeredOut && SideSlipAbs >= DriftCounterSideSlipStart) {
        const float speed = DriftCounterCurve.At(SpeedFraction(DriftCounterMinSpeed, DriftCounterMaxSpeed));
        torque += side * (SideSlipAbs - DriftCounterSideSlipStart) *
                  Lerp(DriftCounterMinScale, DriftCounterMaxScale, Clamp01(speed));
    }
    if (torque != 0) Rigidbody->AddTorque(car.Up() * torque);
}

void CarController::ResetDrifting() {
    DriftTriggered = false;
    DriftTriggeredTime = 0;
    DriftTriggeredZoneIndex = LastDriftTriggeredZoneIndex = -1;
    DriftingState = PreviousDriftingState = eDriftingState::None;
    DriftingStateTime = 0;
}

}  // namespace torvex::game
