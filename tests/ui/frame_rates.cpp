// How long frames take in a window; "./test --bench" prints it.
#include <time.h>

#include <cstdio>
#include <map>

#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/object/lifecycle.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "thread_times.h"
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
    std::printf("%-20s %8s  %8s  %8s  %8s  %8s  %5s  %9s   (aim: 33 ms)\n", "milliseconds", "frame",
                "quickest", "own", "renderer", "pixels", "draws", "triangles");
    for (const char* screen : {"CarScreen", "ShopScreen", "WorldMapScreen", "HUD"}) {
        Renderer::SetDrawing(false);
        Show(screen);
        Renderer::SetDrawing(true);
        RunUntil([] { return false; }, 5);  // what is new goes to the graphics card
        Renderer::TakeStats();
        const ThreadTimes before = ThreadTimes::SoFar();
        double quickest = std::numeric_limits<double>::max();
        for (int frame = 0; frame < 60; ++frame) {
            const Stopwatch watch;
            App::RunFrame();
            quickest = std::min(quickest, watch.Seconds() * 1000);
        }
        const Renderer::Stats frames = Renderer::TakeStats();
        const ThreadTimes spent = ThreadTimes::SoFar() - before;
        std::printf("%-20s %8.1f  %8.1f  %8.1f  %8.1f  %8.1f  %5zu  %9zu\n", screen, frames.milliseconds,
                    quickest, spent.own / frames.frames, spent.renderer / frames.frames,
                    spent.pixels / frames.frames, frames.draws, frames.triangles);
    }
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

// Milliseconds that the game's own thread has worked; waiting for other programs doesn't count.
double OwnWork() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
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

}  // namespace
}  // namespace torvex::game
