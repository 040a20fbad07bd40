// What the player's car has smashed since the start.
#pragma once

#include "engine/physics/physics.h"

namespace torvex::game {

struct CarSmashPointsTracking {
    int CurrentPoints = 0;
    Vector3 LastHitPosition{0},
        LastHitVelocity{0};  // of the last thing; the display lets its points fly from there

    void CheckObstacleColision(const Contact& contact);  // each obstacle counts once
};

}  // namespace torvex::game
