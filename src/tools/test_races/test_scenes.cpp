/*
 * Boots the game when a test scene's root is created and opens the root's screen afterwards.
 * OnCreate starts a routine that waits for Boot, marks the root as initialised and calls Open,
 * which routes to TargetScreen. GhostViewer overrides Open to go straight to a replay if the
 * command line asks for one.
 */
#include "tools/test_races/test_scenes.h"

#include "engine/app/arguments.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "game/cars/ghost_recording.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/track.h"
#include "tools/test_races/ghost_viewer_controller.h"
#include "tools/test_races/track_select.h"

namespace torvex::game {

DESCRIBE(TestSceneRoot, EventSubscriber) {}
DESCRIBE(TestRace, TestSceneRoot) { FIELDS(m_target_screen); }
DESCRIBE(GhostViewer, TestSceneRoot) { FIELDS(m_targetScreen); }

Routine TestSceneRoot::Boot() {
    co_await Track::BootGame();
    if (ScreenCameras::Exists()) ScreenCameras::Get()->SetMainCamera(Camera::Main());
    co_await NextFrame();
}

void TestSceneRoot::OnCreate() {
    EventSubscriber::OnCreate();
    Start(Initialise());
}

Routine TestSceneRoot::Initialise() {
    co_await Boot();
    m_initialised = true;
    Open();
}

void TestSceneRoot::Open() { EventRouter::Route(VantorUIEventCode::GoToScreen, TargetScreen()); }

void TestRace::OnCreate() {
    // Set before the base starts its routine, so Get already finds this root while the game boots.
    m_instance = this;
    TestSceneRoot::OnCreate();
}
void TestRace::OnDestroy() {
    TestSceneRoot::OnDestroy();
    m_instance = nullptr;
}

void GhostViewer::OnCreate() {
    m_instance = this;
    TestSceneRoot::OnCreate();
}
void GhostViewer::OnDestroy() {
    TestSceneRoot::OnDestroy();
    m_instance = nullptr;
}

void GhostViewer::Open() {
    // The flag is static and outlives the scene, so the replay starts once and the return from it
    // opens the screen. It is set only if a ghost was asked for, because the condition stops
    // earlier otherwise.
    const bool isAsked = Arguments::Has("ghost") && !std::exchange(m_hasWatched, true);
    if (!isAsked || !Watch(Arguments::Text("ghost"), Arguments::Text("track"))) TestSceneRoot::Open();
}

bool GhostViewer::Watch(const std::string& ghostName, const std::string& layout) {
    const std::vector<std::string> scenes = Resources::Names("scenes");
    // Takes the first scene that has the layout among its track prefabs.
    const auto scene = std::ranges::find_if(scenes, [&](const std::string& name) {
        return std::ranges::count(TrackSelect::TrackPrefabNames(name), layout) > 0;
    });
    const auto payload = Make<GhostViewerPayload>();
    payload->Ghost = GhostFiles::DeserialiseFromFile(ghostName);
    payload->CarData = payload->Ghost ? CarDatabase::GetByGUID(payload->Ghost->CarID) : nullptr;
    if (!payload->CarData || scene == scenes.end()) {
        Debug::LogError("There is no drive {0}, or no track {1} for it", GhostFiles::GhostPath(ghostName),
                        layout);
        return false;
    }
    payload->TrackName = *scene;
    payload->TrackPrefab = layout;
    // The payload is handed over before the change of scene begins.
    GhostViewerController::SetGhostViewerPayload(payload);
    SplashScreenData::GoToScene(payload->TrackName, SplashScreenData::RevealImageType::Daytime);
    return true;
}

}  // namespace torvex::game
