#include "platform/analytics/providers.h"

#include <clocale>
#include <cwctype>

#include "core/json.h"
#include "core/log_entry.h"
#include "core/text.h"
#include "core/type_names.h"
#include "platform/analytics/attribution.h"
#include "platform/analytics/services.h"
#include "platform/device/vantor_core.h"
#include "platform/services/support.h"

namespace torvex::game {
namespace {

using Settings = AnalyticsProviderConfiguration;

std::string FromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

template <class Wanted>
Shared<Wanted> Required(const Shared<Settings>& configuration, const IAnalyticsProvider& provider) {
    const Shared<Wanted> wanted = configuration.As<Wanted>();
    if (!wanted) throw Error(provider.GetProviderName() + " has no configuration");
    return wanted;
}

void Send(const std::shared_ptr<IEventService>& service, std::string_view call, const std::string& name = "",
          const ObjectPayload& payload = {}) {
    try {
        service->Call(call, name, payload);
    } catch (const std::exception& error) {
        Debug::LogException(error, "from an analytics service, in {0} {1}", call, name);
    }
}

template <class T>
std::string Text(const T& value) {
    return Format("{0}", value);
}

// ---------------------------------------------------------------- product analytics and attribution

// Both report virtual currencies alike.
class CurrencyEventsStrategy : public IAnalyticsProvider {
public:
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
    std::vector<std::string> GetDataProcessors() const override { return {GetProviderName()}; }

protected:
    void Verbose(const std::string& message) const {
        if (m_logging)
            VantorCore::Log("<color=#ff00ff>VantorAnalytics[" + GetProviderName() + "]</color>" + message);
    }
    bool m_logging = false;
};

class AmplitudeAnalyticsStrategy : public CurrencyEventsStrategy {
public:
    static constexpr const char* DataProcessorId = IncludedDataProcessors::Amplitude;
    std::string GetProviderName() const override { return DataProcessorId; }

    void Initialize(const Shared<Settings>& configuration) override {
        m_amplitude = AnalyticsServices::Current().productAnalytics;
        if (!m_amplitude)
            return VantorCore::LogError("VantorAnalytics[Amplitude]: ERROR no Amplitude instance exists!");
        const auto settings = Required<AmplitudeAnalyticsConfiguration>(configuration, *this);
        m_logging = settings->VerboseLogging;
        m_amplitude->Initialise(settings->ApiKey);
    }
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
    void ApplicationPaused(bool paused) override {
        if (paused) return;
        Verbose("log event ResumeSession");
        Log(AnalyticEvents::ResumeSession);
    }
    void Log(const std::string& name) override { Call("LogEvent", name); }
    void Log(const std::string& name, const TextPayload& parameters) override {
        LogEvent("VantorAnalytics[Amplitude] - log event ", name, ToObjectPayload(parameters));
    }
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        LogEvent("Log event ", name, parameters);
    }
    void LogUserProperties(const ObjectPayload& properties) override {
        Call("SetUserProperties", "", properties);
    }
    void SetUserId(const std::string& id) override {
        VantorCore::Log("VantorAnalytics Setting user id to " + id);
        if (!m_amplitude)
            VantorCore::LogError(
                "VantorAnalytics[Amplitude] - can't set the user ID, as amplitude has not been created.");
        Call("SetUserId", id);
    }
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
        if (m_logging) Verbose(logPrefix + name + " params: " + ToJson(JsonObject(parameters)));
    }

    std::shared_ptr<IEventService> m_amplitude;
};

class AppsflyerAnalyticsStrategy : public CurrencyEventsStrategy {
public:
    static constexpr const char* DataProcessorId = IncludedDataProcessors::Appsflyer;
    std::string GetProviderName() const override { return DataProcessorId; }

