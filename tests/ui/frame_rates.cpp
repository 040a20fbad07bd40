// How long frames take in a window; "./test --bench" prints it.
#include <cstdio>
#include <map>
#include <ranges>

#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/input/touches.h"
#include "engine/object/lifecycle.h"
#include "engine/object/scene.h"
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

// Other programs lengthen most frames, but hardly the quickest one, nor the time that the processors work.
TEST_F(SampleGame, BenchmarkOfFramesInAWindow) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Window::Open("Benchmark", 1280, 720);
    Renderer::Start();
    Quality::drawsAllPixels = false;  // as in play
    Boot("mid");
    std::printf("%-22s %8s  %8s  %8s  %8s  %8s  %5s  %9s   (aim: 16.7 ms)\n", "milliseconds", "frame",
                "quickest", "own", "renderer", "pixels", "draws", "triangles");
    // A scene in which nothing moves is kept, so the hub is also swiped round.
    const std::pair<const char*, bool> screens[] = {{"CarScreen", false},     {"CarScreen", true},
                                                    {"ShopScreen", false},    {"WorldMapScreen", false},
                                                    {"WorldMapScreen", true}, {"HUD", false}};
    for (const auto& [screen, isSwiped] : screens) {
        const auto swipe = [](WindowEvent::Kind kind, int frame) {
            Touches::Feed({kind, 1, Vector2(500 + 4 * frame, 360), ""});
        };
        Renderer::SetDrawing(false);
        Show(screen);
        Renderer::SetDrawing(true);
        if (isSwiped) swipe(WindowEvent::Kind::PointerDown, 0);
        RunUntil([] { return false; }, 5);  // what is new goes to the graphics card
        Renderer::TakeStats();
        const ThreadTimes before = ThreadTimes::SoFar();
        double quickest = std::numeric_limits<double>::max();
        for (int frame = 0; frame < 60; ++frame) {
            if (isSwiped) swipe(WindowEvent::Kind::PointerMoved, frame);
            const Stopwatch watch;
            App::RunFrame();
            quickest = std::min(quickest, watch.Seconds() * 1000);
        }
        if (isSwiped) swipe(WindowEvent::Kind::PointerUp, 60);
        const Renderer::Stats frames = Renderer::TakeStats();
        const ThreadTimes spent = ThreadTimes::SoFar() - before;
        std::printf("%-22s %8.1f  %8.1f  %8.1f  %8.1f  %8.1f  %5zu  %9zu\n",
                    (screen + std::string(isSwiped ? " swiped" : "")).c_str(), frames.milliseconds, quickest,
                    spent.own / frames.frames, spent.renderer / frames.frames, spent.pixels / frames.frames,
                    frames.draws, frames.triangles);
    }
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

// Opens all screens one after the other. Scenes are changed before, and don't count.
TEST_F(SampleGame, BenchmarkOfTheLongestFrames) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Window::Open("Benchmark", 320, 180);  // pixels take long, and don't count
    Renderer::Start();
    Boot("mid");
    static double begin, longest;  // the frame's steps outlive this test
    begin = OwnWork();
    App::On(FrameStep::Pacing, -1, [] {
        const double now = OwnWork();
        longest = std::max(longest, now - std::exchange(begin, now));
    });
    std::multimap<double, std::string> frames;
    for (const ScreenPreview::Sample& sample : ScreenPreview::AllSamples()) {
        Renderer::SetDrawing(false);
        Await(m_preview->Prepare(sample));
        Renderer::SetDrawing(true);
        longest = 0;
        Await(m_preview->Open(sample));
        frames.emplace(longest, ScreenPreview::NameOf(sample));
    }
    std::printf("The longest frames while a screen opens, without pixels (aim: below 100 ms)\n");
    int count = 0;
    for (auto frame = frames.rbegin(); frame != frames.rend() && count < 12; ++frame, ++count)
        std::printf("%6.1f ms  %s\n", frame->first, frame->second.c_str());
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

// Where the player is, for what takes long there. Changes of scene have a loading screen before them.
std::string Place() {
    if (!ScreenManager::Exists() || Game::BootStage() != BootStageType::Done) return "";
    const ScreenManager& screens = *ScreenManager::Get();
    static std::string last;
    const bool isSameScene = std::exchange(last, Scenes::Current()) == Scenes::Current();
    if (screens.IsScreenOpen(ScreenNames::SplashScreen) || !isSameScene) return "";
    std::string place = Format("{0:F0} s, {1}", Clock::RealTime(), Scenes::Current());
    for (const Ref<VantorScreenBase>& screen : {screens.CurrentScreen(), screens.CurrentPopup()})
        if (screen) place += ", " + screen->NameText();
    return place;
}

// A scripted player plays from the first start. What the graphics library does for a picture is shown apart: shaders,
// textures and skies that are new.
TEST_F(SampleGame, BenchmarkOfTwentyMinutesOfPlay) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr double kMinutes = 20;
    Window::Open("Benchmark", 320, 180);
    Renderer::Start();
    const Ref<ScriptedPlayer> player = ScriptedPlayer::Create();
    player->racesToDrive = std::numeric_limits<int>::max();
    LongFrames frames(20, &Place);
    Scenes::Load("Start");
    std::multimap<double, std::string, std::greater<>> pictures;
    auto notePicture = [&, place = std::string(), before = ThreadTimes::SoFar()]() mutable {
        constexpr double kCores = 8;
        const ThreadTimes now = ThreadTimes::SoFar(), spent = now - std::exchange(before, now);
        if (!place.empty() && !frames.Place().empty())
            pictures.emplace(spent.renderer + spent.pixels / kCores, place);
        place = frames.Place();
    };
    constexpr int64_t kFramesForPicture = 6;  // else the pixels would take an hour
    RunUntil(
        [&, end = Clock::RealTime() + kMinutes * 60] {
            const bool isDrawn = Clock::Frame() % kFramesForPicture == 0;
            Renderer::SetDrawing(isDrawn);
            if (isDrawn) notePicture();
            return player->IsDone() || Clock::RealTime() > end;
        },
        std::numeric_limits<int>::max());
    std::printf("The longest frames in %.0f minutes of play, without changes of scene (aim: below 100 ms)\n",
                kMinutes);
    for (const LongFrames::Frame& frame : frames.Longest(20))
        std::printf("%6.1f ms  %s: %s\n", frame.milliseconds, frame.place.c_str(), frame.calls.c_str());
    std::printf(
        "The most that the graphics library did from one picture to the next, %d frames later, on eight "
        "cores\n",
        static_cast<int>(kFramesForPicture));
    for (const auto& [milliseconds, place] : pictures | std::views::take(20))
        std::printf("%6.1f ms  %s\n", milliseconds, place.c_str());
    std::printf("%s", player->Report().c_str());
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

// From the tap on "Race" to its first picture. The loading screen first takes 0.65 s to appear and to clear the hub away,
// and the cars 0.25 s to settle on their springs.
TEST_F(SampleGame, BenchmarkOfTheWayIntoARace) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Clock::Start(false);  // as long as it really takes
    Window::Open("Benchmark", 1280, 720);
    Renderer::Start();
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
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
    Clock::Start(true);
}

}  // namespace
}  // namespace torvex::game
