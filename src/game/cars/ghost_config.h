// What a car has to do with ghosts.
#pragma once

#include "core/registry.h"

namespace torvex::game {

struct GhostConfig {
    // It follows a recorded drive, its drive is recorded, or a computer drives it and it only looks like a ghost.
    NESTED_ENUM(GhostMode, int32_t, ReplayGhostData, RecordGhostData, AIAsGhost)
    GhostMode Mode = GhostMode::AIAsGhost;
};

// One moment of a drive.
struct GhostSample {
    Pose pose;
    float visualSteerAngle = 0;                           // degrees
    float frontAxleExtension = 0, rearAxleExtension = 0;  // local heights of the wheels
    bool boosting = false;
};

}  // namespace torvex::game
