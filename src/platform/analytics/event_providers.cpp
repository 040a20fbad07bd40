// Product analytics and the attribution of installs.
#include "core/json.h"
#include "core/text.h"
#include "engine/app/arguments.h"
#include "platform/analytics/attribution.h"
#include "platform/analytics/provider_tools.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

using Settings = AnalyticsProviderConfiguration;

// An unset variable gives an empty string, so callers can't tell it from one that is set to
// nothing. The test is needed because a std::string can't be built from the null that getenv
// returns.
std::string FromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// Both report virtual currencies alike.
class CurrencyEventsStrategy : public IAnalyticsProvider {
public:
    // Numbers go out as text: an amount of 50 is sent as "50". The payload type is spelled out
    // because Log has an overload for each of the two payload types.
    void LogCurrencyGiven(const std::string& currency, int amount, const std::string& rewardType,
                          float bonus) override {
        Log(AnalyticEvents::CurrencyGiven, ObjectPayload{{"GivenCurrency", currency},
                                                         {"Amount", Text(amount)},
                                                         {"RewardType", rewardType},
                                                         {"Bonus", Text(bonus)}});
    }
    void LogCurrencySpent(const std::string& currency, int amount, const std::string& type,
                          const std::string& name, float discount) override {
        Log(AnalyticEvents::CurrencySpent, TextPayload{{"SpentCurrency", currency},
                                                       {"Amount", Text(amount)},
                                                       {"ItemType", type},
                                                       {"Item", name},
                                                       {"Discount", Text(discount)}});
    }
    // The strategies below take their provider name from IncludedDataProcessors, so the name given
    // here for consent matches an entry of GetDPSNames. It isn't the descriptor's name, which is
    // "AmplitudeAnalytics" and not "Amplitude".
    std::vector<std::string> GetDataProcessors() const override { return {GetProviderName()}; }

protected:
    // Silent until Initialize has copied VerboseLogging into m_logging.
    void Verbose(const std::string& message) const {
        if (m_logging)
            VantorCore::Log("<color=#ff00ff>VantorAnalytics[" + GetProviderName() + "]</color>" + message);
    }
    bool m_logging = false;
};

// Can run without a service: after Initialize its methods reach the service through Call, which
// does nothing while m_amplitude is null.
class AmplitudeAnalyticsStrategy : public CurrencyEventsStrategy {
public:
    static constexpr const char* DataProcessorId = IncludedDataProcessors::Amplitude;
    std::string GetProviderName() const override { return DataProcessorId; }