    // The service starts once in a run, and the bridge exists from then on.
    void Initialize(const Shared<Settings>& configuration) override {
        if (VantorAnalyticsAppsFlyerEventBridge::Instance) return;
        const auto settings = Required<AppsflyerAnalyticsConfiguration>(configuration, *this);
        m_logging = settings->VerboseLogging;
        const Ref<Node> receiver = Node::Make("AppsFlyerConversionData");
        receiver->Add<VantorAnalyticsAppsFlyerEventBridge>();
        receiver->KeepAcrossScenes();
        m_service->Initialise(settings->DevKey);
        Send(m_service, "SetApplicationId", settings->ApplicationId);
    }
    void StartSession() override {
        Send(m_service, "Start");
        IsSessionStarted = true;
        Verbose("VantorAnalytics[AppsFlyer]: Start Session.");
    }
    void EndSession() override {
        IsSessionStarted = false;
        Send(m_service, "Stop");
    }
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        ObjectPayload texts;
        for (const auto& [key, value] : parameters) texts.Set(key, PayloadText(value));
        Send(m_service, "LogEvent", name, texts);
    }
    void SetUserId(const std::string& id) override { Send(m_service, "SetUserId", id); }
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        Log("af_purchase", ObjectPayload{{"af_currency", purchase.LocalCurrencyCode},
                                         {"af_price", purchase.LocalPrice},
                                         {"af_revenue", purchase.LocalPrice},
                                         {"af_quantity", "1"},
                                         {"af_content_id", purchase.ProductID}});
    }

private:
    const std::shared_ptr<IEventService> m_service = AnalyticsServices::Current().attribution;
};

// ---------------------------------------------------------------- app analytics and crash reports

// Both use the standard commerce events.
class CommerceEventsStrategy : public IAnalyticsProvider,
                               public std::enable_shared_from_this<CommerceEventsStrategy> {
public:
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        Log("purchase", ObjectPayload{{"currency", purchase.LocalCurrencyCode},
                                      {"value", purchase.LocalPrice},
                                      {"price", purchase.LocalPrice},
                                      {"transaction_id", purchase.TransactionID},
                                      {"item_id", purchase.ProductID},
                                      {"item_name", purchase.GameItem},
                                      {"quantity", Text(purchase.Quantity)}});
    }
    void LogCurrencySpent(const std::string& currency, int amount, const std::string&,
                          const std::string& name, float) override {
        Log("spend_virtual_currency",
            ObjectPayload{{"item_name", name}, {"virtual_currency_name", currency}, {"value", Text(amount)}});
    }
    void LogCurrencyGiven(const std::string& currency, int amount, const std::string&, float) override {
        Log("earn_virtual_currency",
            ObjectPayload{{"virtual_currency_name", currency}, {"value", Text(amount)}});
    }

protected:
    // Start runs after the shared start-up, whatever its outcome, unless the provider is gone by then.
    void JoinStartUp(bool isVerbose) {
        FirebaseCommon::Initialize([self = weak_from_this(), isVerbose](bool) {
            const auto strategy = self.lock();
            if (!strategy) return;
            if (isVerbose) FirebaseCommon::SetLogLevel("Verbose");
            strategy->Start();
        });
    }
    virtual void Start() = 0;
};

// The first code points of a text; for a name, only its letters, digits and underscores.
std::string Cut(std::string_view text, int length, bool isName = false) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string cut;
    try {
        while (!text.empty() && length > 0) {
            const char32_t character = TakeCharacter(text);
            if (isName && character != '_' && !iswalnum_l(character, unicode)) continue;
            AppendCharacter(cut, character);
            --length;
        }
    } catch (const FormatError&) {  // broken UTF-8 ends the text
    }
    return cut;
}

class FirebaseAnalyticsStrategy : public CommerceEventsStrategy {
public:
    static constexpr const char* DataProcessorId = IncludedDataProcessors::Firebase;
    std::string GetProviderName() const override { return DataProcessorId; }
    std::vector<std::string> GetDataProcessors() const override { return {DataProcessorId}; }

    void Initialize(const Shared<Settings>& configuration) override {
        JoinStartUp(Required<Settings>(configuration, *this)->VerboseLogging);
    }
    void SetUserId(const std::string& id) override { Send(m_service, "SetUserId", id); }
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        ObjectPayload sent;
        int room = kMaxParameters;
        for (const auto& [key, value] : parameters) {
            if (room-- == 0) break;
            sent.Set(Cut(key, kMaxName, true), Parameter(value));
        }
        Send(m_service, "LogEvent", Cut(name, kMaxName, true), sent);
    }
    void LogUserProperties(const ObjectPayload& properties) override {
        ObjectPayload sent;
        for (const auto& [key, value] : properties) {
            if (value.IsNothing())
                Debug::LogError("Value of parameter with key {0} was null", key);
            else
                sent.Set(Cut(key, kMaxPropertyName, true), Cut(PayloadText(value), kMaxPropertyValue));
        }
        Send(m_service, "SetUserProperties", "", sent);
    }

