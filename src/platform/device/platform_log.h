// The platform's log. Listeners learn whether a line was let through.
#pragma once

#include "core/registry.h"
#include "core/signal.h"

namespace torvex::game {

// A named channel that log calls may mention. Channels never filter a line.
struct LogChannel {
    REGISTERED_VALUE(LogChannel)
    std::string m_sName = "Default";
    bool m_bActive = true;
};

class PlatformLog {
public:
    using Channels = std::initializer_list<std::string_view>;

    static void Log(const std::string& text, Channels = {});
    static void LogWarning(const std::string& text, Channels = {});
    static void LogError(const std::string& text, Channels = {});
    static void LogException(const std::exception& error, Channels = {});
    static void SystemLog(const std::string& text) { Log(text); }
    static void VantorSystemLog(const std::string& text) { Log(text); }
    static void DebugLog(const std::string&, Channels = {}) {}
    static void LogStackTrace(const std::string& title, Channels = {});
    static std::string GetStackTrace(const std::string& title, bool withLineBreaks);
    static void Assert(bool condition, const std::string& message);
    static void MemLog(const std::string& message,
                       bool isVerbose = false);  // verbose: every texture and node
    static void SetLogChannelStatus(const std::string& name, bool isActive);
    static bool IsAnyLogChannelActive(Channels names);
    static inline Signal<const std::string&, bool> LogEvent, LogWarningEvent, LogErrorEvent;
    static inline Signal<const std::exception&, bool> LogExceptionEvent;

protected:
    std::vector<LogChannel> m_logChannels;
};

}  // namespace torvex::game
