// A developer's drive: one car alone on a track, again and again. The backend has no part in it.
#pragma once

#include "game/race/race_controller.h"

namespace torvex::game {

struct TestRacePayload : Record {
    REGISTERED(TestRacePayload)
public:
    Shared<game::CarData> CarData;       // else the track's own
    std::string TrackName, TrackPrefab;  // the scene, and the layout in it
    bool GhostMode = false;              // drives are compared, so computer drivers ignore each other
    bool PlayerControlled = false, ShowHUD = false, SeeRaceStartCameras = false;
    // The films show the race as if a ghost stood beside the car, or as a smash race.
    bool SimulateStartlineGhostOffset = false, SmashRace = false;
};

class TestRaceController : public RaceController {
    REGISTERED(TestRaceController)
public:
    // The test to run next; it takes the place of a pending race, and a race takes its.
    static const Shared<game::TestRacePayload>& TestRacePayload() { return g_test; }
    static void SetTestRacePayload(const Shared<game::TestRacePayload>& payload);
    static RaceEventType KindOfRace();  // of the pending race, or the one that the test stands for

    static bool IsGhostTest() { return g_test && g_test->GhostMode; }

    void SetupRaceEvent() override;
    void GatherCarData() override;
    bool ShouldRestartRaceWhenFinished() const override { return true; }
    bool HUDAlwaysOff() const override { return !g_test || !g_test->ShowHUD; }

private:
    static inline Shared<game::TestRacePayload> g_test;
};

// A developer's race between a drive and its ghost.
struct PvGTestRaceController {
    static inline Shared<Record> PvGTestRacePayload;  // set while one is run
};

}  // namespace torvex::game
