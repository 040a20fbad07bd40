// The check that a car loads, is photographed and leaves nothing behind.
#include "tools/test_car_loading.h"

#include "caught_log.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/render/renderer.h"
#include "engine/uikit/label.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/driving/cars.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

// Runs a whole capture twice against a scripted server, so that anything the first leaves behind
// would show in the second. The fixture opens the window and starts the renderer before the scene
// loads. Captures then asks for the picture and waits for a CarController to come and go again.
class CarLoading : public ScriptedServer {
protected:
    CarLoading() {
        Window::Open("Tests", 320, 180);
        Renderer::Start();
    }
    ~CarLoading() override {
        // The scene ends while window and renderer still stand; these then go in reverse order of
        // their start.
        EndScene();
        Renderer::Stop();
        Window::Close();
    }
    bool Captures() {
        TestCarLoading::Get()->DoCapture();
        // Kept for the end: if no car ever came, the wait for its absence would pass at once.
        const bool hasCome = RunUntil([] { return First<CarController>() != nullptr; });
        return RunUntil([] { return First<CarController>() == nullptr; }) && hasCome;
    }
};

TEST_F(CarLoading, BootsTheGameAndLeavesNothingBehind) {
    Scenes::Load("TestCarLoading");
    ASSERT_TRUE(RunUntil([] { return TestCarLoading::Exists() && TestCarLoading::Get()->IsInitialised(); }));
    EXPECT_EQ(Game::BootStage(), BootStageType::Done);
    EXPECT_EQ(Game::BootMode(), BootModeType::NoServerLogin);

    // What was logged during the boot doesn't count against the capture.
    CaughtLog::errors = 0;
    EXPECT_TRUE(Captures());
    EXPECT_EQ(CaughtLog::errors, 0);
    EXPECT_EQ(TestCarLoading::Get()->GetNode()->FindInChildren<Label>()->GetText(),
              "Pip_City__Factory was loaded and photographed");
    EXPECT_TRUE(Captures()) << "again";
}

}  // namespace
}  // namespace torvex::game
