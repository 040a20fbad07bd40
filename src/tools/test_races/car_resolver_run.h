// What the car resolver and its runner for local opponents share: the request, its checks, and the way into the race.
#pragma once

#include "engine/engine.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

struct CarResolverRun {
    std::string SceneName, TrackName;  // the track's scene, and the layout in it
    Shared<RaceEventData> RaceEvent;   // none in a run of one car
    int32_t TimeScale = -1;

    // The game without a login, its loading screen ready, and silence.
    static Routine Boot();

    // Both log all that is wrong. A race event brings its track along.
    bool TakeRaceEvent(const Guid& id);
    bool CheckTrack() const;

    // Writes the first line of the results and leaves for the track.
    void GoToRace(const Shared<TestRacePayload>& payload, const std::string& resultsFile) const;
};

}  // namespace torvex::game
