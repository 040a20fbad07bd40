// How long frames of the hub, the map and a race take in a window; "./test --bench" prints it.
#include <cstdio>

#include "engine/app/window.h"
#include "engine/render/renderer.h"
#include "thread_times.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// Other programs lengthen a frame, but not the time that the processors work for it.
TEST_F(SampleGame, BenchmarkOfFramesInAWindow) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Window::Open("Benchmark", 1280, 720);
    Renderer::Start();
    Boot("mid");
    std::printf("%-20s %9s  %9s  %8s  %8s  %5s  %9s   (aim: 33 ms)\n", "", "frame", "own", "renderer",
                "pixels", "draws", "triangles");
    for (const char* screen : {"CarScreen", "ShopScreen", "WorldMapScreen", "HUD"}) {
        Show(screen);
        Renderer::TakeStats();
        const ThreadTimes before = ThreadTimes::SoFar();
        RunUntil([] { return false; }, 60);
        const Renderer::Stats frames = Renderer::TakeStats();
        const ThreadTimes spent = ThreadTimes::SoFar() - before;
        std::printf("%-20s %6.1f ms  %6.1f ms  %5.1f ms  %5.1f ms  %5zu  %9zu\n", screen, frames.milliseconds,
                    spent.own / frames.frames, spent.renderer / frames.frames, spent.pixels / frames.frames,
                    frames.draws, frames.triangles);
    }
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    Renderer::Stop();
    Window::Close();
}

}  // namespace
}  // namespace torvex::game