private:
    static constexpr int kMaxParameters = 25, kMaxName = 40, kMaxValue = 100, kMaxPropertyName = 24,
                         kMaxPropertyValue = 36;

    void Start() override { Send(m_service, "EnableCollection"); }
    static Value Parameter(const Value& value) {
        if (value.IsNothing()) return "Null";
        if (const auto number = value.If<int32_t>()) return int64_t{*number};
        if (const auto number = value.If<uint8_t>()) return int64_t{*number};
        if (const auto number = value.If<float>()) return double{*number};
        return value.Is<int64_t>() || value.Is<double>() ? value : Cut(PayloadText(value), kMaxValue);
    }

    const std::shared_ptr<IEventService> m_service = AnalyticsServices::Current().appAnalytics;
};

class FirebaseCrashlyticsStrategy : public CommerceEventsStrategy {
public:
    ~FirebaseCrashlyticsStrategy() override {
        if (m_firebaseCrashlyticsReady) Debug::RemoveListener(&OnLogLines);
    }
    std::string GetProviderName() const override { return "Crashlytics"; }

    void Initialize(const Shared<Settings>& configuration) override {
        m_configuration = Required<FirebaseCrashlyticsConfiguration>(configuration, *this);
        JoinStartUp(m_configuration->VerboseLogging);
    }
    void SetUserId(const std::string& id) override {
        Debug::Assert(!id.empty(), "Crashlytics requires a valid user id");
        if (!id.empty()) Report("SetUserId", id);
    }
    // A breadcrumb; the entries also become the report's custom keys.
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        if (!m_firebaseCrashlyticsReady || !m_configuration->CaptureAnalyticsEvents) return;
        if (parameters.IsEmpty()) return Report("Log", Format("Analytics Event Push: {0} -> null", name));

        std::string entries;
        ObjectPayload customKeys;
        for (const auto& [key, value] : parameters) {
            const std::string text = PayloadText(value);
            entries += (entries.empty() ? "" : ", ") + key + ": " + text;
            customKeys.Set(key, text);
        }
        Report("Log", Format("Analytics Event: {0} -> {1}", name, entries), customKeys);
    }

private:
    void Start() override {
        s_listening = std::static_pointer_cast<FirebaseCrashlyticsStrategy>(shared_from_this());
        Debug::AddListener(&OnLogLines);
        m_firebaseCrashlyticsReady = true;
    }

    // From any thread. An exception that nobody catches is logged before the program ends, so it comes here too.
    static void OnLogLines(Severity severity, const Object*, std::span<const std::string> lines) {
        const auto strategy = s_listening.load().lock();
        if (!strategy || s_isReporting) return;
        const LogEntry entry = LogEntry::FromLines(lines);
        const FirebaseCrashlyticsConfiguration& capture = *strategy->m_configuration;
        const auto log = [&](bool isCaptured, const char* format) {
            if (isCaptured) strategy->Report("Log", Format(format, entry.message));
        };
        if (entry.isException) {
            if (capture.CaptureExceptions) strategy->Report("LogException", entry.message);
        } else if (entry.topic == Topic::Assert) {
            log(capture.CaptureAsserts, "Assert: {0}");
        } else if (severity == Severity::Error) {
            log(capture.CaptureErrorLogs, "Error: {0}");
        } else if (severity == Severity::Warning) {
            log(capture.CaptureWarningLogs, "Warning: {0}");
        } else {
            log(capture.CaptureDebugLogs, "Log: {0}");
        }
    }

    // What the service logs, or its failure, must not come back to it.
    void Report(std::string_view call, const std::string& text, const ObjectPayload& customKeys = {}) const {
        s_isReporting = true;
        Send(m_service, call, text, customKeys);
        s_isReporting = false;
    }

    static inline std::atomic<std::weak_ptr<FirebaseCrashlyticsStrategy>> s_listening;
    static inline thread_local bool s_isReporting = false;
    const std::shared_ptr<IEventService> m_service = AnalyticsServices::Current().crashReporter;
    Shared<FirebaseCrashlyticsConfiguration> m_configuration;
    bool m_firebaseCrashlyticsReady = false;
};

