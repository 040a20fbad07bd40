// How long frames take in a window; "./test --bench" prints it.
#include <unistd.h>

#include <cstdio>
#include <memory>

#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/app/window.h"
#include "engine/input/touches.h"
#include "engine/object/lifecycle.h"
#include "engine/object/scene.h"
#include "engine/render/gpu.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "game/base/game.h"
#include "game/popups/splash_screen_data.h"
#include "long_frames.h"
#include "thread_times.h"
#include "tools/scripted_player.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

class GameInAWindow : public SampleGame {
protected:
    static void Open(int width, int height) {
        Window::Open("Benchmark", width, height);
        Renderer::Start();
    }
    void TearDown() override {
        SampleGame::TearDown();
        Renderer::Stop();
        Window::Close();
    }
};

// The longest frames of the game's own thread and of the graphics library, which also has shaders, textures and skies to
// prepare when they are new. A small window leaves out the pixels.
class LongestFrames : public GameInAWindow {
protected:
    void SetUp() override {
        if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
        // As at the very first start, the driver has no compiled shaders, unless this names a folder of them.
        setenv("MESA_SHADER_CACHE_DIR", DataFolder().c_str(), 0);
        Open(320, 180);
        Quality::drawsAllPixels = false;  // as in play
        m_own = std::make_unique<LongFrames>(gettid(), &OwnWork);
        m_library = std::make_unique<LongFrames>(FindThread("FEngine"), [] {
            constexpr double kCores = 8;
            const ThreadTimes times = ThreadTimes::SoFar();
            return times.renderer + times.pixels / kCores;
        });
    }
    void AfterFrame() override {
        // All frames are drawn while a screen comes or is new, and few later: a long play would take an hour.
        constexpr int kNewFrames = 90, kFramesForOne = 6;
        const std::string place = Place();
        m_own->EndFrame(place);
        if (m_isDrawn) m_drawnPlace = place;
        m_age = std::exchange(m_place, place) == place ? m_age + 1 : 0;
        const bool isComing = ScreenManager::Exists() && !ScreenManager::Get()->AllAssetsLoaded();
        m_isDrawn = isComing || (m_age < kNewFrames && !place.empty()) || m_age % kFramesForOne == 0;
        Renderer::SetDrawing(m_isDrawn);
        if (m_isDrawn && gpu::IsFrameDue()) m_library->EndFrame(m_drawnPlace);  // waits for the last one
    }
    void PrintLongest() const {
        m_own->PrintLongest("The game's own longest frames (aim: below 100 ms)");
        m_library->PrintLongest("The graphics library's longest frames, on eight cores (aim: below 100 ms)");
    }
    // Changes of scene have a loading screen before them, and don't count.
    virtual std::string Place() = 0;

    std::unique_ptr<LongFrames> m_own, m_library;

private:
    std::string m_place, m_drawnPlace;
    int m_age = 0;  // in frames
    bool m_isDrawn = true;
};

// Other programs lengthen most frames, but hardly the quickest ones, nor the time that the processors work.
// "TORVEX_ROWS=HUD,ShopScreen" measures these screens alone.
TEST_F(GameInAWindow, BenchmarkOfFramesInAWindow) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Open(1280, 720);
    Quality::drawsAllPixels = false;  // as in play
    Boot("mid");
    std::printf("%-22s %8s  %8s  %8s  %8s  %8s  %5s  %9s   (aim: 16.7 ms)\n", "milliseconds", "frame",
                "quickest", "own", "renderer", "pixels", "draws", "triangles");
    // A scene in which nothing moves is kept, so the hub is also swiped round.
    const std::pair<const char*, bool> screens[] = {{"CarScreen", false},     {"CarScreen", true},
                                                    {"ShopScreen", false},    {"WorldMapScreen", false},
                                                    {"WorldMapScreen", true}, {"HUD", false}};
    const std::string rows = std::getenv("TORVEX_ROWS") ? std::getenv("TORVEX_ROWS") : "";
    for (const auto& [screen, isSwiped] : screens) {
        if (!rows.empty() && rows.find(screen) == std::string::npos) continue;
        const auto swipe = [](WindowEvent::Kind kind, int frame) {
            Touches::Feed({kind, 1, Vector2(500 + 4 * frame, 360), ""});
        };
        Renderer::SetDrawing(false);
        Show(screen);
        if (std::string_view(screen) != "HUD") Run(20);  // until cameras and numbers have come to rest
        Renderer::SetDrawing(true);
        if (isSwiped) swipe(WindowEvent::Kind::PointerDown, 0);
        RunUntil([] { return false; }, 5);  // what is new goes to the graphics card
        Renderer::TakeStats();
        const ThreadTimes before = ThreadTimes::SoFar();
        // Single frames say little, as the game may be one ahead of the drawing.
        constexpr int kInARow = 5;
        double quickest = std::numeric_limits<double>::max();
        Stopwatch watch;
        for (int frame = 0; frame < 60; ++frame) {
            if (isSwiped) swipe(WindowEvent::Kind::PointerMoved, frame);
            App::RunFrame();
            if ((frame + 1) % kInARow != 0) continue;
            quickest = std::min(quickest, watch.Seconds() * 1000 / kInARow);
            watch.Restart();
        }
        if (isSwiped) swipe(WindowEvent::Kind::PointerUp, 60);
        const Renderer::Stats frames = Renderer::TakeStats();
        const ThreadTimes spent = ThreadTimes::SoFar() - before;
        std::printf("%-22s %8.1f  %8.1f  %8.1f  %8.1f  %8.1f  %5zu  %9zu\n",
                    (screen + std::string(isSwiped ? " swiped" : "")).c_str(), frames.milliseconds, quickest,
                    spent.own / frames.frames, spent.renderer / frames.frames, spent.pixels / frames.frames,
                    frames.draws, frames.triangles);
    }
}

