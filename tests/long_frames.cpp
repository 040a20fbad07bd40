/*
 * Samples the call stack of one thread with a timer that runs on that thread's own processor time,
 * and keeps the samples of the frames that took the most work. EndFrame stops the timer, ranks the
 * frame, empties the samples and starts the timer again, so the signal handler doesn't write while
 * they are copied. The stored samples are bare addresses; PrintLongest turns them into names and
 * prints the path of calls that most of them share.
 */
#include "long_frames.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <signal.h>
#include <time.h>
#include <ucontext.h>
#include <unistd.h>
#include <unwind.h>

#include <array>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <span>

#include "core/list.h"

namespace torvex {
namespace {

// At one sample in 5 ms this covers the first 320 ms of a frame's work; Take drops what comes
// later.
constexpr size_t kMostSamples = 64;
constexpr int kDeepest = 96;
struct Sample {
    void* addresses[kDeepest];
    int count;
};
void Ignore(void*, const char*, int) {}

// Demangling fails for a plain C name, which is then kept as it is. torvex::game::Car::Drive(int)
// becomes Car::Drive.
std::string PlainName(const char* function) {
    int status = 0;
    const std::unique_ptr<char, decltype(&std::free)> plain(
        abi::__cxa_demangle(function, nullptr, nullptr, &status), &std::free);
    std::string name = plain ? plain.get() : function;
    for (const std::string_view noise : {"torvex::", "game::", "(anonymous namespace)::"})
        for (size_t at; (at = name.find(noise)) != name.npos;) name.erase(at, noise.size());
    // The anonymous namespace has to be gone by now, or its bracket would cut the name short.
    // Where neither character occurs, min keeps the whole length.
    name.resize(std::min(name.find_first_of("(<"), name.size()));
    return name;
}

// The names of functions, the outermost first. What only passes calls on says nothing.
std::vector<std::string> CallsOf(const Sample& sample) {
    static backtrace_state* const program = backtrace_create_state(nullptr, 0, &Ignore, nullptr);
    std::vector<std::string> calls;
    // Called once for each function inlined at an address, so one address can add several names.
    // Returning 0 asks for the next one.
    const auto take = [](void* to, uintptr_t, const char*, int, const char* function) {
        if (function) static_cast<std::vector<std::string>*>(to)->push_back(PlainName(function));
        return 0;
    };
    for (int i = 0; program && i < sample.count; ++i) {
        const size_t known = calls.size();
        // A return address points behind the call, perhaps already into the next line or function.
        // One byte less lies within the call.
        backtrace_pcinfo(program, reinterpret_cast<uintptr_t>(sample.addresses[i]) - 1, take, &Ignore,
                         &calls);
        Dl_info info{};  // libraries without debug information
        if (calls.size() == known && dladdr(sample.addresses[i], &info) && info.dli_sname)
            calls.push_back(PlainName(info.dli_sname));
    }
    std::erase_if(calls, [](const std::string& name) {
        return name.starts_with("std::") || name.starts_with("LongFrames::") || name == "Guard";
    });
    // The stack was recorded from the innermost call outwards, so it is turned round.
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
        // Measured against all samples, not just those still on the way: of 10, 6 that agree go on
        // and 5 stop. Without samples the way stays empty.
        if (most == next.end() || most->second * 2 <= samples.size()) break;
        way.push_back(most->first);
        // Drops samples that went elsewhere, so that an equal name under another caller isn't
        // counted at the next depth.
        std::erase_if(all,
                      [&](const auto& calls) { return depth >= calls.size() || calls[depth] != way.back(); });
    }
    constexpr size_t kShown = 5;
    return Join(std::vector(way.end() - static_cast<std::ptrdiff_t>(std::min(way.size(), kShown)), way.end()),
                " > ");
}

// Takes no lock, unlike dladdr, so the signal handler can call it.
const link_map* LibraryOf(void* address) {
    dl_find_object found{};
    return _dl_find_object(address, &found) == 0 ? found.dlfo_link_map : nullptr;
}

// A thread that was stopped there may hold the lock of the heap or of the unwinder, which a sample needs, too.
bool MayHoldLocks(const ucontext_t& stopped) {
#ifdef __aarch64__
    const auto address = stopped.uc_mcontext.pc;
#else
    const auto address = stopped.uc_mcontext.gregs[REG_RIP];
#endif
    static const link_map *const heap = LibraryOf(reinterpret_cast<void*>(&malloc)),
                                 *const unwinder = LibraryOf(reinterpret_cast<void*>(&_Unwind_Backtrace));
    const link_map* const library = LibraryOf(reinterpret_cast<void*>(address));
    return library == heap || library == unwinder;
}

}  // namespace