// ---------------------------------------------------------------- without a service

// For runs that a tool starts: names the calls in the log, without their payloads.
class EditorAnalyticStrategy : public IAnalyticsProvider {
public:
    std::string GetProviderName() const override { return "Editor"; }
    void Initialize(const Shared<Settings>& configuration) override {
        m_logging = Required<EditorProviderConfiguration>(configuration, *this)->LogEventsToConsole;
    }
    void StartSession() override {
        Write("StartSession");
        IsSessionStarted = true;
    }
    void EndSession() override {
        Write("EndSession");
        IsSessionStarted = false;
    }
    void Log(const std::string& name, const TextPayload&) override { Write("Log (" + name + ") "); }
    void Log(const std::string& name, const ObjectPayload&) override { Write("Log (" + name + ")"); }
    void LogUserProperties(const ObjectPayload&) override { Write("LogUserProperties"); }
    void LogCurrencyGiven(const std::string&, int, const std::string&, float) override {
        Write("LogCurrencyGiven");
    }
    void LogPurchaseAttempt(const PurchaseData&) override { Write("LogPurchaseAttempt"); }
    void LogCurrencySpent(const std::string&, int, const std::string&, const std::string&, float) override {
        Write("LogCurrencySpent");
    }
    void ApplicationPaused(bool) override { Write("ApplicationPaused"); }
    void SetUserId(const std::string& id) override { Write("SetUserId (" + id + ")"); }
    void EnableAgeRestrictions(bool enable) override { Write(Format("EnableAgeRestrictions({0})", enable)); }
    void EnableNoTracking(bool enable) override { Write(Format("EnableNoTracking({0})", enable)); }

private:
    void Write(const std::string& text) const {
        if (m_logging) Debug::Log("VantorAnalytics::EditorAnalyticsStrategy::{0}", text);
    }
    bool m_logging = false;
};

// Leaves short texts that customer support sees beside a later conversation.
class VantorSupportStrategy : public IAnalyticsProvider {
public:
    std::string GetProviderName() const override { return "VantorSupport"; }
    void Initialize(const Shared<Settings>&) override {}
    void StartSession() override {}
    void EndSession() override {}
    void Log(const std::string& name, const TextPayload&) override { LeaveBreadcrumb(name); }
    void Log(const std::string& name, const ObjectPayload&) override { LeaveBreadcrumb(name); }
    void LogCurrencyGiven(const std::string& currency, int amount, const std::string&, float) override {
        LeaveBreadcrumb(Format("CurrencyGiven.{0}{1}", currency, amount));
    }
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        LeaveBreadcrumb("IAP." + purchase.ProductID);
    }
    void LogCurrencySpent(const std::string& currency, int amount, const std::string&,
                          const std::string& name, float) override {
        LeaveBreadcrumb(Format("Spent {0} {1} on {2}", amount, currency, name));
    }

private:
    static void LeaveBreadcrumb(const std::string& text) {
        if (VantorSupport::Exists()) VantorSupport::Get()->LeaveBreadcrumb(text);
    }
};

}  // namespace

// ---------------------------------------------------------------- settings and descriptors

DESCRIBE(AnalyticsProviderConfiguration, DataAsset) {
    FIELDS(Platform, BuildConfiguration, EnableAgeRestrictions, VerboseLogging, ProviderName);
}
DESCRIBE(AmplitudeAnalyticsConfiguration, AnalyticsProviderConfiguration) {}
DESCRIBE(AppsflyerAnalyticsConfiguration, AnalyticsProviderConfiguration) { FIELDS(ApplicationId); }
DESCRIBE(FirebaseAnalyticsConfiguration, AnalyticsProviderConfiguration) {}
DESCRIBE(FirebaseCrashlyticsConfiguration, AnalyticsProviderConfiguration) {
    FIELDS(CaptureDebugLogs, CaptureWarningLogs, CaptureErrorLogs, CaptureAsserts, CaptureExceptions,
           CaptureAnalyticsEvents);
}
DESCRIBE(EditorProviderConfiguration, AnalyticsProviderConfiguration) { FIELDS(LogEventsToConsole); }

