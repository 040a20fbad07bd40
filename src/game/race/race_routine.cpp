// A race from the grid to the result.
#include "engine/uikit/screens/names.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"

namespace torvex::game {

Routine RaceController::Race() {
    constexpr double kCarSettleDuration = 0.25;  // seconds
    EventRouter::Route(GameEventCode::Race_Started, RaceEvent);
    co_await Seconds(kCarSettleDuration);
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::HUD);
    RaceRestarting = false;
    RaceWaitingForIntro = false;  // nobody films the cars yet
    co_await Countdown();

    EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
    RaceStarted();
    while (IsPlayerRacing()) {
        UpdateRacePositionData();
        RaceTopSpeedMPH = std::max(RaceTopSpeedMPH, PlayerCar->SpeedMPH);
        co_await NextFrame();
    }

    UpdateRacePositionData();
    const int playerPosition = GetPlayerRacePosition(), rivalPosition = GetCarRacePosition(RivalAICar);
    RaceFinished(playerPosition, rivalPosition);
    CheckWinCondition(playerPosition, rivalPosition);
    Debug::Log("{0} player finished in pos {1}, with a time of {2}s", RaceEvent->TrackScene, playerPosition,
               PlayerCar->FinishTime);
    EventRouter::Route(GameEventCode::Race_Finished, RaceEvent);
    PerformRaceEndedSceneChange();
}

// Whoever films the start may end the waiting.
Routine RaceController::Countdown() {
    while (RaceWaitingForRaceStart && RaceStartCountdown > 0) {
        co_await Seconds(1);
        --RaceStartCountdown;
    }
    RaceWaitingForRaceStart = false;
}

bool RaceController::IsPlayerRacing() const {
    using eRaceState = CarController::eRaceState;
    return PlayerCar->RaceState == eRaceState::Racing ||
           PlayerCar->RaceState == eRaceState::RestartingPosition;
}

void RaceController::RaceStarted() {
    PlayerCar->RaceStarted();
    for (const Ref<CarController>& car : OpponentCars) car->RaceStarted();
    RaceStartTime = Clock::Time();
    RaceEndTime = 0;
    RaceDuration = RaceTopSpeedMPH = 0;
    RacePlayerFinishPosition = RaceRivalFinishPosition = -1;
    RaceTimedOut = RaceWon = false;
    FinishingRecords.clear();
}

void RaceController::RaceFinished(int playerPosition, int rivalPosition) {
    PlayerCar->RaceFinished();
    for (const Ref<CarController>& car : OpponentCars) car->RaceFinished();
    if (RaceEndTime == 0) RaceEndTime = Clock::Time();
    RacePlayerFinishPosition = playerPosition;
    RaceRivalFinishPosition = rivalPosition;
    RaceDuration = static_cast<float>(RaceEndTime - RaceStartTime);
    RaceTimedOut = PlayerCar->TimedOut;
}

void RaceController::Restart() {
    RaceRestarting = true;
    Stop("Race");
    PlayerCar->Reset(true);
    for (const Ref<CarController>& car : OpponentCars) car->Reset(true);
    RaceStartCountdown = GetRaceCountdownTime();
    RaceWaitingForIntro = false;
    RaceWaitingForRaceStart = true;
    ++Restarts;
    EventRouter::Route(GameUIEventCode::HUD_Reset);
    RaceStartTime = 0;
    Start("Race", Race());
}

void RaceController::Quit() {
    Stop("Race");
    EventRouter::Route(GameEventCode::Race_Quit, RaceEvent);
}

}  // namespace torvex::game
