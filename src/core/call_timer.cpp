/*
 * Keeps one clock, one tree of timings and one stack of those still open. The first Start restarts
 * the clock, Push and Pop walk the tree and note spans on that clock, and the last Stop writes the
 * report and resets the tree. Timings have to be closed, innermost first, before Stop or Pause.
 * The scope classes at the end make these pairs of calls by themselves.
 */
#include "core/call_timer.h"

#include <chrono>

#include "core/list.h"
#include "core/time_text.h"

namespace torvex {
namespace {

int64_t SteadyTicks() {
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, CallTimer::kFrequency>>;
    return std::chrono::duration_cast<Ticks>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Can be stopped and go on.
class MasterClock {
public:
    int64_t (*now)() = SteadyTicks;

    // The sum of the finished stretches, and the one that still runs.
    int64_t Ticks() const { return m_ticks + (m_isRunning ? now() - m_since : 0); }
    void Restart() {
        m_ticks = 0;
        m_isRunning = false;
        Continue();
    }
    void Continue() {
        m_since = now();
        m_isRunning = true;
    }
    void Stop() {
        // Read before the flag falls, or the running stretch would be lost. A second Stop changes
        // nothing, so a paused measurement can be ended as it is.
        m_ticks = Ticks();
        m_isRunning = false;
    }

private:
    int64_t m_ticks = 0, m_since = 0;
    bool m_isRunning = false;
};

MasterClock Master;
TimingsDict AllTimings;
// These point into the tree, which may grow meanwhile: TimingsDict holds its entries by
// unique_ptr, so they don't move.
std::vector<Timings*> CurrentTimings;  // the innermost one last
std::string Name;                      // of the latest start

std::string OpenTimings() { return Item(std::ssize(CurrentTimings), "timing"); }

// The place where the next timing of this name belongs.
Timings& Place(std::string_view name) {
    // One name under two parents makes two separate timings.
    return CurrentTimings.empty() ? AllTimings.Get(name) : CurrentTimings.back()->Children.Get(name);
}

DateTime UtcNow() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return DateTime::FromUnixSeconds(std::chrono::duration<double>(now).count());
}

void LogFailure(const std::exception& error, const char* what) {
    Debug::LogException(error, "at the end of {0}", what);
}

}  // namespace

// ---------------------------------------------------------------- measurements

int64_t CallTimer::ElapsedTicks() { return Master.Ticks(); }

// Not for use during a measurement: the moment it began would be from one clock and the end from
// another.
void CallTimer::SetClock(int64_t (*now)()) { Master.now = now ? now : SteadyTicks; }

void CallTimer::Start(Topic topic, std::string_view name, bool quiet) {
    // Set first, as the messages below go to this topic. The topic and name of the latest start
    // also count for the report, even if it only joined.
    s_topic = topic;
    if (Running()) {
        const std::string others = s_currentStarts == 1 ? "" : " and " + Item(s_currentStarts - 1, "other");
        Warn("Combining CallTimer for {0} with timing for {1}{2}", Quote(name), Quote(Name), others);
    } else {
        const std::string what = name.empty() ? "" : " for \"" + std::string(name) + "\"";
        if (!quiet) Info("CallTimer starting to gather timing information{0}...", what);
        Master.Restart();
    }
    Name = name;
    ++s_currentStarts;
}

int64_t CallTimer::Stop() {
    // Written with its namespace, because inside CallTimer the plain name is the logging function.
    if (!Running()) throw torvex::Error("Trying to stop CallTimer, but it's not running");
    // After two starts, the first Stop only gives the time so far; the second one ends the
    // measurement.
    if (s_currentStarts > 1) {
        --s_currentStarts;
        Warn("CallTimer still running - waiting for {0} to finish", Item(s_currentStarts, "other timing"));
        return Master.Ticks();
    }
    // Thrown before the count of starts changes: the measurement goes on and can be stopped once
    // the timing is popped.
    if (!CurrentTimings.empty())
        throw torvex::Error(Format("Trying to stop CallTimer with {0} in progress, topmost: {1}",
                                   OpenTimings(), CurrentTimings.back()->Name));
    s_currentStarts = 0;
    return EndMeasurement();
}

int64_t CallTimer::EndMeasurement() {
    // The clock stands still first, so that writing the report doesn't count.
    Master.Stop();
    s_isPaused = false;
    const int64_t overall = Master.Ticks();
    if (s_topic == Topic::_ || LogTopics::Enabled(s_topic)) LogTimings(overall);
    // Also when the topic is off and nothing was logged, or the next measurement would include
    // these timings.
    AllTimings.Reset();
    return overall;
}

void CallTimer::ForceStop(std::string_view reason) {
    if (!Running()) return;
    std::vector<std::string> names;
    for (; !CurrentTimings.empty(); CurrentTimings.pop_back()) {
        AddFirst(names, CurrentTimings.back()->Name);
        // Open timings end now, so the report has their time up to this point.
        CurrentTimings.back()->Stop();
    }
    Warn("Forcibliy stopping call timing at a depth of {0} due to {1}:\n{2}", names.size(), reason,
         Join(names, " → "));
    s_currentStarts = 0;
    EndMeasurement();
}

void CallTimer::Pause() {
    if (!Running()) return;
    if (s_isPaused) throw torvex::Error("Trying to pause CallTimer, but it's already paused");
    // Push and Pop do nothing during a pause, so a timing left open could miss its Pop and stay on
    // the stack.
    if (!CurrentTimings.empty())
        throw torvex::Error(Format("Trying to pause CallTimer with {0} in progress", OpenTimings()));
    Master.Stop();
    s_isPaused = true;
}

void CallTimer::Unpause() {
    if (!Running()) return;
    if (!s_isPaused) throw torvex::Error("Trying to unpause CallTimer, but it's not paused");
    Master.Continue();
    s_isPaused = false;
}

// ---------------------------------------------------------------- timings

void CallTimer::Push(std::string_view name) {
    if (!Running() || s_isPaused) return;
    CurrentTimings.push_back(&Place(name));
    CurrentTimings.back()->Start();
}

void CallTimer::Pop(std::string_view name) {
    if (Running() && !s_isPaused) StrictPop(name);
}

Timings& CallTimer::StrictPop(std::string_view name) {
    if (CurrentTimings.empty())
        throw torvex::Error(Format("Trying to pop {0}, but the timing stack is empty", Quote(name)));
    // Off the stack and stopped before the names are compared, so that ForceStop doesn't stop it a
    // second time.
    Timings& popped = *TakeLast(CurrentTimings);
    popped.Stop();
    if (popped.Name == name) return popped;

    std::vector<std::string> open;
    // Collected now, as ForceStop empties the stack.
    for (const Timings* timings : CurrentTimings) AddFirst(open, timings->Name);
    ForceStop("mismatched timing names");
    throw torvex::Error(Format("Finished timing {0}, but {1} is the current timing ({2})", Quote(name),
                               Quote(popped.Name), QuoteJoin(open, " → ")));
}

void CallTimer::PopRename(std::string_view oldName, std::string_view newName) {
    if (!Running()) return;
    Timings& popped = StrictPop(oldName);
    // The old timing is off the stack, so the new name is placed beside it, under the same parent.
    // Only what began with the span just ended moves; earlier spans keep the old name.
    popped.MoveTo(Place(newName), popped.Times.back().Start);
}

// One start is enough: a timing of the same name inside this one is a child with a start of its
// own.
void Timings::Start() { StartTicks = Master.Ticks(); }
void Timings::Stop() { Times.push_back({StartTicks, Master.Ticks()}); }

// ---------------------------------------------------------------- scopes

ScopedTimer::ScopedTimer(ShowFileLine showFileLine, std::source_location caller)
    : m_isOpen(CallTimer::Running()) {
    if (!m_isOpen) return;
    m_name = FunctionName(caller) + "()";
    const std::string_view file = caller.file_name();
    // Without a slash, npos + 1 is 0 and the whole file name stays.
    if (showFileLine) m_name = Format("{0}:{1}:{2}", file.substr(file.rfind('/') + 1), caller.line(), m_name);
    CallTimer::Push(m_name);
}

void ScopedTimer::Dispose() {
    // The flag falls before Pop, which may throw, so the destructor doesn't pop again after a
    // failed Dispose.
    if (std::exchange(m_isOpen, false)) CallTimer::Pop(m_name);
}

ScopedTimer::~ScopedTimer() {
    // An exception that leaves a destructor ends the program, so it is logged instead.
    try {
        Dispose();
    } catch (const std::exception& error) {
        LogFailure(error, "a timing");
    }
}

void CallTimerInvoke::Dispose() {
    if (std::exchange(m_isOpen, false)) CallTimer::Stop();
}

CallTimerInvoke::~CallTimerInvoke() {
    try {
        Dispose();
    } catch (const std::exception& error) {
        LogFailure(error, "a measurement");
    }
}

// ---------------------------------------------------------------- the report

void CallTimer::LogTimings(int64_t overall) {
    const std::string time = ToIso8601Milli(UtcNow()),
                      duration = StopwatchExtensions::Time(static_cast<double>(overall) / kFrequency);
    if (AllTimings.IsEmpty()) return Info("No timings were collected at {0} after {1}", time, duration);

    // The first line has no prefix of its own, because Info puts one before the whole text.
    std::vector<std::string> lines{Format("CallTimer timings collected at {0} after {1}{2}:", time, duration,
                                          Name.empty() ? "" : " for \"" + Name + "\""),
                                   LogPrefix};
    AllTimings.LogStats(overall, [&](const std::string& line) { lines.push_back(Message("  " + line)); });
    lines.emplace_back(LogPrefix);
    Info(Join(lines, "\n"));
}

}  // namespace torvex
