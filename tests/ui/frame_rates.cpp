// How long frames of the hub, the map and a race take in a window; "./test --bench" prints it.
#include <cstdio>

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

}  // namespace
}  // namespace torvex::game
