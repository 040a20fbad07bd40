// Laps, what each must pass, the finish, and how a car rolls out behind it.
#pragma once

#include "core/math.h"

namespace torvex::game {

class CarController;

struct CarLaps {
    static constexpr int WaypointAmount = 4;  // that a lap must pass

    int CurrentLap = 0;          // -1 on a circuit until the line is first crossed
    double LapStartTime = 0;     // game time
    std::vector<float> LapTime;  // seconds
    int m_waypointIndex = 0;
    std::array<bool, WaypointAmount> m_waypointTracker{};
    std::vector<bool> m_checkpointTracker;

    bool Finished = false, TimedOut = false;
    float FinishTime = 0;         // seconds since the start of the race
    float FinishPenetration = 0;  // metres across the line at that moment
    bool InCloseFinish = false;   // written by the race
    static inline int FinishedCount = 0;

    // ---- behind the line: metres left to roll, and to brake softly
    float FinishingDist = 0, FinishingBreakingDist = 0;
    float FinishingBreakingAcceleration = 0, FinishedBreakingAcceleration = 0;
    bool m_enableFinishingSkidz = true;
    float FinishedSteering = 0, FinishedAfterTime = 0;
    Quaternion FinishedSteeringStartRotation{1, 0, 0, 0};

    void ResetLapTracker();
};

void UpdateWaypoints(CarController& car);
void RollOut(CarController& car);  // in each fixed step behind the line

}  // namespace torvex::game
