// Figures of the screens; "./test --bench" prints them.
#include <cstdio>

#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "engine/render/camera.h"
#include "engine/uikit/drawing.h"
#include "game/base/game.h"
#include "game/cars/car_inputs_local.h"
#include "game/driving/cars.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

class ScreensBenchmark : public testing::Test {
protected:
    // Skipping here leaves out the test's body, but googletest still calls TearDown. That one must
    // therefore cope with a game that was never created.
    void SetUp() override {
        if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
        Game::Create();
        ScreenManager::Create();
    }
    void TearDown() override {
        EndScene();
        // What hangs on the persistent root isn't part of the scene and is removed separately.
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::EndFrame();
    }
    // The UI is laid out and its triangles are made, as for a picture.
    static double Frames(int count) {
        const Stopwatch watch;
        for (int i = 0; i < count; ++i) {
            App::RunFrame();
            DrawUi();
        }
        // Microseconds per frame: 1000 frames in 0.2 s give 200.
        return watch.Seconds() / count * 1e6;
    }
};

TEST_F(ScreensBenchmark, Closed) {
    // Frames to warm up, whose figure is dropped. Later calls without a use for the result do the
    // same after a change.
    Frames(200);
    const double none = Frames(1000);
    for (int i = 0; i < 40; ++i)
        InstantiateAs<VantorScreenBase>("ResultScreen", ScreenManager::Get()->GetNode())
            ->CloseImmediate(false);
    Frames(50);
    std::printf("%-44s %8.2f us   (without: %.2f us)\n", "a frame with 40 closed screens", Frames(1000),
                none);
}

// The display can't be timed alone. The race is measured with it and then without it, and the
// difference is printed.
TEST_F(ScreensBenchmark, RaceDisplay) {
    const Ref<RaceController> race = NewRace(TestTrack(Straight(5000)), 3);
    race->IsTestRace = true;  // it shows all that a new player has yet to earn
    race->RaceEvent->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, 1);
    race->PlayerCar = AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, {{0, 0, 20}},
                             CarController::ePlayerType::Local);
    race->PlayerCar->GetNode()->Add<CarInputsLocal>();
    race->RivalAICar = AddCar(CarDatabase::GetByModel("Halden_Coupe_1_Star"), 0, {{4, 0, 40}},
                              CarController::ePlayerType::AI);
    race->OpponentCars = {race->RivalAICar};
    Node::Make("Camera")->Add<Camera>();
    race->StartRacePositionData();
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::HUD);
    Frames(20);
    StartRace();
    EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
    Frames(100);
    const double shown = Frames(1000);
    const Ref<VantorScreenBase> display = ScreenManager::Get()->GetScreenInstance(ScreenNames::HUD);
    display->GetNode()->SetActive(false);
    // The marker is switched off by itself, as it is looked up outside the display's node. Left
    // on, its cost would be in both figures and vanish from the difference.
    ScreenManager::Get()->FindNode("CarMarker")->SetActive(false);
    Frames(50);
    std::printf("%-44s %8.2f us   (aim: under 200 us)\n", "the race display in a frame",
                shown - Frames(1000));
}

}  // namespace
}  // namespace torvex::game