AmplitudeAnalyticsConfiguration::AmplitudeAnalyticsConfiguration()
    : ApiKey(FromEnvironment("TORVEX_ANALYTICS_KEY")) {
    ProviderName = AmplitudeAnalyticsProvider::Name;
}
AppsflyerAnalyticsConfiguration::AppsflyerAnalyticsConfiguration()
    : DevKey(FromEnvironment("TORVEX_ATTRIBUTION_KEY")) {
    ProviderName = AppsflyerAnalyticsProvider::Name;
}
FirebaseAnalyticsConfiguration::FirebaseAnalyticsConfiguration() {
    ProviderName = FirebaseAnalyticsProvider::Name;
}
FirebaseCrashlyticsConfiguration::FirebaseCrashlyticsConfiguration() {
    ProviderName = FirebaseCrashlyticsProvider::Name;
}
EditorProviderConfiguration::EditorProviderConfiguration() { ProviderName = EditorAnalyticsProvider::Name; }

Settings::PlatformType AnalyticsProvider::GetPlatformType() {
    using enum Settings::PlatformType;
    if (VantorCore::IsDeviceEditor()) return Editor;
    return VantorCore::IsDeviceIOS() ? iOS : VantorCore::IsDeviceAndroid() ? Android : Any;
}

Shared<Settings> AnalyticsProvider::ChooseConfiguration(const std::vector<Shared<Settings>>& assets,
                                                        const std::string& name,
                                                        Settings::PlatformType platform) {
    for (const auto wantedPlatform : {platform, Settings::PlatformType::Any})
        for (const auto wantedBuild : {GetBuildType(), Settings::BuildType::Any})
            for (const Shared<Settings>& asset : assets)
                if (asset->ProviderName == name && asset->Platform == wantedPlatform &&
                    asset->BuildConfiguration == wantedBuild)
                    return asset;
    return nullptr;
}

template <class Strategy, class Asset>
void AnalyticsProvider::TryLoadSettingsForConfiguration(const char* name) {
    RegistrationName = name;
    Provider = [] { return std::make_shared<Strategy>(); };

    std::vector<Shared<Settings>> assets;
    for (const std::string& file : Resources::Names(DataAsset::kFolder))
        if (Resources::PathOf(DataAsset::kFolder, file).find("/VantorAnalytics/") != std::string::npos)
            if (const auto asset = Resources::Load<DataAsset>(file).As<Asset>()) assets.push_back(asset);
    Configuration = ChooseConfiguration(assets, name, GetPlatformType());
    if (!Configuration)
        Debug::Log("No matching configuration not found for {0}", TypeUtils::Name(TypeNameOf<Strategy>()));
}

AmplitudeAnalyticsProvider::AmplitudeAnalyticsProvider() {
    TryLoadSettingsForConfiguration<AmplitudeAnalyticsStrategy, AmplitudeAnalyticsConfiguration>(Name);
}
AppsflyerAnalyticsProvider::AppsflyerAnalyticsProvider() {
    TryLoadSettingsForConfiguration<AppsflyerAnalyticsStrategy, AppsflyerAnalyticsConfiguration>(Name);
}
FirebaseAnalyticsProvider::FirebaseAnalyticsProvider() {
    TryLoadSettingsForConfiguration<FirebaseAnalyticsStrategy, Settings>(Name);
}
FirebaseCrashlyticsProvider::FirebaseCrashlyticsProvider() {
    TryLoadSettingsForConfiguration<FirebaseCrashlyticsStrategy, FirebaseCrashlyticsConfiguration>(Name);
}
EditorAnalyticsProvider::EditorAnalyticsProvider() {
    TryLoadSettingsForConfiguration<EditorAnalyticStrategy, EditorProviderConfiguration>(Name);
}
VantorSupportAnalyticsProvider::VantorSupportAnalyticsProvider() {
    RegistrationName = Name;
    Configuration = Make<AnalyticsProviderConfiguration>();  // it has no settings
    Provider = [] { return std::make_shared<VantorSupportStrategy>(); };
}

}  // namespace torvex::game
