// What a car has to do with ghosts.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// One recorded drive, as far as the car that replays it must know it.
struct Ghost : Record {
    float RaceDuration = 0;       // seconds; 0 when unknown, and it plays until its samples run out
    float FinishPenetration = 0;  // metres across the line at that moment
    std::vector<float> LapTimes;  // seconds of each

    int LapsDoneBy(float raceTime) const;
};

struct GhostConfig {
    // It follows a recorded drive, its drive is recorded, or a computer drives it and it only looks like a ghost.
    NESTED_ENUM(GhostMode, int32_t, ReplayGhostData, RecordGhostData, AIAsGhost)
    GhostMode Mode = GhostMode::AIAsGhost;
    Shared<game::Ghost> Ghost;  // to replay, or as it was recorded; else none

    bool ReplayGhostData() const { return Mode == GhostMode::ReplayGhostData; }
    bool RecordGhostData() const { return Mode == GhostMode::RecordGhostData; }
    bool ReplayOrRecordRealGhost() const { return Ghost ? ReplayGhostData() : RecordGhostData(); }
    bool ReplayAsAI() const { return Mode == GhostMode::AIAsGhost && !Ghost; }
};

// One moment of a drive.
struct GhostSample {
    Pose pose;
    float visualSteerAngle = 0;                           // degrees
    float frontAxleExtension = 0, rearAxleExtension = 0;  // local heights of the wheels
    bool boosting = false;
};

}  // namespace torvex::game
