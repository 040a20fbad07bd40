#include "tools/test_races/test_scenes.h"

#include "engine/uikit/screens/screen_cameras.h"
#include "game/tracks/track.h"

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
    EventRouter::Route(VantorUIEventCode::GoToScreen, TargetScreen());
}

void TestRace::OnCreate() {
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

}  // namespace torvex::game
