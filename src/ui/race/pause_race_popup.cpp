#include "ui/race/pause_race_popup.h"

#include "game/main/game.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

// A race that just begins again takes no further wishes.
bool IsBusy() {
    const Ref<RaceController> race = RaceController::Get();
    return race && race->RaceRestarting;
}

}  // namespace

DESCRIBE(PauseRacePopup, VantorScreenBase) {
    FIELDS(m_titleText, m_bodyText);
    OPERATIONS(Resume, Restart, Quit);
}

void PauseRacePopup::Close() {
    VantorPopupBase::Close();
    Game::PauseGame(false);
}

void PauseRacePopup::Resume() {
    if (!IsBusy()) Close();
}

void PauseRacePopup::Restart() {
    if (!IsBusy()) Start("Restart", DoRestart());
}

Routine PauseRacePopup::DoRestart() {
    Game::PauseGame(false);
    if (const Ref<RaceController> race = RaceController::Get()) race->Restart();
    co_await Seconds(0.1);
    Close();
}

// The race ends and the screen changes before the popup closes, or the display would take that for driving on.
void PauseRacePopup::Quit() {
    if (IsBusy()) return;
    if (const Ref<RaceController> race = RaceController::Get()) {
        race->Quit();
        race->PerformRaceExitSceneChange();
    }
    Close();
}

}  // namespace torvex::game
