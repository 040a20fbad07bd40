// The root of every track scene: lays the track of the pending race and puts its controller on the same node.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class TrackData;

class Race : public Component {
    REGISTERED(Race)
public:
    NESTED_ENUM(RaceType, int32_t, Game, StandAlone, TestRacePayload, RepeatedTestRacePayload,
                CarResolverTestRacePayload, GhostViewerPayload, PvGTestRacePayload)

    // What a track scene runs next, and on which layout; StandAlone when nothing waits.
    static std::pair<RaceType, std::string> Pending();

    void OnCreate() override;

private:
    Routine WaitForTrackPrefabToLoad(RaceType type, std::string name);
    void AddRaceControllerForType(RaceType type, const TrackData& track);
    void Fail(RaceType type, const std::string& what);
};

}  // namespace torvex::game
