// The outside services as the providers see them. The game ships with local ones, so nothing leaves the machine.
//
// A change of consent does nothing in the providers. Whoever connects a real service must settle that first.
#pragma once

#include "platform/analytics/payload.h"

namespace torvex::game {

// A service that is only told things. The crash reporter is called from any thread.
class IEventService {
public:
    virtual ~IEventService() = default;
    virtual void Initialise(const std::string& /*key*/) {}
    virtual void Call(std::string_view call, const std::string& name = "",
                      const ObjectPayload& payload = {}) = 0;
};

// Every operation answers in a later frame, on the main thread.
class IRemoteValuesService {
public:
    using Values = Dictionary<std::string, std::string>;
    virtual ~IRemoteValuesService() = default;
    virtual void CheckDependencies(std::function<void(const std::string& status)> done) = 0;  // "Available"
    virtual void Fetch(std::function<void(bool succeeded)> done) = 0;
    virtual void Activate(std::function<void()> done) = 0;  // what was fetched last
    virtual Values Activated() const = 0;                   // none before the first activation
};

// Reads a JSON object of keys and values at every fetch.
class RemoteValuesFile : public IRemoteValuesService {
public:
    explicit RemoteValuesFile(std::string path) : m_path(std::move(path)) {}
    void CheckDependencies(std::function<void(const std::string&)> done) override;
    void Fetch(std::function<void(bool)> done) override;
    void Activate(std::function<void()> done) override;
    Values Activated() const override { return m_activated; }

private:
    std::string m_path;
    Values m_fetched, m_activated;
};

struct AnalyticsServices {
    std::shared_ptr<IEventService> productAnalytics, attribution, appAnalytics, crashReporter;
    std::shared_ptr<IRemoteValuesService> remoteValues;

    // With a path, each call is appended to that file as a line of JSON.
    static AnalyticsServices Local(const std::string& eventLogPath);
    static const AnalyticsServices& Current();
    // Takes the place of the current ones. Their start-up begins anew.
    static void Install(AnalyticsServices services);
};

// The one check per run that must pass before app analytics, crash reports or remote values are used.
struct FirebaseCheckAndFixDependencies {
    static inline bool m_enableDebugLogs = false;
    // Calls back once: at once when the check has finished, else when it does.
    static void StartDependencyCheck(std::function<void(bool isAvailable)> callback);
};

// The start-up that those three share. It calls back whatever the outcome; each of them decides.
struct FirebaseCommon {
    static void Initialize(std::function<void(bool succeeded)> callback);
    static void DependencyCheckComplete(bool succeeded);
    static void SetLogLevel(const std::string& level);
};

}  // namespace torvex::game
