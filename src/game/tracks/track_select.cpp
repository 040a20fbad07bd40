/*
 * Draws a developers' page that leads to the hub, the test scene or any layout of a track scene.
 * The scenes are gathered on the first draw and kept in static members, as is which of them are
 * unfolded. Choosing a layout stores a test race payload first and then changes scene, so the
 * payload is there when the scene starts.
 */
#include "game/tracks/track_select.h"

#include "core/enum_utils.h"
#include "engine/devgui/pages.h"
#include "engine/object/scene.h"
#include "game/base/game.h"
#include "game/data/races/race_event_data.h"
#include "game/garage/user_car_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/test_races/test_race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

using Image = SplashScreenData::RevealImageType;

// Exists for its initialiser, which adds the page during static initialisation.
const bool kHasPage = DeveloperPanel::AddPage("Tracks", TrackSelect::RenderDebugPanel);

std::string ListOf(const std::string& scene) { return Format(TrackSelect::kTrackListFormat, scene); }

}  // namespace

// Only the three bare names match: "BeachTown" becomes "BeachTown_Day", while "BeachTown_Night"
// comes back as it is.
std::string TrackSelect::CheckForLegacySceneName(const std::string& scene) {
    if (scene != kLegacyBeachTownSceneName && scene != kLegacyBeachCoastSceneName &&
        scene != kLegacyBeachValleySceneName)
        return scene;
    Debug::LogError("Adding _Day to legacy track scene name {0}.", scene);
    return scene + kDaySceneSuffix;
}

std::vector<std::string> TrackSelect::TrackPrefabNames(const std::string& scene) {
    if (Resources::PathOf("data", ListOf(scene)).empty()) return {};
    const auto list = Resources::Load<TrackList>(ListOf(scene));
    return list ? list->TrackPrefabNames() : std::vector<std::string>();
}

void TrackSelect::SetTestRacePayload(const Shared<CarData>& car, const std::string& scene,
                                     const std::string& layout) {
    const auto payload = Make<TestRacePayload>();
    payload->SetCarData(car);
    payload->TrackName = scene;
    payload->TrackPrefab = layout;
    payload->PlayerControlled = payload->ShowHUD = true;
    TestRaceController::SetTestRacePayload(payload);
    // The new payload is already stored when the running race is told to quit.
    if (RaceController::Exists()) RaceController::Get()->Quit();
}

// ---------------------------------------------------------------- the page

void TrackSelect::FillSceneTrackList() {
    m_trackSceneList = Resources::Names("scenes");
    // Each scene's list is loaded for this test, which is why the result is kept; only an empty
    // one is gathered again.
    std::erase_if(m_trackSceneList, [](const std::string& scene) { return TrackPrefabNames(scene).empty(); });
}

void TrackSelect::RenderDebugPanel() {
    if (m_trackSceneList.empty()) FillSceneTrackList();
    {
        const GuiHorizontal row;
        Gui::Label("Force Scene:");
        for (const ForceSceneState state : EnumUtils::GetValues<ForceSceneState>()) {
            // The button of the current state is disabled. GetForceSceneState gives Off, so Day
            // and Night stay open to a click.
            const GuiEnable enable(state != GetForceSceneState());
            if (Gui::Button(NameOf(state)))
                VantorPlayerPrefs::SetString(kDebugForceSceneVantorPrefs, NameOf(state));
        }
    }
    if (Gui::Button("Frontend")) SplashScreenData::GoToHub();
    for (const std::string& scene : m_trackSceneList) RenderScene(scene);
    const GuiEnable enable(Scenes::Exists("TestRace"));
    if (Gui::Button("TestRace")) SplashScreenData::GoToScene("TestRace", Image::NightTime);
}

void TrackSelect::RenderScene(const std::string& scene) {
    bool& isOpen = m_trackSceneTrackListsOpen[scene];
    // Drawing follows the state from before the click, so a click shows or hides the layouts from
    // the next draw on. A scene not seen before starts closed.
    const bool wasOpen = isOpen;
    if (Gui::Button(scene)) isOpen = !isOpen;
    if (!wasOpen) return;
    for (const std::string& layout : TrackPrefabNames(scene)) {
        if (!Gui::Button(layout)) continue;
        const Shared<CarData> car = Game::Exists() ? Game::UserCarManager()->SelectedUserCarData() : nullptr;
        // Without a game or a selected car, the drive takes the first car of the database.
        SetTestRacePayload(car ? car : CarDatabase::Get(0), scene, layout);
        SplashScreenData::GoToScene(scene, Image::Daytime);
    }
}

const std::string& RaceEventData::TrackSceneName() const {
    return TrackSelect::GetForceTrackSceneName(TrackScene);
}

}  // namespace torvex::game
