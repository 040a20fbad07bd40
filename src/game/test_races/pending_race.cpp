// The next track scene runs one race. So whoever asks for one takes back what others have asked for; asking for none
// leaves the others alone.
#include "game/test_races/car_resolver_race_controller.h"
#include "game/test_races/ghost_viewer_controller.h"
#include "game/test_races/pvg_test_race_controller.h"
#include "game/test_races/repeated_test_race_controller.h"
#include "game/test_races/test_race_controller.h"

namespace torvex::game {
namespace {

// Takes the setters themselves and calls them from left to right with a null payload. Each one
// clears its own payload and stops at its null check, which keeps setters that call each other
// through here from recursing without end.
template <class... Setter>
void Empty(Setter... setPayload) {
    (setPayload(nullptr), ...);
}

}  // namespace

// Null clears this payload and nothing else. A new kind of race needs its setter in the lists of
// this file, or its leftover payload would survive a later request.
void RaceController::SetRaceEventPayload(const Shared<game::RaceEventPayload>& payload) {
    g_payload = payload;
    if (payload)
        Empty(TestRaceController::SetTestRacePayload, RepeatedTestRaceController::SetRepeatedTestRacePayload,
              CarResolverRaceController::SetCarResolverRepeatedTestRacePayload,
              GhostViewerController::SetGhostViewerPayload, PvGTestRaceController::SetPvGTestRacePayload);
}

void TestRaceController::SetTestRacePayload(const Shared<game::TestRacePayload>& payload) {
    g_payload = payload;
    if (payload)
        Empty(SetRaceEventPayload, RepeatedTestRaceController::SetRepeatedTestRacePayload,
              CarResolverRaceController::SetCarResolverRepeatedTestRacePayload,
              GhostViewerController::SetGhostViewerPayload, PvGTestRaceController::SetPvGTestRacePayload);
}

// Three setters here take a TestRacePayload, so their g_payload must be separate variables. Were
// one shared, the clearing below would wipe what has just been stored.
void RepeatedTestRaceController::SetRepeatedTestRacePayload(const Shared<TestRacePayload>& payload) {
    g_payload = payload;
    if (payload)
        Empty(SetRaceEventPayload, TestRaceController::SetTestRacePayload,
              CarResolverRaceController::SetCarResolverRepeatedTestRacePayload,
              GhostViewerController::SetGhostViewerPayload, PvGTestRaceController::SetPvGTestRacePayload);
}

// The scene root looks at this one before the last two, so they may stay.
void CarResolverRaceController::SetCarResolverRepeatedTestRacePayload(
    const Shared<TestRacePayload>& payload) {
    g_payload = payload;
    // This goes one way only: a ghost viewer or PvG payload stays when this one is set, but
    // setting either of those clears this one.
    if (payload)
        Empty(SetRaceEventPayload, TestRaceController::SetTestRacePayload,
              RepeatedTestRaceController::SetRepeatedTestRacePayload);
}

void GhostViewerController::SetGhostViewerPayload(const Shared<game::GhostViewerPayload>& payload) {
    g_payload = payload;
    // The car resolver's payload has to go too. It is looked at before this one and would
    // otherwise win.
    if (payload)
        Empty(SetRaceEventPayload, TestRaceController::SetTestRacePayload,
              RepeatedTestRaceController::SetRepeatedTestRacePayload,
              CarResolverRaceController::SetCarResolverRepeatedTestRacePayload,
              PvGTestRaceController::SetPvGTestRacePayload);
}

void PvGTestRaceController::SetPvGTestRacePayload(const Shared<game::PvGTestRacePayload>& payload) {
    g_payload = payload;
    if (payload)
        Empty(SetRaceEventPayload, TestRaceController::SetTestRacePayload,
              RepeatedTestRaceController::SetRepeatedTestRacePayload,
              CarResolverRaceController::SetCarResolverRepeatedTestRacePayload,
              GhostViewerController::SetGhostViewerPayload);
}

}  // namespace torvex::game
