#include "platform/log/vantor_log.h"

#include <cstdio>

namespace torvex::game {
namespace {

void PrintLine(const char* kind, const std::string& section, const std::string& message) {
    std::printf("%s: [%s] %s\n", kind, section.c_str(), message.c_str());
}

std::string WithSection(const std::string& section, const std::string& message) {
    return section.empty() ? message : "[" + section + "] " + message;
}

}  // namespace

bool ILoggingProvider::Passes(Severity severity) const {
    switch (severity) {
        case Severity::Info: return m_localLoggingThreshold <= LoggingThreshold::Notice;
        case Severity::Warning: return m_localLoggingThreshold <= LoggingThreshold::Warning;
        case Severity::Error: return m_localLoggingThreshold != LoggingThreshold::None;
    }
    return false;
}

// The texts go as values, never as formats: they may hold braces.
void EngineLogStrategy::Log(const std::string& section, const std::string& message) {
    Debug::Log("{0}", WithSection(section, message));
}
void EngineLogStrategy::LogWarning(const std::string& section, const std::string& message) {
    Debug::LogWarning("{0}", WithSection(section, message));
}
void EngineLogStrategy::LogError(const std::string& section, const std::string& message) {
    Debug::LogError("{0}", WithSection(section, message));
}
void EngineLogStrategy::LogException(const std::exception& error) { Debug::LogException(error); }

void ConsoleLogStrategy::Log(const std::string& section, const std::string& message) {
    PrintLine("DEBUG", section, message);
}
void ConsoleLogStrategy::LogWarning(const std::string& section, const std::string& message) {
    PrintLine("WARNING", section, message);
}
void ConsoleLogStrategy::LogError(const std::string& section, const std::string& message) {
    PrintLine("ERROR", section, message);
}
void ConsoleLogStrategy::LogException(const std::exception& error) {
    std::printf("EXCEPTION: %s\n", error.what());
}

DESCRIBE(VantorLog, Component) {}

void VantorLog::SetAdditionalData() {
    for (const auto& [type, provider] : m_providerStrategiesDict)
        provider->SetAdditionalData(m_platform, m_appVersion, m_dataVersion, m_userId, m_serverEnvironment);
}

void VantorLog::EnableProvider(std::shared_ptr<ILoggingProvider> provider, LoggingThreshold threshold,
                               const std::string& token) {
    if (!m_providerStrategiesDict.Add(provider->GetProviderType(), provider)) return;
    provider->SetLoggingThreshold(threshold == LoggingThreshold::Recommended ? m_globalLoggingThreshold
                                                                             : threshold);
    if (!token.empty()) provider->SetApiKey(token);
    provider->Initialise();
}

void VantorLog::UpdateProviderLoggingThreshold(const std::string& type, LoggingThreshold threshold) {
    if (const auto* provider = m_providerStrategiesDict.Find(type))
        (*provider)->SetLoggingThreshold(threshold == LoggingThreshold::Recommended ? m_globalLoggingThreshold
                                                                                    : threshold);
}

void VantorLog::UpdateAllProviderLoggingThresholds(LoggingThreshold threshold) {
    for (const auto& [type, provider] : m_providerStrategiesDict) provider->SetLoggingThreshold(threshold);
}

bool VantorLog::Each(Severity severity, const std::function<void(ILoggingProvider&)>& write) {
    bool isInGameLog = false;
    for (const auto& [type, provider] : m_providerStrategiesDict) {
        if (!provider->Passes(severity)) continue;
        try {
            write(*provider);
            isInGameLog |= type == "EngineLogStrategy";
        } catch (const std::exception& error) {  // one provider's fault may not cost the others the line
            std::fprintf(stderr, "the log provider %s failed: %s\n", type.c_str(), error.what());
        }
    }
    return isInGameLog;
}

bool VantorLog::Write(Severity severity, const std::string& section, const std::string& message) {
    return Each(severity, [&](ILoggingProvider& provider) {
        if (severity == Severity::Info)
            provider.Log(section, message);
        else if (severity == Severity::Warning)
            provider.LogWarning(section, message);
        else
            provider.LogError(section, message);
    });
}

bool VantorLog::LogException(const std::exception& error) {
    return Each(Severity::Error, [&](ILoggingProvider& provider) { provider.LogException(error); });
}

void VantorLog::OnDestroy() {
    for (const auto& [type, provider] : m_providerStrategiesDict) provider->Shutdown();
}

}  // namespace torvex::game