// Of this frame, taken at even intervals of the thread's work.
struct LongFrames::Samples {
    std::array<Sample, kMostSamples> list;
    std::atomic<size_t> count = 0;
    timer_t timer{};

    explicit Samples(int thread) {
        backtrace(list[0].addresses, kDeepest);  // loads what a signal may not load
        // Fills the function's statics here, so that the handler finds them ready.
        MayHoldLocks({});
        struct sigaction action {};
        action.sa_sigaction = [](int, siginfo_t* info, void* context) {
            if (!MayHoldLocks(*static_cast<ucontext_t*>(context)))
                static_cast<Samples*>(info->si_value.sival_ptr)->Take();
        };
        action.sa_flags = SA_RESTART | SA_SIGINFO;
        sigaction(SIGPROF, &action, nullptr);
        sigevent event{};
        event.sigev_notify = SIGEV_THREAD_ID;
        event.sigev_signo = SIGPROF;
        // The handler is one for the whole process and finds its samples through this pointer, so
        // the object must not move.
        event.sigev_value.sival_ptr = this;
        event._sigev_un._tid = thread;
        // Linux packs the thread's id into that of its clock, so the timer runs on the watched
        // thread's work, whichever thread creates it.
        constexpr clockid_t kWorkOfThread = 6;
        timer_create((~thread << 3) | kWorkOfThread, &event, &timer);
    }
    ~Samples() { timer_delete(timer); }

    void Take() {
        if (count == kMostSamples) return;
        list[count].count = backtrace(list[count].addresses, kDeepest);
        ++count;
    }
    // Zero disarms the timer. Anything else must stay below 1000, as the nanoseconds have to be
    // less than a whole second.
    void SetTimer(double milliseconds) {
        const timespec time{0, static_cast<long>(milliseconds * 1e6)};
        const itimerspec interval{time, time};
        timer_settime(timer, 0, &interval, nullptr);
    }
};

struct LongFrames::Frame {
    double milliseconds;
    std::string place;
    std::vector<Sample> samples;
};

double OwnWork() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

// The timer stands still until the first EndFrame, so the work before that has a length but no
// samples.
LongFrames::LongFrames(int thread, std::function<double()> work)
    : m_work(std::move(work)), m_samples(std::make_unique<Samples>(thread)), m_begin(m_work()) {}
// Stands here because Samples and Frame are incomplete types in the header.
LongFrames::~LongFrames() = default;

void LongFrames::EndFrame(const std::string& place) {
    constexpr size_t kKept = 20;
    constexpr double kBetweenSamples = 5;
    m_samples->SetTimer(0);
    const double milliseconds = m_work() - m_begin;
    if (!place.empty() && (m_longest.size() < kKept || milliseconds > m_longest.back().milliseconds)) {
        if (m_longest.size() == kKept) m_longest.pop_back();
        const auto first = m_samples->list.begin();
        Frame frame{milliseconds, place, {first, first + static_cast<std::ptrdiff_t>(m_samples->count)}};
        // The list goes from long to short, and equals keep their order: 20 goes into 30, 20, 10
        // behind the other 20.
        m_longest.insert(
            std::ranges::upper_bound(m_longest, milliseconds, std::greater(), &Frame::milliseconds),
            std::move(frame));
    }
    m_samples->count = 0;
    // Read again, so that storing the frame isn't charged to the next one.
    m_begin = m_work();
    m_samples->SetTimer(kBetweenSamples);
}

void LongFrames::PrintLongest(const char* title) const {
    std::printf("%s\n", title);
    for (const Frame& frame : m_longest)
        std::printf("%6.1f ms  %s: %s\n", frame.milliseconds, frame.place.c_str(),
                    MostOf(frame.samples).c_str());
}

}  // namespace torvex
