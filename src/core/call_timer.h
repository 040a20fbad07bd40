// Measures for developers where time goes. While a measurement runs, named pieces of code are timed and may lie in each
// other; its end writes a table to the log.
//
//     const CallTimerInvoke measurement = CallTimer::Invoke(Topic::Cars, "Loading {0}", track);
//     const ScopedTimer timer("Cars");                                  until the end of the block
//     const Track track = CallTimer::Return("Track", LoadTrack, name);  one call
//     const Track track = CallTimer::Return({}, LoadTrack, name);       the same, named after this function
//
// Without a measurement, calls go straight through and no names are made. Main thread only.
#pragma once

#include "core/caller.h"
#include "core/debug.h"
#include "core/type_names.h"

namespace torvex {

// When a piece of code began and ended, in ticks of the timer's clock.
struct Timing {
    int64_t Start = 0, End = 0;
    operator int64_t() const { return End - Start; }  // how long it took
};

struct Timings;

// The timings at one place of the tree, in the order of their first appearance. Names stay, so that the next
// measurement finds them.
class TimingsDict {
public:
    static constexpr int ColumnWidth = 12;
    static constexpr std::array ColumnNames{"Total", "Percent", "Count",      "Average",
                                            "Min",   "Max",     "Description"};

    Timings& Get(std::string_view name);
    bool IsEmpty() const { return m_all.empty(); }
    void Reset();
    void MoveTo(TimingsDict& destination, int64_t since);

    // Writes a table, line by line. Shares are those of the overall time.
    using LineSink = std::function<void(const std::string& line)>;
    void LogStats(int64_t overall, const LineSink& sink) const;

private:
    void LogStats(int64_t overall, const LineSink& sink, std::vector<bool>& levels, bool forceSeconds) const;

    std::vector<std::unique_ptr<Timings>> m_all;
    TextMap<Timings*> m_byName;
};

// All timings of one name at one place.
struct Timings {
    std::string Name;
    std::vector<Timing> Times;  // in the order in which they ended
    TimingsDict Children;
    int64_t StartTicks = 0;  // of the one that runs

    void Start();
    void Stop();
    void Reset();
    // With all that was timed inside since a moment.
    void MoveTo(Timings& destination, int64_t since);
};

// What a timing is called: a text, or {} for the function in which the braces stand.
class TimingName {
public:
    TimingName(std::source_location caller = std::source_location::current()) : m_caller(caller) {}
    TimingName(const char* text) : m_text(text) {}
    TimingName(std::string text) : m_text(std::move(text)) {}
    std::string Text() const { return m_text ? *m_text : FunctionName(m_caller) + "()"; }

private:
    std::optional<std::string> m_text;
    std::source_location m_caller;
};

class CallTimerInvoke;
class ScopedTimer;

class CallTimer {
public:
    static constexpr const char* LogPrefix = ">>>";
    static constexpr int64_t kFrequency = 10'000'000;  // ticks a second

    static bool Running() { return s_currentStarts > 0; }
    static bool Paused() { return s_isPaused; }
    static int64_t ElapsedTicks();
    static int64_t ElapsedMilliseconds() { return ElapsedTicks() / (kFrequency / 1000); }

    // ---- a measurement; a start during another one joins it, and as many stops end it
    static void Start(Topic topic, std::string_view name = "", bool quiet = false);
    static void Start(std::string_view name = "", bool quiet = false) { Start(Topic::_, name, quiet); }
    static int64_t
    Stop();  // ticks since the start; throws Error when nothing runs, or a timing is still open
    static void ForceStop(std::string_view reason);  // ends everything
    static void Pause();                             // between timings; the time until Unpause doesn't count
    static void Unpause();
    template <class... A>
    static CallTimerInvoke Invoke(Topic topic, std::string_view format, const A&... arguments);
    template <class... A>
    static CallTimerInvoke Invoke(std::string_view format, const A&... arguments);

