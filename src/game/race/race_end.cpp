// From the finish to the next scene.
#include "engine/object/scene.h"
#include "game/main/main.h"
#include "game/race/race_controller.h"

namespace torvex::game {

void RaceController::PerformRaceEndedSceneChange() {
    if (!g_payload) return;
    if (g_payload->NetworkRaceToken.IsValid())
        Start(DelayedEndRace());
    else
        Start(DelayedEndRaceWithoutToken());
}

void RaceController::PerformRaceExitSceneChange() { Main::GoToHub(); }

Routine RaceController::DelayedEndRace() {
    constexpr double kResultDuration = 5;  // seconds, as nobody shows the result yet
    ReceivedNetworkResponse = WaitingForNetworkResponse = false;
    co_await Seconds(kDelayedEndRaceWithTokenDelay);
    NetworkRaceEnd();
    co_await Until([] { return !WaitingForNetworkResponse; });
    co_await Seconds(kResultDuration);
    PerformRaceExitSceneChange();
}

Routine RaceController::DelayedEndRaceWithoutToken() {
    co_await Seconds(kDelayedEndRaceWithoutTokenDelay);
    PerformRaceExitSceneChange();
}

}  // namespace torvex::game
