#include "tools/test_races/tool_screen.h"

#include "game/main/main.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(TestRaceToolScreen, VantorScreenBase) {}

void TestRaceToolScreen::OnStart() {
    VantorScreenBase::OnStart();
    ScreenManager::Get()->KeepAcrossScenes(ScreenName());
}

void TestRaceToolScreen::OnBackButton() {
    if (IsOpen()) Main::GoToHub();
}

}  // namespace torvex::game
