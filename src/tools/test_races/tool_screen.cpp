#include "tools/test_races/tool_screen.h"

#include "game/base/game.h"
#include "game/popups/splash_screen_data.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(TestRaceToolScreen, VantorScreenBase) {}

void TestRaceToolScreen::OnStart() {
    VantorScreenBase::OnStart();
    ScreenManager::Get()->KeepAcrossScenes(ScreenName());
}

// A game that began with the tool has no player, so no hub.
void TestRaceToolScreen::OnBackButton() {
    if (!IsOpen()) return;
    Game::BootMode() == BootModeType::NoServerLogin ? Game::QuitGame() : SplashScreenData::GoToHub();
}

}  // namespace torvex::game
