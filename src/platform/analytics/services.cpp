/*
 * Holds the analytics services of the current run and provides local ones, which append calls to a
 * log file and read remote values from a file. Start-up has two stages: FirebaseCommon::Initialize
 * queues its callback and starts the dependency check, whose result passes through
 * FinishDependencyCheck and DependencyCheckComplete to those waiting. Each stage keeps its state
 * in a SharedOutcome of the one Run, so it starts once and later callers get the known result.
 */
#include "platform/analytics/services.h"

#include <mutex>

#include "core/files.h"
#include "core/json.h"
#include "engine/app/arguments.h"
#include "engine/app/main_thread.h"
#include "engine/store/data_folder.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

class LocalEventService : public IEventService {
public:
    LocalEventService(std::string provider, std::string logPath)
        : m_provider(std::move(provider)), m_logPath(std::move(logPath)) {}

    void Call(std::string_view call, const std::string& name, const ObjectPayload& payload) override {
        if (m_logPath.empty()) return;
        const JsonObject line{{"time", Clock::UtcNow().ToIso()},
                              {"provider", m_provider},
                              {"call", call},
                              {"name", name},
                              {"payload", JsonObject(payload)}};
        // Static, and so shared by all instances: the local services write to the same file, and a
        // mutex in each would not keep their lines apart.
        static std::mutex mutex;
        const std::lock_guard lock(mutex);
        AppendToFile(m_logPath, ToJson(line) + "\n");
    }

private:
    const std::string m_provider, m_logPath;
};

// A result that several wait for, and that later callers get at once.
struct SharedOutcome {
    bool hasStarted = false;
    std::optional<bool> outcome;
    std::vector<std::function<void(bool)>> waiting;

    // The outcome is stored before the callbacks run, so one that asks again gets its answer at
    // once instead of joining the queue. Taking the list out first means that no callback runs
    // twice.
    void Finish(bool result) {
        outcome = result;
        for (const auto& callback : std::exchange(waiting, {}))
            if (callback) callback(result);
    }
};

struct Run {
    AnalyticsServices services;
    SharedOutcome dependencyCheck, startUp;
};

// Never destroyed: the crash reporter may be called while the program ends.
Run& CurrentRun() {
    // The first use fixes the log path. Without the event-log argument it is empty, and the local
    // event services then drop their calls.
    static Run& run =
        *new Run{AnalyticsServices::Local(Arguments::Has("event-log") ? DataFolder() + "/events.jsonl" : "")};
    return run;
}

void LogCheck(const std::string& text) {
    if (FirebaseCheckAndFixDependencies::m_enableDebugLogs)
        Debug::Log("FirebaseCheckAndFixDependencies {0}", text);
}

void FinishDependencyCheck(const std::string& status) {
    SharedOutcome& check = CurrentRun().dependencyCheck;
    // Any status other than exactly "Available" counts as a failure.
    const bool isAvailable = status == "Available";
    if (!isAvailable)
        VantorCore::LogError(Format("Could not resolve all Firebase dependencies: {0}", status));
    // Logged before Finish, which empties the list and would make the count 0.
    LogCheck(Format("Dependency check finished with result {0}. Number of callbacks to invoke: {1}", status,
                    check.waiting.size()));
    check.Finish(isAvailable);
}

}  // namespace

ObjectPayload ToObjectPayload(const TextPayload& payload) {
    ObjectPayload copy;
    for (const auto& [key, text] : payload) copy.Set(key, text ? Value(*text) : Value());
    return copy;
}

std::string PayloadText(const Value& value) {
    // An absent value is sorted out first, because the formatting needs a shape and data to read.
    return value.IsNothing() ? "" : FormatAll("{0}", {FormatArgument(*value.GetShape(), value.Data())});
}

// ---------------------------------------------------------------- the local services

AnalyticsServices AnalyticsServices::Local(const std::string& eventLogPath) {
    const auto service = [&](const char* provider) {
        return std::make_shared<LocalEventService>(provider, eventLogPath);
    };
    return {service("Amplitude"), service("Appsflyer"), service("Firebase"), service("Crashlytics"),
            std::make_shared<RemoteValuesFile>(Resources::PathOf("data", "RemoteValues"))};
}

const AnalyticsServices& AnalyticsServices::Current() { return CurrentRun().services; }
// Replaces the whole Run, so both outcomes start afresh and the check runs again for the new
// services. Callbacks still waiting in the old state are dropped.
void AnalyticsServices::Install(AnalyticsServices services) { CurrentRun() = {std::move(services)}; }

void RemoteValuesFile::CheckDependencies(std::function<void(const std::string&)> done) {
    MainThread::Post([done] { done("Available"); });
}

void RemoteValuesFile::Fetch(std::function<void(bool)> done) {
    bool succeeded = false;
    try {
        // Each fetch fills a new set and stores it only once the whole file has been read. A file
        // that fails halfway leaves the earlier fetched values in place, and the activated ones
        // don't change before Activate.
        const Values values = Values::New();
        for (const auto& [key, value] : ParseAnyJson(ReadFile(m_path).value_or("")).As<JsonObject>())
            values.Set(key, PayloadText(value));
        m_fetched = values;
        succeeded = true;
    } catch (const Error& error) {
        Debug::LogError("{0}: the remote values can't be read ({1}). The defaults apply.", m_path,
                        error.what());
    }
    MainThread::Post([done, succeeded] { done(succeeded); });
}

void RemoteValuesFile::Activate(std::function<void()> done) {
    m_activated = m_fetched;
    MainThread::Post(std::move(done));
}

// ---------------------------------------------------------------- start-up

void FirebaseCheckAndFixDependencies::StartDependencyCheck(std::function<void(bool)> callback) {
    SharedOutcome& check = CurrentRun().dependencyCheck;
    if (check.outcome) {
        LogCheck("Dependency check complete. Calling callback immediately.");
        if (callback) callback(*check.outcome);
        return;
    }
    // Queued before the check begins, so the callback isn't missed if the service answers within
    // CheckDependencies itself.
    check.waiting.push_back(std::move(callback));
    if (std::exchange(check.hasStarted, true))
        return LogCheck("Dependency check started. Storing callback to call when complete.");

    LogCheck("Starting Firebase dependency check.");
    try {
        AnalyticsServices::Current().remoteValues->CheckDependencies(&FinishDependencyCheck);
    } catch (const std::exception& error) {
        Debug::LogException(error, "while checking the analytics dependencies");
        // A check that throws still ends with a result, so those waiting get false instead of
        // never hearing back.
        MainThread::Post([] { FinishDependencyCheck("Unavailable"); });
    }
}

void FirebaseCommon::Initialize(std::function<void(bool)> callback) {
    SharedOutcome& startUp = CurrentRun().startUp;
    if (startUp.outcome) return callback(*startUp.outcome);

    startUp.waiting.push_back(std::move(callback));
    // Later callers only join the queue; the first one alone starts the check.
    if (!std::exchange(startUp.hasStarted, true))
        FirebaseCheckAndFixDependencies::StartDependencyCheck(&DependencyCheckComplete);
}

void FirebaseCommon::DependencyCheckComplete(bool succeeded) {
    if (!succeeded) VantorCore::LogError("Firebase: Could not resolve all Firebase dependencies.");
    CurrentRun().startUp.Finish(succeeded);
}

void FirebaseCommon::SetLogLevel(const std::string& level) {
    // The level travels as the name of the call, so a local service records it under "name" in its
    // log line.
    Guard(nullptr, "setting the analytics log level",
          [&] { AnalyticsServices::Current().appAnalytics->Call("SetLogLevel", level); });
}

}  // namespace torvex::game
