/*
 * Draws the developers' page that starts a test drive on a layout of a track scene.
 * RenderDebugPanel fills the list of scenes when it is empty and draws a button for each; an open
 * scene shows its layouts below. A click on a layout passes the payload to TestRaceController
 * first and asks for the scene after that, so the payload is there before the scene change is
 * requested.
 */
#include "tools/test_races/track_select.h"

#include "core/enum_utils.h"
#include "engine/devgui/pages.h"
#include "engine/object/scene.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "game/popups/splash_screen_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "tools/test_races/test_race_controller.h"

namespace torvex::game {
namespace {

using Image = SplashScreenData::RevealImageType;

const bool kHasPage = DeveloperPanel::AddPage("Tracks", TrackSelect::RenderDebugPanel);

}  // namespace

void TrackSelect::SetTestRacePayload(const Shared<CarData>& car, const std::string& scene,
                                     const std::string& layout) {
    const auto payload = Make<TestRacePayload>();
    payload->SetCarData(car);
    payload->TrackName = scene;
    payload->TrackPrefab = layout;
    payload->PlayerControlled = payload->ShowHUD = true;
    // False when no game exists; BootMode is then not asked at all.
    payload->FromFrontend = Game::Exists() && Game::BootMode() == BootModeType::DoServerLogin;
    TestRaceController::SetTestRacePayload(payload);
    // The new payload is handed over before the running race is told to quit.
    if (RaceController::Exists()) RaceController::Get()->Quit();
}

// ---------------------------------------------------------------- the page

void TrackSelect::FillSceneTrackList() {
    m_trackSceneList = Resources::Names("scenes");
    // A scene without layouts would open onto nothing, so it gets no button.
    std::erase_if(m_trackSceneList, [](const std::string& scene) { return TrackPrefabNames(scene).empty(); });
}

void TrackSelect::RenderDebugPanel() {
    if (m_trackSceneList.empty()) FillSceneTrackList();
    {
        const GuiHorizontal row;
        Gui::Label("Force Scene:");
        for (const ForceSceneState state : EnumUtils::GetValues<ForceSceneState>()) {
            const GuiEnable enable(state != GetForceSceneState());
            if (Gui::Button(NameOf(state)))
                VantorPlayerPrefs::SetString(kDebugForceSceneVantorPrefs, NameOf(state));
        }
    }
    if (Gui::Button("Frontend")) SplashScreenData::GoToHub();
    for (const std::string& scene : m_trackSceneList) RenderScene(scene);
    // Lives until the end of the function, so it governs the last button and must stay below the
    // others.
    const GuiEnable enable(Scenes::Exists("TestRace"));
    if (Gui::Button("TestRace")) SplashScreenData::GoToScene("TestRace", Image::NightTime);
}

void TrackSelect::RenderScene(const std::string& scene) {
    bool& isOpen = m_trackSceneTrackListsOpen[scene];
    // The layouts follow the state from before this click, so a click shows or hides them from the
    // next drawing on.
    const bool wasOpen = isOpen;
    if (Gui::Button(scene)) isOpen = !isOpen;
    if (!wasOpen) return;
    for (const std::string& layout : TrackPrefabNames(scene)) {
        if (!Gui::Button(layout)) continue;
        // Without a game, or with no car selected in it, the first car of the database drives.
        const Shared<CarData> car = Game::Exists() ? Game::UserCarManager()->SelectedUserCarData() : nullptr;
        SetTestRacePayload(car ? car : CarDatabase::Get(0), scene, layout);
        SplashScreenData::GoToScene(scene, Image::Daytime);
    }
}

}  // namespace torvex::game
