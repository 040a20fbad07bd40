// The developer page that names the cars of the last race.
#include "engine/devgui/pages.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

struct LastRaceDebug {
    static void RenderDebugPanel();
};

void LastRaceDebug::RenderDebugPanel() {
    if (RaceController::LastPlayerCarName.empty()) return;
    Gui::Label("");
    Gui::Label(RaceController::LastPlayerCarName);
    if (!RaceController::LastOpponentCarNames.empty()) Gui::Label("");
    for (const std::string& name : RaceController::LastOpponentCarNames)
        if (!name.empty()) Gui::Label(name);
    Gui::Label("");
}

const bool kHasPage = DeveloperPanel::AddPage("Last race", LastRaceDebug::RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
