// From the finish to the next scene.
#include "engine/uikit/screens/names.h"
#include "game/main/main.h"
#include "game/race/race_controller.h"

namespace torvex::game {

void RaceController::PerformRaceEndedSceneChange() {
    if (!g_payload) return;
    if (!g_payload->NetworkRaceToken.IsValid()) {
        Start(DelayedEndRaceWithoutToken());
        return;
    }
    Start(DelayedEndRace());
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
}

void RaceController::PerformRaceExitSceneChange() { Main::GoToHub(); }

// The result screen waits for the answer and leads on.
Routine RaceController::DelayedEndRace() {
    ReceivedNetworkResponse = WaitingForNetworkResponse = false;
    co_await Seconds(kDelayedEndRaceWithTokenDelay);
    NetworkRaceEnd();
}

Routine RaceController::DelayedEndRaceWithoutToken() {
    co_await Seconds(kDelayedEndRaceWithoutTokenDelay);
    PerformRaceExitSceneChange();
}

}  // namespace torvex::game
