/*
 * Runs the game's frames from start to exit. Systems put their work into one sorted list per step,
 * and each frame walks those lists in a fixed order, with component callbacks, routines and posted
 * work in between. The loop goes on until an exit code is stored, then notifies the components and
 * destroys both node trees.
 */
#include "engine/app/app.h"

#include <thread>
#include "engine/app/clock.h"
#include "engine/app/main_thread.h"
#include "engine/object/lifecycle.h"
#include "engine/object/scene.h"

namespace torvex {
namespace {

struct Work {
    int order;
    std::function<void()> run;
};
// Indexed by the step's value. The size comes from EndOfFrame, so that has to stay the last step.
std::array<std::vector<Work>, static_cast<size_t>(FrameStep::EndOfFrame) + 1> g_work;
std::optional<int> g_exitCode;
bool g_isPaused = false, g_isFocused = true;
int g_targetFrameRate = 0;

// The list is walked in place: work must not call App::On for the step that is running, since the
// insertion would invalidate this loop.
void Do(FrameStep step) {
    for (const Work& work : g_work[static_cast<size_t>(step)])
        Guard(nullptr, "a step of the frame", work.run);
}

// Between the two SetInFixedStep calls, Clock::Step and Clock::Time give fixed values, so all work
// in here has to stay inside the pair.
void RunFixedStep() {
    Clock::SetInFixedStep(true);
    Do(FrameStep::BeforeFixed);
    Lifecycle::Run(Component::kFixedUpdate, &Component::OnFixedUpdate);
    Do(FrameStep::Physics);
    Routines::Run(RoutinePhase::FixedStep);
    Clock::SetInFixedStep(false);
}

}  // namespace

void App::On(FrameStep step, int order, std::function<void()> work) {
    auto& list = g_work[static_cast<size_t>(step)];
    // upper_bound lands behind equal orders, so work of the same order runs as it was added: a new
    // 10 in 0, 10, 20 goes before the 20.
    const auto place = std::upper_bound(list.begin(), list.end(), order,
                                        [](int o, const Work& other) { return o < other.order; });
    list.insert(place, {order, std::move(work)});
}

void App::RunFrame() {
    Do(FrameStep::Pacing);
    Clock::BeginFrame();
    Do(FrameStep::Outside);
    MainThread::RunPosted();

    Lifecycle::RunStarts();
    // The count is taken once, because each step moves the fixed time that it is computed from.
    for (int steps = Clock::TakeFixedSteps(); steps > 0; --steps) RunFixedStep();
    Do(FrameStep::AfterFixed);
    Lifecycle::RunStarts();

    Lifecycle::Run(Component::kUpdate, &Component::OnUpdate);
    Routines::Run(RoutinePhase::Frame);
    Do(FrameStep::Animation);
    Lifecycle::Run(Component::kLateUpdate, &Component::OnLateUpdate);
    Do(FrameStep::VirtualCameras);
    Do(FrameStep::Layout);
    Do(FrameStep::Drawing);
    Routines::Run(RoutinePhase::EndOfFrame);
    Do(FrameStep::EndOfFrame);

    Lifecycle::EndFrame();
    Scenes::ApplyPendingChange();
}

void App::SetTargetFrameRate(int framesPerSecond) { g_targetFrameRate = framesPerSecond; }
int App::TargetFrameRate() { return g_targetFrameRate; }

int App::Run() {
    for (auto due = std::chrono::steady_clock::now(); !g_exitCode;) {
        RunFrame();
        // With a rate of 50, each frame gets 20 ms: one that took 12 sleeps for 8, one that took
        // 27 doesn't sleep, and the next is due 20 ms after that.
        if (g_targetFrameRate == 0 || Clock::IsHeadless()) continue;
        // A frame that came late is not made up for.
        due = std::max(due + std::chrono::microseconds(1'000'000 / g_targetFrameRate),
                       std::chrono::steady_clock::now());
        std::this_thread::sleep_until(due);
    }
    // Components hear of the end while their nodes still exist. The last EndFrame is needed
    // because no further frame will call it.
    Lifecycle::NotifyAll(Component::kAppQuit, [](Component& component) { component.OnAppQuit(); });
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
    Lifecycle::EndFrame();
    return *g_exitCode;
}

void App::Quit(int exitCode) {
    // The first code wins: Quit(3) and then Quit() still ends with 3. The current frame runs to
    // its end.
    if (!g_exitCode) g_exitCode = exitCode;
}

void App::SetPaused(bool isPaused) {
    if (g_isPaused == isPaused) return;
    g_isPaused = isPaused;
    Lifecycle::NotifyAll(Component::kAppPause, [&](Component& component) { component.OnAppPause(isPaused); });
}
bool App::IsPaused() { return g_isPaused; }
void App::SetFocused(bool isFocused) { g_isFocused = isFocused; }
bool App::IsFocused() { return g_isFocused; }
void App::NotifyLowMemory() {
    Lifecycle::NotifyAll(Component::kLowMemory, [](Component& component) { component.OnLowMemory(); });
}

}  // namespace torvex
