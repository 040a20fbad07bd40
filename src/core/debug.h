// The game's log. Every line tells frame, severity and topic: "[f1234:W::UI] text".
//
//     Debug::Log(Topic::Cars, "{0} has {1} wheels", car, count);       // only while the topic is on
//     Debug::LogWarning(this, "no label for {0}", key);                // about an object
//     Debug::LogError({Topic::UI, this}, "…");                         // both
//     Debug::LogException(error, "while loading {0}", name);
//
// Texts are filled by Format, so a text without values may hold any braces. Lines may come from any thread.
#pragma once

#include <atomic>

#include "core/log.h"
#include "core/value_text.h"

namespace torvex {

// clang-format off
ENUM(Topic, int32_t,
    _,  // what has no topic; always on
    Assert, Audio, Builds, Cameras, Cars, Routines, Cubemaps, DebugPanel, Editor, Events, Vantor, VantorAds,
    VantorAnalytics, VantorBroadcast, VantorCore, VantorNotifications, VantorOBBDownloader, VantorPlayerPrefs,
    VantorSocial, VantorStore, Localisation, LootCrates, Memory, Notifications, Pool, Templates, Profile, Profiler,
    ProfilerGpu, Scene, Shader, Singleton, Tiers, UI, UnitTests)
// clang-format on

// The topics whose information lines are written. Warnings and errors always are. A list of the game's content says
// which are on at first; what a developer changes is kept on the device.
class LogTopics {
public:
    static bool Enabled(Topic topic) { return (s_on.load(std::memory_order_relaxed) & Bit(topic)) != 0; }
    static void Enable(Topic topic) { s_on |= Bit(topic); }
    static void Disable(Topic topic) { s_on &= ~Bit(topic); }
    static int Count();
    static bool IsDefault() { return s_on == Bit(Topic::_); }
    static std::vector<Topic> Get();  // in the order of the enumeration
    static void Set(std::span<const Topic> topics);
    static void SetAll();
    static void Reset() { s_on = Bit(Topic::_); }
    static std::string AsString();  // "_, Cars, UI"

    // Unknown names are left out with a warning.
    static std::vector<Topic> Parse(std::span<const std::string> names);

    // Where lists of names come from; none for a list that doesn't exist.
    using Lists = std::optional<std::vector<std::string>> (*)(const std::string& resourceName);
    static void SetLists(Lists lists) { s_lists = lists; }
    static constexpr const char* ResourceName = "LogTopics";
    // Turns on what the list says. Without the list no topic stays on, and the answer is false.
    static bool Load();
    // Then what was changed on this device. Changes that the list has caught up with can be forgotten.
    static void ApplyOverrides(bool removeRedundant);
    // Keeps what differs from a list for the next start.
    static void SaveOverrides(const std::string& resourceName = ResourceName);

private:
    static constexpr uint64_t Bit(Topic topic) { return uint64_t{1} << static_cast<int>(topic); }
    static inline std::atomic<uint64_t> s_on{0};
    static inline Lists s_lists = nullptr;
};

// Keeps a topic on for a while.
class TopicEnable {
public:
    explicit TopicEnable(Topic topic) : MyTopic(topic), WasEnabled(LogTopics::Enabled(topic)) {
        LogTopics::Enable(topic);
    }
    ~TopicEnable() {
        if (!WasEnabled) LogTopics::Disable(MyTopic);
    }
    TopicEnable(const TopicEnable&) = delete;
    TopicEnable& operator=(const TopicEnable&) = delete;

private:
    const Topic MyTopic;
    const bool WasEnabled;
};

// An assertion of a development build didn't hold.
class AssertionFailed : public Error {
public:
    using Error::Error;
};

class Debug {
public:
    // Whether developer features are on: pages, cheats, extra checks. The game clears it unless it is started with
    // "--developer", so that one build serves players and developers.
#ifdef TORVEX_DEVELOPMENT
    static inline bool isDebugBuild = true;
#else
    static constexpr bool isDebugBuild = false;
#endif