    // ---- timings; Pop throws Error when another one is the innermost, and ends the measurement
    static void Push(std::string_view name);
    static void Pop(std::string_view name);
    static void PopRename(std::string_view oldName, std::string_view newName);
    template <class... A>
    static ScopedTimer Scope(std::string_view format, const A&... arguments);

    // ---- one call, whether it returns or throws
    template <class F, class... A>
    static decltype(auto) Return(const TimingName& name, F&& function, A&&... arguments);
    template <class F, class... A>
    static void Call(const TimingName& name, F&& function, A&&... arguments) {
        static_cast<void>(Return(name, std::forward<F>(function), std::forward<A>(arguments)...));
    }
    template <class T, class... A>
    static T Construct(A&&... arguments);

    template <class... A>
    static void Info(std::string_view format, const A&... arguments) {
        Debug::Log(s_topic, Message(format, arguments...));
    }
    template <class... A>
    static void Warn(std::string_view format, const A&... arguments) {
        Debug::LogWarning(s_topic, Message(format, arguments...));
    }
    template <class... A>
    static void Error(std::string_view format, const A&... arguments) {
        Debug::LogError(s_topic, Message(format, arguments...));
    }

    // Where the time comes from, in ticks; the machine's steady clock without one.
    static void SetClock(int64_t (*now)());

private:
    template <class... A>
    static std::string Message(std::string_view format, const A&... arguments) {
        return std::string(LogPrefix) + " " + Format(format, arguments...);
    }
    static Timings& StrictPop(std::string_view name);
    static int64_t EndMeasurement();
    static void LogTimings(int64_t overall);

    static inline int s_currentStarts = 0;  // that no stop has matched
    static inline bool s_isPaused = false;
    static inline Topic s_topic = Topic::_;
};

// Times until the end of its block, or until Dispose, which throws what a destructor only logs.
class ScopedTimer {
public:
    explicit ScopedTimer(std::string name) : m_name(std::move(name)) { CallTimer::Push(m_name); }
    // Named after the function it is made in; with ShowFileLine, "garage.cpp:42:torvex::Garage::Load()".
    enum ShowFileLine : uint8_t { No, Yes };
    explicit ScopedTimer(ShowFileLine showFileLine = No,
                         std::source_location caller = std::source_location::current());
    ScopedTimer(const ScopedTimer&) = delete;
    ~ScopedTimer();
    void Dispose();

private:
    std::string m_name;
    bool m_isOpen = true;
};

// A measurement until the end of its block.
class CallTimerInvoke {
public:
    CallTimerInvoke(Topic topic, std::string_view name, bool quiet = false) {
        CallTimer::Start(topic, name, quiet);
    }
    CallTimerInvoke(const CallTimerInvoke&) = delete;
    ~CallTimerInvoke();
    void Dispose();

private:
    bool m_isOpen = true;
};

template <class... A>
CallTimerInvoke CallTimer::Invoke(Topic topic, std::string_view format, const A&... arguments) {
    return {topic, Format(format, arguments...)};
}
template <class... A>
CallTimerInvoke CallTimer::Invoke(std::string_view format, const A&... arguments) {
    return {Topic::_, Format(format, arguments...)};
}
template <class... A>
ScopedTimer CallTimer::Scope(std::string_view format, const A&... arguments) {
    return ScopedTimer(Format(format, arguments...));
}

template <class F, class... A>
decltype(auto) CallTimer::Return(const TimingName& name, F&& function, A&&... arguments) {
    if (!Running()) return std::invoke(std::forward<F>(function), std::forward<A>(arguments)...);
    const ScopedTimer timer(name.Text());
    return std::invoke(std::forward<F>(function), std::forward<A>(arguments)...);
}

template <class T, class... A>
T CallTimer::Construct(A&&... arguments) {
    return Return("new " + TypeUtils::Name<T>(true) + "()",
                  [&]() -> T { return T(std::forward<A>(arguments)...); });
}

}  // namespace torvex
