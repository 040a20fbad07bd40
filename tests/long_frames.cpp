#include "long_frames.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <execinfo.h>
#include <signal.h>
#include <time.h>
#include <unistd.h>

#include <cstdlib>
#include <map>
#include <memory>

#include "core/list.h"
#include "engine/app/app.h"

namespace torvex {
namespace {

constexpr int kMostSamples = 64, kDeepest = 96;
struct Sample {
    void* addresses[kDeepest];
    int count;
};
Sample g_samples[kMostSamples];  // of this frame, taken at even intervals of its work
volatile int g_sampleCount = 0;
timer_t g_timer;
void Ignore(void*, const char*, int) {}
LongFrames* g_watching = nullptr;

void TakeSample(int) {
    if (g_sampleCount == kMostSamples) return;
    Sample& sample = g_samples[g_sampleCount];
    sample.count = backtrace(sample.addresses, kDeepest);
    g_sampleCount = g_sampleCount + 1;
}

void SetTimer(double milliseconds) {
    const timespec time{0, static_cast<long>(milliseconds * 1e6)};
    const itimerspec interval{time, time};
    timer_settime(g_timer, 0, &interval, nullptr);
}

// The names of the game's functions, the outermost first. What only passes calls on says nothing.
std::vector<std::string> CallsOf(const Sample& sample) {
    static backtrace_state* const program = backtrace_create_state(nullptr, 0, &Ignore, nullptr);
    const auto take = [](void* to, uintptr_t, const char*, int, const char* function) {
        if (!function) return 0;
        int status = 0;
        const std::unique_ptr<char, decltype(&std::free)> plain(
            abi::__cxa_demangle(function, nullptr, nullptr, &status), &std::free);
        std::string name = plain ? plain.get() : function;
        for (const std::string_view noise : {"torvex::", "game::", "(anonymous namespace)::"})
            for (size_t at; (at = name.find(noise)) != name.npos;) name.erase(at, noise.size());
        name.resize(std::min(name.find_first_of("(<"), name.size()));
        if (!name.starts_with("std::") && name != "Guard")
            static_cast<std::vector<std::string>*>(to)->push_back(name);
        return 0;
    };
    std::vector<std::string> calls;
    for (int i = 0; program && i < sample.count; ++i)
        backtrace_pcinfo(program, reinterpret_cast<uintptr_t>(sample.addresses[i]) - 1, take, &Ignore,
                         &calls);
    return {calls.rbegin(), calls.rend()};
}

// Follows the calls as long as most samples agree.
std::string MostOf(std::span<const Sample> samples) {
    std::vector<std::vector<std::string>> all = Map(samples, CallsOf);
    std::vector<std::string> way;
    for (size_t depth = 0;; ++depth) {
        std::map<std::string, size_t> next;
        for (const auto& calls : all)
            if (depth < calls.size()) ++next[calls[depth]];
        const auto most = std::ranges::max_element(next, {}, [](const auto& one) { return one.second; });
        if (most == next.end() || most->second * 2 <= samples.size()) break;
        way.push_back(most->first);
        std::erase_if(all,
                      [&](const auto& calls) { return depth >= calls.size() || calls[depth] != way.back(); });
    }
    constexpr size_t kShown = 5;
    return Join(std::vector(way.end() - static_cast<std::ptrdiff_t>(std::min(way.size(), kShown)), way.end()),
                " > ");
}

}  // namespace

double OwnWork() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

LongFrames::LongFrames(double milliseconds, std::function<std::string()> place)
    : m_least(milliseconds), m_place(std::move(place)), m_begin(OwnWork()) {
    backtrace(g_samples[0].addresses, kDeepest);  // loads what a signal may not load
    struct sigaction action {};
    action.sa_handler = &TakeSample;
    action.sa_flags = SA_RESTART;
    sigaction(SIGPROF, &action, nullptr);
    sigevent event{};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = SIGPROF;
    event._sigev_un._tid = gettid();
    timer_create(CLOCK_THREAD_CPUTIME_ID, &event, &g_timer);
    g_watching = this;
    [[maybe_unused]] static const bool isListening = (App::On(FrameStep::Pacing, -1,
                                                              [] {
                                                                  if (g_watching) g_watching->EndFrame();
                                                              }),
                                                      true);
}

LongFrames::~LongFrames() {
    g_watching = nullptr;
    timer_delete(g_timer);
}

void LongFrames::EndFrame() {
    SetTimer(0);
    const double milliseconds = OwnWork() - m_begin;
    m_lastPlace = m_place();
    if (milliseconds >= m_least && !m_lastPlace.empty())
        m_frames.push_back(
            {milliseconds, m_lastPlace, MostOf({g_samples, static_cast<size_t>(g_sampleCount)})});
    g_sampleCount = 0;
    m_begin = OwnWork();
    SetTimer(5);
}

std::vector<LongFrames::Frame> LongFrames::Longest(size_t count) const {
    std::vector<Frame> frames = m_frames;
    std::ranges::sort(frames, std::greater(), &Frame::milliseconds);
    frames.resize(std::min(frames.size(), count));
    return frames;
}

}  // namespace torvex
