/*
 * Spreads the platform's log lines over the enabled providers and holds the two local ones, for
 * the game's log and for the console. The public log calls of VantorLog meet in Each, which asks
 * each provider whether the severity passes its threshold, then lets it write. Providers are kept
 * by type name, which is also how a caller addresses a single one. A provider is set up by
 * EnableProvider and shut down in OnDestroy.
 */
#include "platform/log/vantor_log.h"

#include <cstdio>
#include "platform/preferences/prefs.h"

namespace torvex::game {
namespace {

constexpr const char* kLogColours[] = {"ff0000", "ffff00", "ff8800", "FFD400", "66ff00", "00ff00", "32CD32",
                                       "4F8F23", "00ffff", "00EAFF", "0095FF", "2242FF", "FF00AA", "CCAAFF",
                                       "8F6A23", "B9EDE0", "EDB9B9", "E7E9B9", "B9D7ED", "DCB9ED"};

std::string WithSection(const std::string& section, const std::string& message) {
    // Without a section there is no tag and no colour.
    if (section.empty()) return message;
    // The hash gives a section the same colour each time, though two sections may share one. A
    // hash of 45 leaves 5 with the 20 colours here and picks "00ff00".
    const char* colour = kLogColours[Prefs::FNV1aHash32(section) % std::size(kLogColours)];
    return Format("<color=#{0}>[{1}]</color> {2}", colour, section, message);
}

// puts takes the line as it is, so a percent sign in it does no harm, and adds the line end.
void PrintLine(const std::string& line) { std::puts(line.c_str()); }

}  // namespace

bool ILoggingProvider::Passes(Severity severity) const {
    // Thresholds are compared by their order in the enum. With Warning set, Info is stopped, as
    // Warning comes after Notice, while warnings and errors pass. Errors are held back by None
    // alone.
    switch (severity) {
        case Severity::Info: return m_localLoggingThreshold <= LoggingThreshold::Notice;
        case Severity::Warning: return m_localLoggingThreshold <= LoggingThreshold::Warning;
        case Severity::Error: return m_localLoggingThreshold != LoggingThreshold::None;
    }
    // Reached only by a value that is none of the three severities.
    return false;
}

// The texts go as values, never as formats: they may hold braces.
void EngineLogStrategy::Log(Severity severity, const std::string& section, const std::string& message,
                            const Object* about) {
    const std::string text = WithSection(section, message);
    switch (severity) {
        case Severity::Info: return Debug::Log(about, "{0}", text);
        case Severity::Warning: return Debug::LogWarning(about, "{0}", text);
        case Severity::Error: return Debug::LogError(about, "{0}", text);
    }
}
void EngineLogStrategy::LogException(const std::string&, const std::exception& error) {
    // The game's log gets the exception without its section.
    Debug::LogException(error);
}

void ConsoleLogStrategy::Log(Severity severity, const std::string& section, const std::string& message,
                             const Object* about) {
    // Indexed by the severity's number, so the order must follow that of Severity. A warning
    // "slow" from "Prefs" prints as "WARNING: [Prefs] slow".
    static constexpr const char* kKinds[] = {"DEBUG", "WARNING", "ERROR"};
    PrintLine(Format("{0}: [{1}] {2}", kKinds[static_cast<int>(severity)], section, message) +
              (about ? " " + about->Path() : ""));
}
void ConsoleLogStrategy::LogException(const std::string& section, const std::exception& error) {
    const std::string where = section.empty() ? "" : "[" + section + "] ";
    PrintLine("EXCEPTION: " + where + error.what());
    // With a section the stack line repeats the head of the first line; without one it starts with
    // "STACK: ".
    PrintLine((section.empty() ? "STACK: " : "EXCEPTION: " + where) + Callstack::MungeExceptionString(error));
}

DESCRIBE(VantorLog, Component) {}

void VantorLog::SetAdditionalData() {
    // Reaches the providers enabled so far. EnableProvider doesn't hand these values on, so a
    // provider enabled later gets them with the next call.
    for (const auto& [type, provider] : m_providerStrategiesDict)
        provider->SetAdditionalData(m_platform, m_appVersion, m_dataVersion, m_userId, m_serverEnvironment);
}

void VantorLog::EnableProvider(std::shared_ptr<ILoggingProvider> provider, LoggingThreshold threshold,
                               const std::string& token) {
    // When the type is taken, the newcomer is neither set up nor initialised, and the first one
    // keeps its threshold and token.
    if (!m_providerStrategiesDict.Add(provider->GetProviderType(), provider)) return;
    // The global threshold is read at this moment; changing it later leaves the provider as it is.
    provider->SetLoggingThreshold(threshold == LoggingThreshold::Recommended ? m_globalLoggingThreshold
                                                                             : threshold);
    // The token has to be there before Initialise: RemoteLogStrategy starts no connection without
    // one.
    if (!token.empty()) provider->SetApiKey(token);
    provider->Initialise();
}

std::vector<std::string> VantorLog::GetProviderTypes() const {
    std::vector<std::string> types;
    for (const auto& [type, provider] : m_providerStrategiesDict) types.push_back(type);
    return types;
}

void VantorLog::UpdateProviderLoggingThreshold(const std::string& type, LoggingThreshold threshold) {
    // A type that isn't enabled is passed over in silence.
    if (const auto* provider = m_providerStrategiesDict.Find(type))
        (*provider)->SetLoggingThreshold(threshold == LoggingThreshold::Recommended ? m_globalLoggingThreshold
                                                                                    : threshold);
}

void VantorLog::UpdateAllProviderLoggingThresholds(LoggingThreshold threshold) {
    for (const auto& [type, provider] : m_providerStrategiesDict) provider->SetLoggingThreshold(threshold);
}

bool VantorLog::Each(Severity severity, std::string_view only,
                     const std::function<void(ILoggingProvider&)>& write) {
    // Stays false when the game's log is filtered out by its threshold or by the type asked for.
    bool isInGameLog = false;
    for (const auto& [type, provider] : m_providerStrategiesDict) {
        // An empty type means all providers; one that isn't enabled matches none, and the line
        // goes nowhere.
        if (!provider->Passes(severity) || (!only.empty() && type != only)) continue;
        try {
            write(*provider);
            // Comes after the write, so a provider that throws doesn't count as having taken the
            // line.
            isInGameLog |= type == "EngineLogStrategy";
        } catch (const std::exception& error) {  // one provider's fault may not cost the others the line
            // Straight to stderr, since a report through the log could end up at the same failing
            // provider.
            std::fprintf(stderr, "the log provider %s failed: %s\n", type.c_str(), error.what());
        }
    }
    return isInGameLog;
}

bool VantorLog::Write(Severity severity, const std::string& section, const std::string& message,
                      std::string_view type, const Object* about) {
    return Each(severity, type,
                [&](ILoggingProvider& provider) { provider.Log(severity, section, message, about); });
}
bool VantorLog::Log(const std::string& section, const std::string& message, std::string_view type,
                    const Object* about) {
    return Write(Severity::Info, section, message, type, about);
}
bool VantorLog::LogWarning(const std::string& section, const std::string& message, std::string_view type,
                           const Object* about) {
    return Write(Severity::Warning, section, message, type, about);
}
bool VantorLog::LogError(const std::string& section, const std::string& message, std::string_view type,
                         const Object* about) {
    return Write(Severity::Error, section, message, type, about);
}
bool VantorLog::LogException(const std::exception& error, std::string_view type) {
    // Exceptions are filtered as errors, so a threshold of ErrorException lets them through. No
    // section is known here, so it goes as empty.
    return Each(Severity::Error, type, [&](ILoggingProvider& provider) { provider.LogException("", error); });
}

void VantorLog::OnDestroy() {
    // This can take a while: RemoteLogStrategy waits for its connecting thread to end.
    for (const auto& [type, provider] : m_providerStrategiesDict) provider->Shutdown();
}

}  // namespace torvex::game
