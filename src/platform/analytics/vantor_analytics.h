// The analytics hub: passes every call to the providers that it is meant for, in the order of their registration.
#pragma once

#include "platform/analytics/attribution.h"
#include "platform/analytics/providers.h"
#include "platform/analytics/remote_configuration.h"
#include "platform/service.h"
#include "platform/services/privacy.h"

namespace torvex::game {

struct VantorAnalyticsConfiguration {
    std::vector<AnalyticsProvider> Modules;
    std::shared_ptr<AppsflyerAttributionProvider> AttributionProvider;  // may be none
    bool VerboseLogging = false, AutoInitializeAttribution = true;
    bool TryLogStoreAnalytics = true, TryLogDeepLink = true, TryLogAdRevenue = true;
};

class AnalyticsConfigurationBuilder {
public:
    using Builder = AnalyticsConfigurationBuilder;
    Builder& WithAnalyticsProvider(AnalyticsProvider provider);
    Builder& WithAnalyticsProviders(std::vector<AnalyticsProvider> providers) {
        return Set(m_configuration.Modules, std::move(providers));
    }
    Builder& WithAttributionProvider(std::shared_ptr<AppsflyerAttributionProvider> provider) {
        return Set(m_configuration.AttributionProvider, std::move(provider));
    }
    Builder& VerboseLogging(bool isOn) { return Set(m_configuration.VerboseLogging, isOn); }
    Builder& AutoInitializeAttribution(bool isOn) {
        return Set(m_configuration.AutoInitializeAttribution, isOn);
    }
    Builder& LogStoreAnalytics(bool isOn) { return Set(m_configuration.TryLogStoreAnalytics, isOn); }
    Builder& LogDeepLinks(bool isOn) { return Set(m_configuration.TryLogDeepLink, isOn); }
    Builder& LogAdRevenue(bool isOn) { return Set(m_configuration.TryLogAdRevenue, isOn); }
    const VantorAnalyticsConfiguration& Build() const { return m_configuration; }

private:
    template <class T>
    Builder& Set(T& field, T value) {
        field = std::move(value);
        return *this;
    }
    VantorAnalyticsConfiguration m_configuration;
};

class VantorAnalytics : public VantorSingleton<VantorAnalytics> {
    REGISTERED(VantorAnalytics)
public:
    using PurchaseData = game::PurchaseData;
    using Mask = std::vector<std::string>;  // registration names; empty for all providers

    static inline AttributionSignal OnConversionDataReceived, OnAppOpenAttribution;
    static inline Signal<const std::string&> ProviderStarted;
    Signal<> ABTestDataPrepare, ABTestDataReceived,
        ABTestDataFinished;  // in this order, after each activation

    // ---- set-up
    void Init(const VantorAnalyticsConfiguration& configuration);
    void AddAndInitializeProvider(
        const AnalyticsProvider& descriptor);  // one that fails is logged and left out
    void AddAndInitializeProviders(const std::vector<AnalyticsProvider>& descriptors);
    std::vector<std::string> GetActiveProviderNames() const;  // the providers' own
    Mask GetRegistrationNames() const;                        // in the same order
    void StartSession();
    void EndSession();
    void SetUserID(const std::string& id);
    std::string GetUserId() const;

    // ---- events that only a sample of all devices sends
    void Log(const std::string& name, const Mask& mask = {});
    void Log(const std::string& name, const TextPayload& payload, const Mask& mask = {});
    void LogWithPayload(const std::string& name, const TextPayload& payload, const Mask& mask = {}) {
        Log(name, payload, mask);
    }
    // About one device in `rate`, always the same ones. None when the id doesn't end in eight hexadecimal digits.
    static std::optional<bool> IsInSample(std::string_view advertisingId, int rate);
    static inline std::string (*AdvertisingId)() = nullptr;  // in place of the device's, for tests

    // ---- what every device sends
    void Log(const std::string& name, const ObjectPayload& payload, const Mask& mask = {});
    void LogUserUpdate(const TextPayload& properties, const Mask& mask = {});
    void LogUserUpdate(const ObjectPayload& properties, const Mask& mask = {});
    void LogCurrencyGiven(const std::string& currency, int amount, const std::string& rewardType, float bonus,
                          const Mask& mask = {});
    void LogCurrencySpent(const std::string& currency, int amount, const std::string& itemType,
                          const std::string& itemName, float discount, const Mask& mask = {});
    void LogCurrencyBalance(const std::string& currency, int balance, const Mask& mask = {});
    void LogPurchaseAttempt(const PurchaseData& purchase);  // once for each transaction

    // ---- attribution and consent
    bool CanInitAttribution() const { return m_attributionProvider && !m_attributionInited; }
    void InitAttribution();
    void StartAttributionSession();
    const std::shared_ptr<AppsflyerAttributionProvider>& Attribution() const { return m_attributionProvider; }
    void OnProcessConsent(const std::string& dataProcessor, PrivacyConsent::ConsentTypes type,
                          bool isEnabled);
    void EnableAgeRestricted(const std::string& dataProcessor, bool isEnabled);

    // ---- remote values; the default when there is none, or when its text doesn't read
    RemoteConfiguration& RemoteConfig() const { return *m_remoteConfiguration; }
    bool HasReceivedABTestData() const { return RemoteConfig().HasReceivedABTestData(); }
    const RemoteConfiguration::Values& ABTestData() const { return RemoteConfig().ABTestData(); }
    static std::string GetABTestAttributeString(const std::string& name, const std::string& otherwise) {
        return RemoteConfiguration::GetABTestAttributeString(name, otherwise);
    }
    static int GetABTestAttributeInt(const std::string& name, int otherwise);
    static bool GetABTestAttributeBool(const std::string& name, bool otherwise);
    static float GetABTestAttributeFloat(const std::string& name, float otherwise);
    static std::string GetABTestItemAttributeString(const std::string& item, const std::string& name,
                                                    const std::string& otherwise) {
        return RemoteConfiguration::GetABTestItemAttributeString(item, name, otherwise);
    }
    static int GetABTestItemAttributeInt(const std::string& item, const std::string& name, int otherwise) {
        return GetABTestAttributeInt(item + "." + name, otherwise);
    }
    static bool GetABTestItemAttributeBool(const std::string& item, const std::string& name, bool otherwise) {
        return GetABTestAttributeBool(item + "." + name, otherwise);
    }
    static float GetABTestItemAttributeFloat(const std::string& item, const std::string& name,
                                             float otherwise) {
        return GetABTestAttributeFloat(item + "." + name, otherwise);
    }

    void OnAppPause(bool isPaused) override;
    void OnDestroy() override { m_analyticProviders.Clear(); }

private:
    std::vector<std::shared_ptr<IAnalyticsProvider>> Select(const Mask& mask = {}) const;
    void AttachCompanions();
    void DetermineEventSampling();
    void ProcessABTestData();
    void WarnUnlessInitialised(const std::string& attempt) const;

    OrderedMap<std::string, std::shared_ptr<IAnalyticsProvider>> m_analyticProviders;
    std::shared_ptr<AppsflyerAttributionProvider> m_attributionProvider;
    std::shared_ptr<RemoteConfiguration> m_remoteConfiguration = std::make_shared<RemoteConfiguration>();
    VantorAnalyticsConfiguration m_configuration;
    int32_t m_eventSamplingRate = 1;
    bool m_attributionInited = false, m_initialized = false, m_eventsSampled = true;
    TextMap<std::string> m_transactionReceiptDict;  // of this run
};

}  // namespace torvex::game
