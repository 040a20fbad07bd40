// Where a car goes back to, and when: it is stuck, or drives the wrong way.
#pragma once

#include "core/math.h"

namespace torvex::game {

class CarController;

struct CarRestart {
    Vector3 StartPos{0};  // on the grid
    Quaternion StartRot{1, 0, 0, 0};
    // Where it has come to rest on its springs. It starts from there, however long the film of the grid was.
    std::optional<Pose> RestingPose;
    int StepsOnGrid = 0;
    Vector3 CarRestartPos{0};  // on the road
    Quaternion CarRestartRot{1, 0, 0, 0};
    float CarStuckTimer = 0, WrongWayTimer = 0;  // seconds
    float FlashTimer = 0;                        // seconds to blink after a restart
};

// ---- in each fixed step
void RestOnGrid(CarController& car);
void UpdateStuckTimer(CarController& car);
void UpdateWrongWayTimer(CarController& car);

}  // namespace torvex::game
