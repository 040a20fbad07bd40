// A provider passes the hub's calls to one service, in the form that the service wants. A descriptor names the
// provider, makes it, and carries its settings.
#pragma once

#include "engine/resource/resources.h"
#include "platform/analytics/payload.h"

namespace torvex::game {

struct AnalyticEvents {
    static constexpr const char *UserUpdate = "UserUpdate", *PurchaseItem = "PurchaseItem", *BuyIn = "BuyIn",
                                *CurrencyGiven = "CurrencyGiven", *CurrencySpent = "CurrencySpent",
                                *CurrencyBalance = "CurrencyBalance", *LevelComplete = "LevelComplete",
                                *UserGender = "UserGender", *StartSession = "StartSession",
                                *ResumeSession = "ResumeSession", *IAP = "IAP",
                                *DefaultRefCurrencyCode = "USD", *RefCurrencyCodeKey = "RefCurrencyCode",
                                *ProductRefPriceKey = "_RefPrice",
                                *FBRevenueReporting = "EnableFBRevenueReporting";
};

// One transaction of the store.
struct PurchaseData {
    std::string ProductID, GameItem;
    int32_t Quantity = 0;
    double LocalPrice = 0, ReferencePrice = 0;
    std::string ReferenceCurrencyCode, LocalCurrencyCode;
    std::string TransactionID, Base64Receipt, TransactionReceipt, Signature;
    bool IsActualSale = false;  // not a restore
};

// ---------------------------------------------------------------- settings, in content/data/VantorAnalytics

class AnalyticsProviderConfiguration : public DataAsset {
    REGISTERED(AnalyticsProviderConfiguration)
public:
    NESTED_ENUM(BuildType, int32_t, Any, Development, Release)
    NESTED_ENUM(PlatformType, int32_t, Android, Any, Editor, iOS)

    PlatformType Platform = PlatformType::Any;
    BuildType BuildConfiguration = BuildType::Any;
    bool EnableAgeRestrictions = false, VerboseLogging = false;
    std::string ProviderName;  // the descriptor's
};

class AmplitudeAnalyticsConfiguration : public AnalyticsProviderConfiguration {
    REGISTERED(AmplitudeAnalyticsConfiguration)
public:
    AmplitudeAnalyticsConfiguration();
    std::string ApiKey;  // from TORVEX_ANALYTICS_KEY; may be empty
};

class AppsflyerAnalyticsConfiguration : public AnalyticsProviderConfiguration {
    REGISTERED(AppsflyerAnalyticsConfiguration)
public:
    AppsflyerAnalyticsConfiguration();
    std::string DevKey;  // from TORVEX_ATTRIBUTION_KEY; may be empty
    std::string ApplicationId;
};

class FirebaseAnalyticsConfiguration : public AnalyticsProviderConfiguration {
    REGISTERED(FirebaseAnalyticsConfiguration)
public:
    FirebaseAnalyticsConfiguration();
};

class FirebaseCrashlyticsConfiguration : public AnalyticsProviderConfiguration {
    REGISTERED(FirebaseCrashlyticsConfiguration)
public:
    FirebaseCrashlyticsConfiguration();
    bool CaptureDebugLogs = true, CaptureWarningLogs = true, CaptureErrorLogs = true, CaptureAsserts = true,
         CaptureExceptions = true, CaptureAnalyticsEvents = true;
};

class EditorProviderConfiguration : public AnalyticsProviderConfiguration {
    REGISTERED(EditorProviderConfiguration)
public:
    EditorProviderConfiguration();
    bool LogEventsToConsole = false;
};

// ---------------------------------------------------------------- providers

// Only Initialize may throw. What a service throws is logged, so that the next provider still gets the call.
class IAnalyticsProvider {
public:
    virtual ~IAnalyticsProvider() = default;
    bool IsSessionStarted = false;

    virtual void Initialize(const Shared<AnalyticsProviderConfiguration>& configuration) = 0;
    virtual void StartSession() { IsSessionStarted = true; }
    virtual void EndSession() { IsSessionStarted = false; }
    virtual std::string GetProviderName() const = 0;
    virtual void Log(const std::string& eventName) { Log(eventName, ObjectPayload()); }
    virtual void Log(const std::string& eventName, const TextPayload& parameters) {
        Log(eventName, ToObjectPayload(parameters));
    }
    virtual void Log(const std::string& eventName, const ObjectPayload& parameters) = 0;
    virtual void LogUserProperties(const ObjectPayload& /*properties*/) {}
    virtual void LogCurrencyGiven(const std::string& sGivenCurrency, int nAmount,
                                  const std::string& rewardType, float bonus) = 0;
    virtual void LogPurchaseAttempt(const PurchaseData& purchaseData) = 0;
    virtual void LogCurrencySpent(const std::string& spentCurrency, int amount, const std::string& type,
                                  const std::string& name, float discount) = 0;
    virtual void ApplicationPaused(bool /*paused*/) {}
    virtual void SetUserId(const std::string& /*id*/) {}
    virtual void EnableAgeRestrictions(bool /*enable*/) {}
    virtual void EnableNoTracking(bool /*enable*/) {}
    virtual std::vector<std::string> GetDataProcessors() const {
        return {};
    }  // its names in matters of consent
};

// The names under which consent to the analytics services is kept.
struct IncludedDataProcessors {
    static constexpr const char *Amplitude = "Amplitude", *Firebase = "Firebase", *Appsflyer = "Appsflyer";
    static std::vector<std::string> GetDPSNames() { return {Amplitude, Firebase, Appsflyer}; }
};

// ---------------------------------------------------------------- descriptors

struct AnalyticsProvider {
    using Settings = AnalyticsProviderConfiguration;

    std::string RegistrationName;  // what masks call it
    std::function<std::shared_ptr<IAnalyticsProvider>()> Provider;
    Shared<Settings> Configuration;  // none when no asset fits

    const std::string& GetProviderName() const { return RegistrationName; }
    static Settings::PlatformType GetPlatformType();
    static Settings::BuildType GetBuildType() { return Settings::BuildType::Release; }
    // The asset of that name for this platform and build; one for the very platform wins over one for the very build.
    static Shared<Settings> ChooseConfiguration(const std::vector<Shared<Settings>>& assets,
                                                const std::string& name, Settings::PlatformType platform);

protected:
    template <class Strategy, class Asset>
    void TryLoadSettingsForConfiguration(const char* name);
};

struct AmplitudeAnalyticsProvider : AnalyticsProvider {
    static constexpr const char* Name = "AmplitudeAnalytics";
    AmplitudeAnalyticsProvider();
};
struct AppsflyerAnalyticsProvider : AnalyticsProvider {
    static constexpr const char* Name = "AppsflyerAnalytics";
    AppsflyerAnalyticsProvider();
};
struct FirebaseAnalyticsProvider : AnalyticsProvider {
    static constexpr const char* Name = "FirebaseAnalytics";
    FirebaseAnalyticsProvider();
};
struct FirebaseCrashlyticsProvider : AnalyticsProvider {
    static constexpr const char* Name = "FirebaseCrashyltics";  // masks and assets spell it so
    FirebaseCrashlyticsProvider();
};
struct EditorAnalyticsProvider : AnalyticsProvider {
    static constexpr const char* Name = "EditorAnalyticsProvider";
    EditorAnalyticsProvider();
};
struct VantorSupportAnalyticsProvider : AnalyticsProvider {
    static constexpr const char* Name = "VantorSupportAnalytics";
    VantorSupportAnalyticsProvider();
};

}  // namespace torvex::game
