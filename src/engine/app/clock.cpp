/*
 * Holds all of the game's time in one state that moves once per frame. BeginFrame measures the
 * frame, or takes a constant length when headless, and derives real, unscaled and game time from
 * it. Fixed time follows behind game time: TakeFixedSteps tells how many steps it lacks, and each
 * SetInFixedStep(true) adds one. Start resets the state, so it belongs before the first frame.
 */
#include "engine/app/clock.h"

#include <time.h>

#include <chrono>
#include <condition_variable>
#include <mutex>

#include "core/debug.h"
#include "engine/app/other_day.h"

namespace torvex {
namespace {

// Also counts the time for which the computer sleeps: whoever opens it again finds fuel, upgrades and events as they
// are by then.
struct Steady {
    using duration = std::chrono::nanoseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<Steady>;
    static time_point now() {
        timespec time{};
        clock_gettime(CLOCK_BOOTTIME, &time);
        return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
    }
};

struct State {
    bool headless = false;
    int64_t frame = 0;
    float scale = 1, step = 0, unscaledStep = 0;
    double time = 0, realTime = 0;
    double fixedTime = 0;  // game time that fixed steps have covered
    bool inFixedStep = false;
    Steady::time_point last = Steady::now();
    double startUtc = 0;  // Unix seconds
};
State g_clock;

struct Holds {
    std::mutex lock;
    std::condition_variable areOver;
    int count = 0;
};
Holds& g_holds = *new Holds;  // threads may outlive it otherwise

// Lies outside State so that Start doesn't lose a day that was set before it.
double g_secondsAhead = 0;

double SystemUtc() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count() +
           g_secondsAhead;
}

}  // namespace

int64_t Clock::Frame() { return g_clock.frame; }
float Clock::Step() { return g_clock.inFixedStep ? kFixedStep : g_clock.step; }
double Clock::Time() { return g_clock.inFixedStep ? g_clock.fixedTime : g_clock.time; }
float Clock::FixedFraction() {
    // With game time at 0.05 and fixed time at 0.04 this is 0.5. The clamp also covers fixed time
    // that rounding has put slightly ahead.
    return static_cast<float>(std::clamp((g_clock.time - g_clock.fixedTime) / kFixedStep, 0.0, 1.0));
}
float Clock::UnscaledStep() { return g_clock.unscaledStep; }
double Clock::RealTime() { return g_clock.realTime; }
float Clock::Scale() { return g_clock.scale; }
void Clock::SetScale(float scale) { g_clock.scale = std::max(0.0f, scale); }
bool Clock::IsHeadless() { return g_clock.headless; }

DateTime Clock::UtcNow() {
    return DateTime::FromUnixSeconds(g_clock.headless ? g_clock.startUtc + g_clock.realTime : SystemUtc());
}

void OtherDay::Set(const DateTime& date) {
    // UtcNow already contains the earlier shift, so only the difference is added: with a window,
    // 100 seconds ahead and then 50 ahead leaves 50.
    g_secondsAhead += (date - Clock::UtcNow()).TotalSeconds();
    // Chosen so that startUtc plus realTime gives the shifted system time at this moment.
    g_clock.startUtc = SystemUtc() - g_clock.realTime;
}
double OtherDay::SecondsAhead() { return g_secondsAhead; }

Clock::Hold::Hold() {
    const std::lock_guard guard(g_holds.lock);
    ++g_holds.count;
}
Clock::Hold::~Hold() {
    const std::lock_guard guard(g_holds.lock);
    if (--g_holds.count == 0) g_holds.areOver.notify_all();
}
bool Clock::IsHeld() {
    const std::lock_guard guard(g_holds.lock);
    return g_holds.count > 0;
}

void Clock::Start(bool headless) {
    g_clock = {};
    g_clock.headless = headless;
    g_clock.startUtc = SystemUtc();
    Debug::SetFrameSource(&Clock::Frame);
}

void Clock::BeginFrame() {
    float length = kHeadlessFrame;
    if (!g_clock.headless) {
        const auto now = Steady::now();
        length = std::chrono::duration<float>(now - g_clock.last).count();
        g_clock.last = now;
    } else {
        std::unique_lock guard(g_holds.lock);
        // What remains of the frame in true time: 0.01 s after the last one, a held clock waits up
        // to 0.03 s. Without a hold the condition is true at once and nothing waits.
        const auto left = std::chrono::duration<float>(length) - (Steady::now() - g_clock.last);
        g_holds.areOver.wait_for(guard, left, [] { return g_holds.count == 0; });
        g_clock.last = Steady::now();
    }

    ++g_clock.frame;
    constexpr float kShortest = 0.0001f, kLongest = 60;  // nothing on the screen goes on through a night
    // After a stall of 100 s, unscaled time moves by 60, real time by the full 100 and game time
    // by 0.0667 at scale 1.
    g_clock.unscaledStep = std::clamp(length, kShortest, kLongest);
    g_clock.realTime += std::max(length, kShortest);
    g_clock.step = std::min(g_clock.unscaledStep, kLongestStep) * g_clock.scale;
    g_clock.time += g_clock.step;
}

// With game time at 0.07 and fixed time at 0.04, one step is due; the remaining 0.01 stays for
// later frames.
int Clock::TakeFixedSteps() {
    if (g_clock.scale == 0) return 0;
    // The small share keeps a step from slipping into the next frame by rounding.
    const int due = static_cast<int>((g_clock.time - g_clock.fixedTime) / kFixedStep + 1e-4);
    return std::max(due, 0);
}

void Clock::SetInFixedStep(bool inside) {
    // Moves on entering, so the first step already reads 0.02 as its time.
    if (inside) g_clock.fixedTime += kFixedStep;
    g_clock.inFixedStep = inside;
}

// Kept as plain nanoseconds, so the header doesn't need the Steady type.
void Stopwatch::Restart() { m_start = Steady::now().time_since_epoch().count(); }
double Stopwatch::Seconds() const {
    return std::chrono::duration<double>(Steady::duration(Steady::now().time_since_epoch().count() - m_start))
        .count();
}

}  // namespace torvex
