// What a car has to do with ghosts.
#pragma once

#include "core/registry.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::game {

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

}  // namespace torvex::game