    // What a line is about: a topic, an object, both or nothing.
    struct About {
        Topic topic = Topic::_;
        const Object* context = nullptr;

        About() = default;
        About(Topic of, const Object* object = nullptr) : topic(of), context(object) {}
        About(const Object* object) : context(object) {}
    };

    template <class... A>
    static void Log(std::string_view text, const A&... values) {
        Write(Severity::Info, {}, text, {FormatArgument(values)...});
    }
    template <class... A>
    static void Log(const About& about, std::string_view text, const A&... values) {
        if (about.topic != Topic::_ && !LogTopics::Enabled(about.topic)) return;
        Write(Severity::Info, about, text, {FormatArgument(values)...});
    }
    template <class... A>
    static void LogWarning(std::string_view text, const A&... values) {
        Write(Severity::Warning, {}, text, {FormatArgument(values)...});
    }
    template <class... A>
    static void LogWarning(const About& about, std::string_view text, const A&... values) {
        Write(Severity::Warning, about, text, {FormatArgument(values)...});
    }
    template <class... A>
    static void LogError(std::string_view text, const A&... values) {
        Write(Severity::Error, {}, text, {FormatArgument(values)...});
    }
    template <class... A>
    static void LogError(const About& about, std::string_view text, const A&... values) {
        Write(Severity::Error, about, text, {FormatArgument(values)...});
    }

    // A report of the exception and of those that it wraps, the innermost first. The text says when it happened:
    // "while loading cars".
    template <class... A>
    static void LogException(const std::exception& error, std::string_view text = "", const A&... values) {
        Write(Severity::Error, {}, FormatException(error, Format(text, values...)), {});
    }
    template <class... A>
    static void LogException(Topic topic, const std::exception& error, std::string_view text = "",
                             const A&... values) {
        Write(Severity::Error, topic, FormatException(error, Format(text, values...)), {});
    }
    static std::string FormatException(const std::exception& error, std::string_view when = "");

    // Throws AssertionFailed in a development build; logs an error in others.
    template <class... A>
    static void Assert(bool condition, std::string_view text, const A&... values) {
        if (!condition) Fail(Format(text, values...));
    }
    template <class A, class B>
    static void AssertEqual(const A& got, const B& expected, std::string_view description) {
        if (!(got == expected))
            Fail(Format("Bad {0} - expected {1}, got {2}", description, ValueUtils::ToString(expected),
                        ValueUtils::ToString(got)));
    }
    template <class A, class B>
    static void AssertNotEqual(const A& got, const B& unexpected, std::string_view description) {
        if (got == unexpected)
            Fail(Format("Bad {0} - expected something other than {1}, but got it", description,
                        ValueUtils::ToString(unexpected)));
    }

    static bool Enabled(Topic topic) { return LogTopics::Enabled(topic); }
    static bool RunningOnMainThread();
    static void Break();  // stops in the debugger, when one watches

    // From now on an exception that nobody catches is logged before it ends the program.
    static void LogUnhandledExceptions();

    // Gets every line that is written, on the thread that wrote it. The console is one of them from the start.
    using EmitLog = void (*)(Severity severity, const Object* context, std::span<const std::string> lines);
    static void AddListener(EmitLog listener);
    static void RemoveListener(EmitLog listener);
    static void WriteToConsole(Severity severity, const Object* context, std::span<const std::string> lines);

    // From now on the whole log goes to that file, and only warnings and errors to the console. The log of the run
    // before is kept beside it, with ".1" added.
    static void LogToFile(const std::string& path);

    // Where the number of the frame comes from.
    static void SetFrameSource(int64_t (*frame)());

private:
    static void Write(Severity severity, const About& about, std::string_view text,
                      std::initializer_list<FormatArgument> values);
    static void Fail(const std::string& text);
};

}  // namespace torvex
