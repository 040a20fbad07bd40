// Figures of the screens; "./test --bench" prints them.
#include <malloc.h>

#include <cstdio>

#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/object/lifecycle.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "engine/uikit/drawing.h"
#include "game/cars/car_inputs_local.h"
#include "game/driving/cars.h"
#include "game/main/game.h"
#include "game/main/main.h"
#include "ui/main/screen_manager.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

class ScreensBenchmark : public testing::Test {
protected:
    void SetUp() override {
        if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
        Game::Create();
        ScreenManager::Create();
    }
    void TearDown() override {
        EndScene();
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
        return watch.Seconds() / count * 1e6;
    }
};

TEST_F(ScreensBenchmark, Closed) {
    Frames(200);
    const double none = Frames(1000);
    for (int i = 0; i < 40; ++i)
        InstantiateAs<VantorScreenBase>("ResultScreen", ScreenManager::Get()->GetNode())
            ->CloseImmediate(false);
    Frames(50);
    std::printf("%-44s %8.2f us   (without: %.2f us)\n", "a frame with 40 closed screens", Frames(1000),
                none);
}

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
    ScreenManager::Get()->FindNode("CarMarker")->SetActive(false);
    Frames(50);
    std::printf("%-44s %8.2f us   (aim: under 200 us)\n", "the race display in a frame",
                shown - Frames(1000));
}

// From the hub to the hub again, by way of the empty scene. The caches and pools are full after the first swaps.
TEST_F(SampleGame, BenchmarkOfSceneSwaps) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Window::Open("Benchmark", 320, 180);
    Renderer::Start();
    Boot("mid");
    Await(m_preview->Prepare({.name = ScreenNames::EmptyScreen}));
    const auto megabytes = [] {
        const struct mallinfo2 heap = mallinfo2();
        return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
    };
    for (int swap = 1; swap <= 20; ++swap) {
        const Stopwatch watch;
        Main::GoToHub();
        ASSERT_TRUE(RunUntil([] { return Scenes::Current() == "SceneSwap"; }, 10'000));
        ASSERT_TRUE(
            RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen); }, 10'000));
        const double seconds = watch.Seconds();
        Run(1);
        if (swap == 1 || swap % 5 == 0)
            std::printf("%-44s %8.2f s   %.1f MB\n", Format("scene swap {0}", swap).c_str(), seconds,
                        megabytes());
    }
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

}  // namespace
}  // namespace torvex::game
