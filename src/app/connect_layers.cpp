/*
 * Points static hooks of analytics, game and race code at functions of the layers above them.
 * Nearly all are stored for later calls; DescribeScreens is one of them and reads the screens
 * afresh each time it is asked.
 */
#include "app/connect_layers.h"

#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/main/main.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race.h"
#include "game/race/race_controller.h"
#include "ui/main/screen_manager.h"
#include "ui/startup/boot_popups.h"
#ifdef TORVEX_DEVELOPMENT
#include "tools/test_races/pending_race.h"
#endif

namespace torvex::game {
namespace {

Analytics::OpenScreens DescribeScreens() {
    // Without a screen manager the answer stays empty, and no splash screen is looked up.
    if (!ScreenManager::Exists()) return {};
    const ScreenManager& screens = *ScreenManager::Get();
    // Any of the three may be null, which gives an empty name.
    const auto nameOf = [](const Ref<VantorScreenBase>& screen) { return screen ? screen->NameText() : ""; };
    // Filled by position: previous screen, current screen, popup.
    Analytics::OpenScreens open{nameOf(screens.PreviousScreen()), nameOf(screens.CurrentScreen()),
                                nameOf(screens.CurrentPopup())};
    if (const Shared<SplashScreenData> splash = SplashScreenData::Current()) {
        open.isSplashLoading = true;
        open.splashScene = splash->m_sceneToFollow;
        open.splashScreen = NameOf(splash->m_screenToFollow);
    }
    return open;
}

}  // namespace

void ConnectLayers() {
    VantorScreenBase::reportOpening = [](const std::string& name) { Analytics::UI::ScreenOpen(name); };
    Analytics::describeScreens = &DescribeScreens;
    Game::createScreenManager = &ScreenManager::Create;
    SplashScreenData::prepareTutorialRace = &Main::InitialiseTutorialRaceEventPayload;
    SplashScreenData::isNextRaceSeasonal = &Race::IsNextSeasonal;
    CurrentRace::showBootPopups = &ShowBootPopups;
#ifdef TORVEX_DEVELOPMENT
    CurrentRace::forgetTestRaces = &ForgetTestRaces;
    // Unlike the hooks, this calls the function now and stores its result.
    Race::testRaces = TestRaces();
#endif
}

}  // namespace torvex::game
