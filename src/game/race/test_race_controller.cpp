/*
 * Runs a race from one shared test payload. SetTestRacePayload stores it before the race is set
 * up; the two overrides let the base class work first and then replace what the test decides.
 */
#include "game/race/test_race_controller.h"

#include "game/live_events/smash_event_manager.h"

namespace torvex::game {

DESCRIBE(TestRacePayload, Record) {}
DESCRIBE(TestRaceController, RaceController) {}

void TestRaceController::SetTestRacePayload(const Shared<game::TestRacePayload>& payload) {
    g_test = payload;
    // Clearing the test leaves a pending race alone; only a new test drops it.
    if (!payload) return;
    SetRaceEventPayload(nullptr);
    PvGTestRaceController::PvGTestRacePayload = nullptr;
}

RaceEventType TestRaceController::KindOfRace() {
    if (RaceEventPayload()) return RaceEventPayload()->RaceEventType();
    return g_test && g_test->SmashRace ? RaceEventType::Smash : RaceEventType::None;
}

void TestRaceController::SetupRaceEvent() {
    RaceController::SetupRaceEvent();
    if (!RaceEvent || !g_test) return;
    // The smash event replaces the whole object, so the track's fields must be written after this.
    if (g_test->SmashRace)
        RaceEvent = SmashEventManager::GetTestSmashEvent(DefaultSmashSeed, DefaultSmashTimeout);
    else
        RaceEvent->WinCondition = nullptr;
    RaceEvent->TrackScene = g_test->TrackName;
    RaceEvent->TrackPrefab = g_test->TrackPrefab;
    RaceEvent->NumOpponentCarVariantsInUse = 0;
    DefaultPlayerToAI = !g_test->PlayerControlled;
    RaceWaitingForIntro = g_test->SeeRaceStartCameras;
}

void TestRaceController::GatherCarData() {
    RaceController::GatherCarData();
    if (!g_test || !g_test->CarData) return;
    PlayerCarData = g_test->CarData;
    // The variant belongs to the car and must change with it.
    PlayerCarVariant = PlayerCarData->BaseVariantName;
}

}  // namespace torvex::game
