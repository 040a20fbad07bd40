/*
 * Turns log calls into headed lines for a list of listeners, and exceptions into reports.
 * Debug::Write is the centre: it takes a snapshot of the listeners, has FormatLog split and head
 * the text, and calls them one after another on the writing thread. LogEntry::FromLines reads back
 * the headers of FormatLog and the wording of FormatException, so these three must change
 * together. Static initialisers note the main thread and send the lines of lower layers here,
 * which is why the shared state must work before main.
 */
#include "core/debug.h"

#include <cxxabi.h>

#include <bit>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "core/log_entry.h"

namespace torvex {
namespace {

// Threads are counted in the order in which they first write a line.
int ThreadNumber() {
    static std::atomic<int> threads = 0;
    // Set at a thread's first call and kept for its lifetime.
    thread_local const int number = ++threads;
    return number;
}
// Static initialisation runs on the main thread, so its number is taken here. Until then this is
// 0, which no thread has.
const int g_mainThread = ThreadNumber();

std::atomic<int64_t (*)()> g_frame = nullptr;
std::atomic<std::FILE*> g_logFile = nullptr;  // stays open until the program ends

using Listeners = std::vector<Debug::EmitLog>;
std::atomic<std::shared_ptr<const Listeners>>& AllListeners() {
    // Never deleted, and made at first use, so initialisers and destructors of other statics can
    // still log.
    static auto& listeners = *new std::atomic(std::make_shared<const Listeners>(1, &Debug::WriteToConsole));
    return listeners;
}

void ChangeListeners(const std::function<void(Listeners&)>& change) {
    auto& listeners = AllListeners();
    auto current = listeners.load();
    std::shared_ptr<const Listeners> changed;
    // When another thread was quicker, the exchange loads its list into current and the change is
    // made again on a new copy. So change may run several times and should touch nothing but its
    // argument.
    do {
        Listeners copy = *current;
        change(copy);
        changed = std::make_shared<const Listeners>(std::move(copy));
    } while (!listeners.compare_exchange_weak(current, changed));
}

std::vector<std::string_view> Lines(std::string_view text) {
    std::vector<std::string_view> lines;
    // An empty text still gives one empty line, so each log entry has a header.
    for (size_t from = 0; from <= text.size();) {
        const size_t end = std::min(text.find('\n', from), text.size());
        lines.push_back(text.substr(from, end - from));
        from = end + 1;
    }
    return lines;
}

// "[f12:W::UI] one line", or "[f12:W::UI| first", "|f12:W::UI| second", "|f12:W::UI] last".
std::vector<std::string> FormatLog(Severity severity, Topic topic, std::string_view text) {
    const auto frame = g_frame.load();
    const std::string marker = Debug::RunningOnMainThread() ? "f" + std::to_string(frame ? frame() : 0)
                                                            : "t" + std::to_string(ThreadNumber());
    // Indexed by the value of Severity, so the order must follow that enumeration. FromLines looks
    // for the "::" at the end.
    static constexpr std::string_view kTags[] = {":i::", ":W::", ":E::"};
    const std::string header = marker + std::string(kTags[static_cast<int>(severity)]) + NameOf(topic);

    std::vector<std::string> lines;
    const auto pieces = Lines(text);
    for (size_t i = 0; i < pieces.size(); ++i)
        lines.push_back((i == 0 ? "[" : "|") + header + (i + 1 == pieces.size() ? "] " : "| ") +
                        std::string(pieces[i]));
    return lines;
}

std::string TypeOf(const std::exception& error) {
    // The demangled name comes from malloc and must go to free. It is null on failure, and then
    // the raw name serves.
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(typeid(error).name(), nullptr, nullptr, nullptr), &std::free);
    std::string text = name ? name.get() : typeid(error).name();
    // What wraps another is of a nameless type: "std::_Nested_exception<torvex::ContentError>".
    if (const size_t inner = text.find('<'); inner != text.npos)
        text = text.substr(inner + 1, text.size() - inner - 2);
    // Leaves "ContentError" of "torvex::ContentError". Without a colon, npos + 1 wraps to 0 and
    // the whole name stays.
    return text.substr(text.rfind(':') + 1);
}

// Lines of the layers below come the same way.
[[maybe_unused]] const bool g_takesOver = [] {
    // The text goes on without values, so its braces stay as they are, and without a topic, so no
    // topic setting can silence it.
    SetLogSink([](Severity severity, std::string_view text) {
        switch (severity) {
            case Severity::Info: Debug::Log(text); break;
            case Severity::Warning: Debug::LogWarning(text); break;
            case Severity::Error: Debug::LogError(text); break;
        }
    });
    return true;
}();

}  // namespace

void Debug::Write(Severity severity, const About& about, std::string_view text,
                  std::initializer_list<FormatArgument> values) {
    // The shared pointer keeps this list alive during the loop, even if a listener removes itself.
    // One removed meanwhile may still get this entry.
    const auto listeners = AllListeners().load();
    if (listeners->empty()) return;
    const auto lines = FormatLog(severity, about.topic, FormatAll(text, values));
    for (const EmitLog listener : *listeners) listener(severity, about.context, lines);
}