class LongestFramesOfScreens : public LongestFrames {
protected:
    std::string Place() override { return m_opening; }
    std::string m_opening;
};

TEST_F(LongestFramesOfScreens, Benchmark) {
    Boot("mid");
    for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples()) {
        m_opening = "";
        Await(m_preview->Prepare(sample));
        m_opening = ScreenPreview::NameOf(sample);
        Await(m_preview->Open(sample));
    }
    PrintLongest();
}

class LongestFramesOfPlay : public LongestFrames {
protected:
    std::string Place() override {
        if (!ScreenManager::Exists() || Game::BootStage() != BootStageType::Done) return "";
        const ScreenManager& screens = *ScreenManager::Get();
        const bool isSameScene = std::exchange(m_scene, Scenes::Current()) == Scenes::Current();
        if (screens.IsCurrentScreen(ScreenNames::SplashScreen) || !isSameScene) return "";
        std::string place = Scenes::Current();
        for (const Ref<VantorScreenBase>& screen : {screens.CurrentScreen(), screens.CurrentPopup()})
            if (screen) place += ", " + screen->NameText();
        return place;
    }

private:
    std::string m_scene;
};

// A scripted player plays from the first start.
TEST_F(LongestFramesOfPlay, BenchmarkOfTwentyMinutes) {
    constexpr double kMinutes = 20;
    const Ref<ScriptedPlayer> player = ScriptedPlayer::Create();
    player->racesToDrive = std::numeric_limits<int>::max();
    Scenes::Load("Start");
    RunUntil(
        [&, end = Clock::RealTime() + kMinutes * 60] { return player->IsDone() || Clock::RealTime() > end; },
        std::numeric_limits<int>::max());
    PrintLongest();
    std::printf("%s", player->Report().c_str());
}

// From the tap on "Race" to its first picture. The loading screen first takes 0.65 s to appear and to clear the hub away,
// and the cars 0.25 s to settle on their springs.
TEST_F(GameInAWindow, BenchmarkOfTheWayIntoARace) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Clock::Start(false);  // as long as it really takes
    Open(1280, 720);
    Quality::drawsAllPixels = false;  // as in play
    Boot("mid");
    std::printf("%-28s %8s  %10s  %8s  %8s  %8s   (aim: 700 ms from the scene on)\n", "milliseconds",
                "from tap", "from scene", "own", "renderer", "pixels");
    for (const char* name : {"Road D Easy Money Easy 1", "Road D Easy Money Easy 1", "Road D Boss 1",
                             "Road C Boss 1", "Road B Boss 1"}) {
        Show("CarScreen");
        const Shared<RaceEventPayload> race = RaceEventPayload::ForRace(name);
        RaceController::SetRaceEventPayload(race);
        const std::string scene = race->RaceEvent()->TrackSceneName();
        const Stopwatch sinceTap;
        SplashScreenData::GoToScene(scene, SplashScreenData::RevealImageType::Daytime);
        EXPECT_TRUE(RunUntil([&] { return Scenes::Current() == scene; }));
        const Stopwatch sinceScene;
        const double own = OwnWork();
        const ThreadTimes before = ThreadTimes::SoFar();
        Renderer::TakeStats();
        // This camera films races alone. Once the game draws again, its picture is in the window.
        EXPECT_TRUE(RunUntil([seen = false]() mutable {
            return seen |= Renderer::TakeStats().cameras.contains("PostEffectsCamera");
        }));
        EXPECT_TRUE(
            RunUntil([frames = 0]() mutable { return (frames += Renderer::TakeStats().frames) > 0; }));
        const ThreadTimes spent = ThreadTimes::SoFar() - before;
        std::printf("%-28s %8.0f  %10.0f  %8.0f  %8.0f  %8.0f\n", name, sinceTap.Seconds() * 1000,
                    sinceScene.Seconds() * 1000, OwnWork() - own, spent.renderer, spent.pixels);
        Run(2);
    }
    Clock::Start(true);
}

}  // namespace
}  // namespace torvex::game
