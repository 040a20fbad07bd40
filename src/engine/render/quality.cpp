#include "engine/render/quality.h"

#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/app/window.h"

namespace torvex {
namespace {

// clang-format off
constexpr QualityLevel kSettings[Quality::kLevels] = {
    // scale shadows samples  edges  bloom  contact  plain  sky   mirror     particles, detail
    {0.5f,   0,      1,       false, false, false,   true,  512,  64,  32,   500,  0.5f},
    {0.75f,  1024,   1,       true,  false, false,   false, 512,  128, 64,   1500, 0.7f},
    {1,      2048,   1,       true,  true,  false,   false, 1024, 256, 256,  4000, 1},
    {1,      4096,   4,       true,  true,  true,    false, 1024, 256, 1024, 8000, 1.4f},
};
// clang-format on
int g_level = Quality::kLevels - 1;

// Shares of the window's width and height. Between them nothing is won, as the enlarging costs time, too.
constexpr float kShares[] = {1, 0.75f, 0.5f};
constexpr float kFewestLines = 540;  // with fewer of them all edges show stairs
struct Pace {
    size_t share = 0;
    int frames = 0, late = 0;  // of the last seconds
    double lateSeconds = 0;
    int timely = 0;      // frames without trouble
    int patience = 900;  // so many of them, and more pixels are tried
    bool isTrial = false;
};
Pace g_pace;
double g_draggedUntil = 0;  // real time

}  // namespace

int Quality::Level() { return g_level; }
void Quality::SetLevel(int level) {
    g_level = std::clamp(level, 0, kLevels - 1);
    g_pace = {};
    while (kShares[g_pace.share] > Current().sceneScale) ++g_pace.share;
}
const QualityLevel& Quality::Current() { return kSettings[g_level]; }

float Quality::SceneScale(int windowLines) {
    if (drawsAllPixels) return 1;
    const float lines = static_cast<float>(windowLines) * screenScale;
    const float share = std::clamp(kFewestLines / lines, kShares[g_pace.share], 1.0f);
    constexpr float kWhileDragged = 0.8f;
    return (share < 1 && Clock::RealTime() < g_draggedUntil ? share * kWhileDragged : share) * screenScale;
}

void Quality::NoteDrag() {
    constexpr double kRunsOut = 1.5;  // seconds that the camera swings on
    g_draggedUntil = Clock::RealTime() + kRunsOut;
}

void Quality::NoteFrame(double seconds) {
    constexpr int kFramesPerSecond = 60;  // without a target
    const int wanted = App::TargetFrameRate() > 0 ? App::TargetFrameRate() : kFramesPerSecond;
    const double tooLong = 1.1 / std::min(wanted, Window::RefreshRate());
    constexpr int kEnoughToTell = 60, kLongestPatience = 20'000;
    constexpr double kTooLate = 4, kLongestStall = 0.5;  // a single stall says little
    Pace& pace = g_pace;
    if (seconds > tooLong) {
        ++pace.late;
        pace.lateSeconds += std::min(seconds, kLongestStall);
    }
    if (++pace.frames < kEnoughToTell && pace.lateSeconds < kTooLate) return;

    pace.timely = pace.late * 20 > pace.frames ? 0 : pace.timely + pace.frames;
    const bool isTrial = std::exchange(pace.isTrial, false), isSlow = pace.late * 2 > pace.frames;
    pace.frames = pace.late = 0;
    pace.lateSeconds = 0;
    if (isSlow && pace.share + 1 < std::size(kShares)) {
        ++pace.share;
        if (isTrial) pace.patience = std::min(pace.patience * 2, kLongestPatience);
    } else if (pace.share > 0 && pace.timely >= pace.patience) {
        --pace.share;
        pace.timely = 0;
        pace.isTrial = true;
    }
}

}  // namespace torvex
