/*
 * Replays one recorded drive with a single car. The race is set up from an event fetched by name,
 * the opponents are cleared, and the car gets its recording before it is created. Leaving, at once
 * or after a delay, leads to the ghost viewer.
 */
#include "tools/test_races/ghost_viewer_controller.h"

#include "game/cameras/race_cameras.h"

namespace torvex::game {

DESCRIBE(GhostViewerPayload, Record) {}
DESCRIBE(GhostViewerController, TestRaceControllerBase) {}

void GhostViewerController::SetupRaceEvent() {
    SetupTestRace(RaceEventsDatabase::GetRaceEventByName(kEmptyRaceName));
}

void GhostViewerController::GatherCarData() {
    PlayerCarData = g_payload->CarData;
    OpponentCarData.clear();
}

void GhostViewerController::CreateCars(int playerLod, int /*rivalLod*/, int /*opponentLod*/) {
    // Without a car or a recording nothing is created, and the cameras keep their damping.
    if (!PlayerCarData || !g_payload->Ghost) return;
    CarController::Setup setup = SetupOfCar(PlayerCarData, playerLod);
    setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::ReplayGhostData, g_payload->Ghost};
    PlayerCar = CarController::Create(setup);
    if (!PlayerCar) return;
    PlayerInputsGhost = PlayerCar->GetNode()->Add<CarInputsGhost>();
    // The recorded drive moves in steps, which a spring would show.
    if (const Ref<game::RaceCameras> cameras = game::RaceCameras::FindInScene())
        cameras->m_useSpringDamping = false;
}

Routine GhostViewerController::DelayedPerformRaceExitSceneChange() {
    co_await Seconds(kExitDelay);
    // Takes the same way out as a direct exit, only after the wait.
    PerformRaceExitSceneChange();
}

void GhostViewerController::PerformRaceExitSceneChange() {
    LeaveTo<SplashScreenData::SceneToSwitchTo::GhostViewer>();
}

}  // namespace torvex::game
