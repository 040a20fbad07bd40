/*
 * Stands in for the analytics services and keeps a list of the calls they get. The constructor
 * installs one recording service per provider, each adding to the same list under a mutex, and the
 * destructor puts the local services back. Event queries look at Amplitude's calls alone, so an
 * event sent to several providers counts once.
 */
#include "recorded_analytics.h"

#include "core/list.h"
#include "platform/services/privacy.h"

namespace torvex::game {

class RecordedAnalytics::Service : public IEventService {
public:
    Service(const RecordedAnalytics& owner, std::string provider)
        : m_owner(owner.m_self), m_provider(std::move(provider)) {}

    void Call(std::string_view call, const std::string& name, const ObjectPayload& payload) override {
        // The service holds only a weak link to the recorder. Whoever still has the service after
        // the recorder is gone can call it, and nothing happens.
        const auto owner = m_owner.lock();
        if (!owner) return;
        // Thrown before the call is stored, so a failing provider leaves no trace in Calls().
        if ((*owner)->failingProvider == m_provider) throw Error(m_provider + " is down");
        const std::lock_guard lock((*owner)->m_mutex);
        (*owner)->m_calls.push_back({m_provider, std::string(call), name, payload});
    }

private:
    std::weak_ptr<RecordedAnalytics*> m_owner;
    std::string m_provider;
};

RecordedAnalytics::RecordedAnalytics(const std::string& remoteValuesPath) {
    const auto service = [this](const char* provider) { return std::make_shared<Service>(*this, provider); };
    // Consent given or refused earlier must not decide what gets recorded here.
    PrivacyConsent::Clear();
    AnalyticsServices::Install(
        {service("Amplitude"), service("Appsflyer"), service("Firebase"), service("Crashlytics"),
         remoteValuesPath.empty() ? AnalyticsServices::Local("").remoteValues
                                  : std::make_shared<RemoteValuesFile>(remoteValuesPath)});
}

RecordedAnalytics::~RecordedAnalytics() { AnalyticsServices::Install(AnalyticsServices::Local("")); }

std::vector<RecordedAnalytics::Call> RecordedAnalytics::Calls(const std::string& provider) const {
    const std::lock_guard lock(m_mutex);
    // An empty provider lets the calls of every provider through, in the order they came.
    return Filter(m_calls, [&](const Call& call) { return provider.empty() || call.provider == provider; });
}

void RecordedAnalytics::Clear() {
    const std::lock_guard lock(m_mutex);
    m_calls.clear();
}

std::vector<std::string> RecordedAnalytics::Names(const std::string& prefix) const {
    std::vector<std::string> names;
    for (const Call& call : Calls("Amplitude"))
        if (call.call == "LogEvent" && call.name.starts_with(prefix)) names.push_back(call.name);
    return names;
}

int RecordedAnalytics::Count(const std::string& name) const {
    // Counts exact names: Names() without a prefix gives all events, and the comparison does the
    // rest.
    return static_cast<int>(std::ranges::count(Names(), name));
}

RecordedAnalytics::Call RecordedAnalytics::Last(const std::string& prefix) const {
    Call last;
    // Each match overwrites the one before, so the latest is left, or an empty Call if none
    // matched.
    for (const Call& call : Calls("Amplitude"))
        if (call.call == "LogEvent" && call.name.starts_with(prefix)) last = call;
    return last;
}

std::string RecordedAnalytics::Call::Text(const std::string& key) const {
    const Value* value = payload.Find(key);
    return value ? PayloadText(*value) : "(no key)";
}

std::string RecordedAnalytics::Call::Entries() const {
    std::string text;
    for (const auto& [key, value] : payload)
        text += (text.empty() ? "" : " ") + key + "=" + PayloadText(value);
    return text;
}

}  // namespace torvex::game