    void Initialize(const Shared<Settings>& configuration) override {
        // The service is looked up here and not at construction, so one installed in between is
        // still picked up. The test comes before Required: a missing service is logged and ends
        // the set-up, while missing settings throw.
        m_amplitude = AnalyticsServices::Current().productAnalytics;
        if (!m_amplitude)
            return VantorCore::LogError("VantorAnalytics[Amplitude]: ERROR no Amplitude instance exists!");
        const auto settings = Required<AmplitudeAnalyticsConfiguration>(configuration, *this);
        m_logging = settings->VerboseLogging;
        m_amplitude->Initialise(settings->ApiKey);
    }
    // Two calls reach the service in this order: StartSession itself, then LogEvent with the name
    // StartSession. IsSessionStarted is set even if both fail, because Send catches their
    // exceptions.
    void StartSession() override {
        Verbose("VantorAnalytics[Amplitude] - Starting session");
        Call("StartSession");
        Verbose("VantorAnalytics[Amplitude] - log event StartSession");
        Log(AnalyticEvents::StartSession);
        IsSessionStarted = true;
    }
    void EndSession() override {
        Verbose("VantorAnalytics[Amplitude] - ending session");
        Call("EndSession");
        IsSessionStarted = false;
    }
    // Only the return from a pause is reported; going into one sends nothing.
    void ApplicationPaused(bool paused) override {
        if (paused) return;
        Verbose("log event ResumeSession");
        Log(AnalyticEvents::ResumeSession);
    }
    void Log(const std::string& name) override { Call("LogEvent", name); }
    // A text that is absent stays an absent value in the converted payload and doesn't turn into
    // an empty string.
    void Log(const std::string& name, const TextPayload& parameters) override {
        LogEvent("VantorAnalytics[Amplitude] - log event ", name, ToObjectPayload(parameters));
    }
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        LogEvent("Log event ", name, parameters);
    }
    void LogUserProperties(const ObjectPayload& properties) override {
        Call("SetUserProperties", "", properties);
    }
    // The method runs on after the error, and Call then drops the ID because there is no service
    // to take it.
    void SetUserId(const std::string& id) override {
        VantorCore::Log("VantorAnalytics Setting user id to " + id);
        if (!m_amplitude)
            VantorCore::LogError(
                "VantorAnalytics[Amplitude] - can't set the user ID, as amplitude has not been created.");
        Call("SetUserId", id);
    }
    // One purchase makes two calls: LogRevenue under the product's ID, then an IAP event. They
    // carry different receipts, Base64Receipt with the signature in the first and
    // TransactionReceipt in the second, so one payload can't be reused for the other.
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        Call("LogRevenue", purchase.ProductID,
             {{"Quantity", purchase.Quantity},
              {"Price", purchase.ReferencePrice},
              {"Receipt", purchase.Base64Receipt},
              {"Signature", purchase.Signature}});
        Log(AnalyticEvents::IAP, ObjectPayload{{"ProductId", purchase.ProductID},
                                               {"Item", purchase.GameItem},
                                               {"Quantity", purchase.Quantity},
                                               {"Price", purchase.ReferencePrice},
                                               {"CurrencyCode", purchase.ReferenceCurrencyCode},
                                               {"Receipt", purchase.TransactionReceipt},
                                               {"LocalCurrency", purchase.LocalCurrencyCode},
                                               {"LocalPrice", purchase.LocalPrice},
                                               {"USDPrice", purchase.ReferencePrice}});
    }

private:
    void Call(std::string_view call, const std::string& name = "", const ObjectPayload& payload = {}) {
        if (m_amplitude) Send(m_amplitude, call, name, payload);
    }
    void LogEvent(const char* logPrefix, const std::string& name, const ObjectPayload& parameters) {
        Call("LogEvent", name, parameters);
        // Verbose tests m_logging too, but testing it here first saves turning the payload into
        // JSON when nothing will be written.
        if (m_logging) Verbose(logPrefix + name + " params: " + ToJson(JsonObject(parameters)));
    }

    std::shared_ptr<IEventService> m_amplitude;
};

// No service is behind this machine: nothing is known of the install, and a link is what the program was started with.
void AnswerAttribution(VantorAnalyticsAppsFlyerEventBridge& bridge) {
    bridge.onConversionDataSuccess(R"({"af_status":"Organic"})");
    const std::string link = Arguments::Text("link");
    if (link.empty()) return;
    const JsonObject data = JsonObject::New();
    // For "go?a=1&b=x=y&c" this stores a as "1" and b as "x=y", since only the first '=' splits a
    // parameter, and skips c, which has none. Without a '?' find returns npos, and npos + 1 wraps
    // round to 0, so the whole link is read as parameters. Escaped characters are stored as they
    // stand.
    for (const std::string& parameter : Split(link.substr(link.find('?') + 1), '&'))
        if (const size_t sign = parameter.find('='); sign != parameter.npos)
            data.Set(parameter.substr(0, sign), parameter.substr(sign + 1));
    bridge.onAppOpenAttribution(ToJson(data));
}

// Implements only the Log overload with an ObjectPayload. Through the base class the other two
// overloads end there as well, so the change of values to text happens in one place.
class AppsflyerAnalyticsStrategy : public CurrencyEventsStrategy {
public:
    static constexpr const char* DataProcessorId = IncludedDataProcessors::Appsflyer;
    std::string GetProviderName() const override { return DataProcessorId; }