LogEntry LogEntry::FromLines(std::span<const std::string> lines) {
    LogEntry entry;
    for (const std::string& line : lines) {
        // Expects lines made by FormatLog. In "[f12:W::UI] text" the topic starts at 8, the header
        // ends at 10 and the text starts at 12.
        const size_t topic = line.find("::") + 2, headerEnd = line.find_first_of("]|", topic);
        const std::string text = line.substr(headerEnd + 2);
        if (&line == lines.data()) {
            entry = {TryParse<Topic>(line.substr(topic, headerEnd - topic)).value_or(Topic::_), text,
                     text.starts_with("Got exception")};
        } else if (entry.isException && text == "At:") {
            // Leaves the calls out of the message, and with them any "Wrapped by:" part that comes
            // after.
            break;
        } else {
            entry.message += "\n" + text;
        }
    }
    return entry;
}

std::string Debug::FormatException(const std::exception& error, std::string_view when) {
    const std::string type = TypeOf(error), message = error.what();
    const std::string calls = Callstack::MungeExceptionString(error),
                      at = calls.empty() ? "" : "\nAt:\n" + calls;
    try {
        // Does nothing when no exception is wrapped. Otherwise the recursion reports the inner one
        // first and this level is added below it: for A around B, "Got exception:" with B, then
        // "Wrapped by:" with A. So "when" appears once, at the top.
        std::rethrow_if_nested(error);
    } catch (const std::exception& inner) {
        return FormatException(inner, when) + "\nWrapped by:\n   " + type + ": " + message + at;
    }
    std::string report = when.empty() ? "Got exception:" : "Got exception " + std::string(when) + ":";
    report += "\n   " + type;
    const auto lines = Lines(message);
    // Lines gives one empty line for an empty message, which would leave a bare ": " after the
    // type.
    for (size_t i = 0; i < lines.size() && !message.empty(); ++i)
        report += (i == 0 ? ": " : "\n   ") + std::string(lines[i]);
    return report + at;
}

// Topic::_ counts too while its bit is set.
int LogTopics::Count() { return std::popcount(s_on.load()); }

bool Debug::RunningOnMainThread() { return ThreadNumber() == g_mainThread; }

// Without a debugger the signal would end the game.
void Debug::Break() {
    // Linux names the tracing process here, and 0 means none. The tab in the test keeps a process
    // number such as 120 from passing for 0.
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("TracerPid:") && !line.ends_with("\t0")) std::raise(SIGTRAP);
}

void Debug::LogUnhandledExceptions() {
    std::set_terminate([] {
        const std::string thread =
            RunningOnMainThread() ? "the main thread" : Format("thread {0}", ThreadNumber());
        try {
            // Rethrown only to learn its type. Termination without an exception logs nothing here.
            if (const auto current = std::current_exception()) std::rethrow_exception(current);
        } catch (const std::exception& error) {
            LogException(error, "from {0} which wasn't handled (IsTerminating = True)", thread);
        } catch (...) {
            LogError("Unhandled exception of non-Exception object {0} from {1} (IsTerminating = True)",
                     abi::__cxa_current_exception_type()->name(), thread);
        }
        // abort raises SIGABRT, and the default action keeps a handler set elsewhere from running
        // as well.
        std::signal(SIGABRT, SIG_DFL);  // the exception has told where it came from
        std::abort();
    });
}

void Debug::Fail(const std::string& text) {
    // With isDebugBuild off, Fail returns, so the code after a failed Assert goes on.
    if (isDebugBuild) throw AssertionFailed(text);
    LogError(Topic::Assert, text);
}

void Debug::AddListener(EmitLog listener) {
    // A listener added twice is called twice; RemoveListener takes out all its entries.
    ChangeListeners([&](Listeners& listeners) { listeners.push_back(listener); });
}
void Debug::RemoveListener(EmitLog listener) {
    ChangeListeners([&](Listeners& listeners) { std::erase(listeners, listener); });
}

void Debug::WriteToConsole(Severity severity, const Object*, std::span<const std::string> lines) {
    // Joined first, so that an entry goes out in one fwrite and lines of other threads can't come
    // between.
    std::string text;
    for (const std::string& line : lines) text += line + "\n";
    // Read once, so that the test and the writes see the same file while LogToFile may change it.
    std::FILE* const file = g_logFile;
    if (file) {
        std::fwrite(text.data(), 1, text.size(), file);
        std::fflush(file);  // a crash loses nothing
    }
    if (!file || severity != Severity::Info) std::fwrite(text.data(), 1, text.size(), stderr);
}

void Debug::LogToFile(const std::string& path) {
    // Must come before fopen, which empties the file. It replaces an older ".1"; when there is no
    // earlier log it fails without harm.
    std::rename(path.c_str(), (path + ".1").c_str());
    g_logFile = std::fopen(path.c_str(), "we");
    if (!g_logFile) LogWarning("The log can't be written to {0}", path);
}

// FormatLog calls the source on the main thread only. Without one, frames are written as "f0".
void Debug::SetFrameSource(int64_t (*frame)()) { g_frame = frame; }

}  // namespace torvex
