// Which privacy modes are on for each service that processes the player's data. The consent flow writes them anew at
// every start; the services listen.
#pragma once

#include "core/signal.h"
#include "engine/engine.h"

namespace torvex::game {

class PrivacyConsent : public Component {
    REGISTERED(PrivacyConsent)
public:
    NESTED_ENUM(ConsentTypes, int32_t, GDPR, COPPA, CCPA, FullPrivacy, NoTracking)
    struct DPSState {
        std::string Name;  // of the service
        ConsentTypes Consent = ConsentTypes::GDPR;
        bool Allow = false;  // the mode is on
    };

    // Tells every enabled component, also when nothing changes.
    static void SetConsentStateFor(const std::string& name, ConsentTypes type, bool allow);
    static std::vector<DPSState> GetStatusesForDps(
        const std::string& name);  // in the order of their first setting
    static bool HasConsentPersmisionForDPS(const std::string& name) {
        return !GetStatusesForDps(name).empty();
    }
    static bool HasConsentPersmisionForDPSs(const std::vector<std::string>& names);
    static void Clear() { m_dps.clear(); }  // as at the start of a run

    Signal<const std::string&, ConsentTypes, bool> OnUpdated;

    // For a service that starts late: replays the entries of its names, then passes on every change.
    template <class T>
    void Follow(const std::vector<std::string>& names, T* service,
                void (T::*onConsent)(const std::string&, ConsentTypes, bool)) {
        for (const std::string& name : names)
            for (const DPSState& state : GetStatusesForDps(name))
                (service->*onConsent)(state.Name, state.Consent, state.Allow);
        OnUpdated.Add(service, onConsent);
    }

    void OnEnable() override { m_listeners.push_back(this); }
    void OnDisable() override { std::erase(m_listeners, Ref(this)); }

private:
    static std::vector<Ref<PrivacyConsent>> m_listeners;
    static std::vector<DPSState> m_dps;
};

// The player's one decision whether his data may be sold.
class CCPAConsent : public Component {
    REGISTERED(CCPAConsent)
public:
    NESTED_ENUM(CCPADecision, int32_t, None, DontLimitDataUse, LimitedDataUse)

    static bool HasCCPADecision() { return m_ccpaDecision != CCPADecision::None; }
    static CCPADecision UserCCPADecision() { return m_ccpaDecision; }
    static void DontLimitDataUse() { Decide(CCPADecision::DontLimitDataUse); }
    static void LimitDataUse() { Decide(CCPADecision::LimitedDataUse); }

    Signal<CCPADecision> CCPAConsentUpdated;

    void OnEnable() override { m_consentListeners.push_back(this); }
    void OnDisable() override { std::erase(m_consentListeners, Ref(this)); }

private:
    static void Decide(CCPADecision decision);

    static std::vector<Ref<CCPAConsent>> m_consentListeners;
    static inline CCPADecision m_ccpaDecision = CCPADecision::None;
};

// The advert networks, by the names under which consent to them is kept.
struct AdsDataProcessors {
    static constexpr const char *AppLovin = "AppLovin", *FacebookAudienceNetwork = "FacebookAudienceNetwork",
                                *HyprMX = "HyprMX", *IronSource = "ironSource", *Mintegral = "Mintegral",
                                *UnityAds = "UnityAds", *GoogleAds = "GoogleAds", *SuperSonic = "SuperSonic",
                                *Fyber = "Fyber";
    static std::vector<std::string> GetDPSNames();
};

struct DataProcessor {
    std::string name;
    std::string templateId;  // in the consent form
};

// All services that consent applies to.
struct DataProcessors {
    static std::vector<DataProcessor> GetDataProcessingServices();
};

struct Privacy {
    static void SetCoppaEnabled(const std::string& name, bool isEnabled);
    static void EnableFullPrivacyForDataProcessor(const std::string& name, bool isEnabled);
    static void SetLimitTrackingEnabled(const std::string& name, bool isEnabled);
    static void SetCCPAEnabled(const std::string& name, bool isEnabled);
    static void SetGDPREnabled(const std::string& name, bool isEnabled);

    // ---- for all services
    static void EnableCoppa(bool isEnabled) { SetForAll(&SetCoppaEnabled, isEnabled); }
    static void EnableFullPrivacy(bool isEnabled) {
        SetForAll(&EnableFullPrivacyForDataProcessor, isEnabled);
    }
    static void EnableLimitTracking(bool isEnabled) { SetForAll(&SetLimitTrackingEnabled, isEnabled); }
    static void EnableCCPA(bool isEnabled) { SetForAll(&SetCCPAEnabled, isEnabled); }

private:
    static void SetForAll(void (*set)(const std::string&, bool), bool isEnabled);
};

}  // namespace torvex::game