    // The service starts once in a run, and the bridge exists from then on.
    void Initialize(const Shared<Settings>& configuration) override {
        if (VantorAnalyticsAppsFlyerEventBridge::Instance) return;
        // The settings come before the node is made, so if Required throws, no receiver is left
        // behind. The bridge has to exist before AnswerAttribution, which calls it directly.
        const auto settings = Required<AppsflyerAnalyticsConfiguration>(configuration, *this);
        m_logging = settings->VerboseLogging;
        const Ref<Node> receiver = Node::Make("AppsFlyerConversionData");
        const auto bridge = receiver->Add<VantorAnalyticsAppsFlyerEventBridge>();
        receiver->KeepAcrossScenes();
        m_service->Initialise(settings->DevKey);
        Send(m_service, "SetApplicationId", settings->ApplicationId);
        AnswerAttribution(*bridge);
    }
    void StartSession() override {
        Send(m_service, "Start");
        IsSessionStarted = true;
        Verbose("VantorAnalytics[AppsFlyer]: Start Session.");
    }
    // The flag is cleared before the call, and Send catches a failure, so the session counts as
    // ended whatever the service does.
    void EndSession() override {
        IsSessionStarted = false;
        Send(m_service, "Stop");
    }
    // This service gets every value as text. An absent value becomes an empty string here, whereas
    // the Amplitude strategy passes it on as absent.
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        ObjectPayload texts;
        for (const auto& [key, value] : parameters) texts.Set(key, PayloadText(value));
        Send(m_service, "LogEvent", name, texts);
    }
    void SetUserId(const std::string& id) override { Send(m_service, "SetUserId", id); }
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        // The price is in the buyer's local currency and serves as price and revenue alike; the
        // reference price isn't sent.
        Log("af_purchase", ObjectPayload{{"af_currency", purchase.LocalCurrencyCode},
                                         {"af_price", purchase.LocalPrice},
                                         {"af_revenue", purchase.LocalPrice},
                                         {"af_quantity", "1"},
                                         {"af_content_id", purchase.ProductID}});
    }

private:
    // Taken when the strategy is constructed and never changed, so a service installed later isn't
    // seen by a strategy that already exists.
    const std::shared_ptr<IEventService> m_service = AnalyticsServices::Current().attribution;
};

}  // namespace

// ApiKey isn't among the described fields; its value comes from the environment in the
// constructor. The same holds for DevKey below, where only ApplicationId is described.
DESCRIBE(AmplitudeAnalyticsConfiguration, AnalyticsProviderConfiguration) {}
DESCRIBE(AppsflyerAnalyticsConfiguration, AnalyticsProviderConfiguration) { FIELDS(ApplicationId); }

// ProviderName has to equal the descriptor's Name, because ChooseConfiguration passes over assets
// whose name differs.
AmplitudeAnalyticsConfiguration::AmplitudeAnalyticsConfiguration()
    : ApiKey(FromEnvironment("TORVEX_ANALYTICS_KEY")) {
    ProviderName = AmplitudeAnalyticsProvider::Name;
}
AppsflyerAnalyticsConfiguration::AppsflyerAnalyticsConfiguration()
    : DevKey(FromEnvironment("TORVEX_ATTRIBUTION_KEY")) {
    ProviderName = AppsflyerAnalyticsProvider::Name;
}
// Sets the name, the factory and the settings, but makes no strategy yet. If no asset fits,
// Configuration stays empty, and that shows up only when Initialize asks Required for it.
AmplitudeAnalyticsProvider::AmplitudeAnalyticsProvider() {
    TryLoadSettingsForConfiguration<AmplitudeAnalyticsStrategy, AmplitudeAnalyticsConfiguration>(Name);
}
// The strategy type comes first and its settings type second. The second also filters the assets:
// those that aren't of this type are left out before the choice is made.
AppsflyerAnalyticsProvider::AppsflyerAnalyticsProvider() {
    TryLoadSettingsForConfiguration<AppsflyerAnalyticsStrategy, AppsflyerAnalyticsConfiguration>(Name);
}

}  // namespace torvex::game
