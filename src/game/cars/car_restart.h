// Where a car goes back to, and when: it is stuck, or drives the wrong way.
#pragma once

#include "core/math.h"

namespace torvex::game {

class CarController;

struct CarRestart {
    Vector3 StartPos{0};  // on the grid
    Quaternion StartRot{1, 0, 0, 0};
    Vector3 CarRestartPos{0};  // on the road
    Quaternion CarRestartRot{1, 0, 0, 0};
    float CarStuckTimer = 0, WrongWayTimer = 0;  // seconds
    float FlashTimer = 0;                        // seconds to blink after a restart
};

// ---- in each fixed step
void UpdateStuckTimer(CarController& car);
void UpdateWrongWayTimer(CarController& car);

}  // namespace torvex::game
