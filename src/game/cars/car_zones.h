// What a track's zones do to a car: they begin and end its drifts, brake it before bends, take back the throttle and
// limit its speed.
#pragma once

#include "core/motion.h"
#include "engine/engine.h"

namespace torvex::game {

class CarController;

struct CarZones {
    NESTED_ENUM(eBrakingState, int32_t, Driving, Braking)
    NESTED_ENUM(eDriftingState, int32_t, None, Straight, Drifting)

    // ---- drifting
    eDriftingState DriftingState = eDriftingState::None, PreviousDriftingState = eDriftingState::None;
    float DriftingStateTime = 0;    // seconds in that state
    bool DriftTriggered = false;    // in a drift zone, though the player may not have steered yet
    double DriftTriggeredTime = 0;  // when that last changed
    int DriftTriggeredZoneIndex = -1, LastDriftTriggeredZoneIndex = -1;

    // ---- braking before bends
    eBrakingState BrakingZoneState = eBrakingState::Driving;
    int BrakingZone = -1;  // place in the track's list
    float BrakingZoneEntryTF = 0;
    Vector3 BrakingZoneEntryPosition{0};
    float BrakingZoneEntrySpeedMPH = 0, BrakingZoneTargetSpeedMPH = 0;
    float BrakingZoneLastSpeedMPH = 0, BrakingZoneLastBrakeStrength = 0;
    FloatAverager BrakingZoneAveragedVelocityScale;

    void SetDriftingState(eDriftingState state);
    void ResetDrifting();
    void ResetBraking();
};

void UpdateDrifting(CarController& car);  // car_drift.cpp

// ---- car_assists.cpp
float CalculateThrottleInZone(const CarController& car, float throttle);
float GetSpeedLimitInZone(const CarController& car);  // mph; the largest number outside all zones
// Slows the whole car towards the speed of the bend ahead: the factor for this step's velocity.
float GetAutoBrakeVelocityScale(CarController& car);

}  // namespace torvex::game
