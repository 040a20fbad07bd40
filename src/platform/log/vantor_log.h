// Hands every line of the platform to the log providers that are enabled, each with a threshold of its own.
#pragma once

#include "platform/service.h"

namespace torvex::game {

ENUM(LoggingThreshold, int32_t, Info, Notice, Warning, ErrorException, None, Recommended)

class ILoggingProvider {
public:
    virtual ~ILoggingProvider() = default;
    virtual std::string GetProviderType() const = 0;  // one of each type can be enabled
    LoggingThreshold GetLoggingThreshold() const { return m_localLoggingThreshold; }
    void SetLoggingThreshold(LoggingThreshold threshold) { m_localLoggingThreshold = threshold; }
    virtual std::string GetAPIToken() const { return ""; }
    virtual void SetApiKey(const std::string& /*token*/) {}
    virtual void Initialise() {}
    virtual void SetAdditionalData(const std::string& /*platform*/, const std::string& /*appVersion*/,
                                   const std::string& /*dataVersion*/, const std::string& /*userId*/,
                                   const std::string& /*serverEnvironment*/) {}
    virtual void Shutdown() {}

    // They get only what passes. A line may be about an object.
    virtual void Log(Severity severity, const std::string& section, const std::string& message,
                     const Object* about) = 0;
    virtual void LogException(const std::string& section, const std::exception& error) = 0;
    bool Passes(Severity severity) const;

private:
    LoggingThreshold m_localLoggingThreshold = LoggingThreshold::Info;
};

// To the game's own log.
class EngineLogStrategy : public ILoggingProvider {
public:
    std::string GetProviderType() const override { return "EngineLogStrategy"; }
    void Log(Severity severity, const std::string& section, const std::string& message,
             const Object* about) override;
    void LogException(const std::string& section, const std::exception& error) override;
};

// Plain lines to the console of the process.
class ConsoleLogStrategy : public ILoggingProvider {
public:
    std::string GetProviderType() const override { return "ConsoleLogStrategy"; }
    void Log(Severity severity, const std::string& section, const std::string& message,
             const Object* about) override;
    void LogException(const std::string& section, const std::exception& error) override;
};

class VantorLog : public VantorSingleton<VantorLog> {
    REGISTERED(VantorLog)
public:
    LoggingThreshold GetGlobalLoggingThreshold() const { return m_globalLoggingThreshold; }
    void SetGlobalLoggingThreshold(LoggingThreshold threshold) { m_globalLoggingThreshold = threshold; }

    void SetPlatform(std::string text) { m_platform = std::move(text); }
    void SetAppVersion(std::string text) { m_appVersion = std::move(text); }
    void SetDataVersion(std::string text) { m_dataVersion = std::move(text); }
    void SetUserId(std::string text) { m_userId = std::move(text); }
    void SetServerEnvironment(std::string text) { m_serverEnvironment = std::move(text); }
    void SetAdditionalData();  // passes the five on to the providers

    // Recommended stands for the global threshold. A second provider of a type is ignored.
    void EnableProvider(std::shared_ptr<ILoggingProvider> provider, LoggingThreshold threshold,
                        const std::string& token = "");
    std::vector<std::string> GetProviderTypes() const;  // of those that are enabled
    void UpdateProviderLoggingThreshold(const std::string& type, LoggingThreshold threshold);
    void UpdateAllProviderLoggingThresholds(LoggingThreshold threshold);

    // To all providers, or to the enabled one of a type. True when the game's own log took the line.
    bool Log(const std::string& section, const std::string& message, std::string_view type = "",
             const Object* about = nullptr);
    bool LogWarning(const std::string& section, const std::string& message, std::string_view type = "",
                    const Object* about = nullptr);
    bool LogError(const std::string& section, const std::string& message, std::string_view type = "",
                  const Object* about = nullptr);
    bool LogException(const std::exception& error, std::string_view type = "");

    void OnDestroy() override;

private:
    bool Write(Severity severity, const std::string& section, const std::string& message,
               std::string_view type, const Object* about);
    bool Each(Severity severity, std::string_view only, const std::function<void(ILoggingProvider&)>& write);

    LoggingThreshold m_globalLoggingThreshold = LoggingThreshold::Info;
    std::string m_serverEnvironment, m_platform, m_appVersion, m_dataVersion, m_userId;
    OrderedMap<std::string, std::shared_ptr<ILoggingProvider>> m_providerStrategiesDict;
};

}  // namespace torvex::game
