/*
 * Keeps one list, shared by the whole process, of the privacy modes of each service, and tells
 * listening components about each setting. The setters of Privacy all end in SetConsentStateFor,
 * which writes the entry and then raises OnUpdated on the listeners. Components join and leave the
 * listeners as they are enabled and disabled. The CCPA decision takes a separate path with its own
 * listeners and doesn't write to the entries of the services.
 */
#include "platform/services/privacy.h"

#include "core/list.h"
#include "platform/analytics/providers.h"

namespace torvex::game {

using Mode = PrivacyConsent::ConsentTypes;

DESCRIBE(PrivacyConsent, Component) {}
DESCRIBE(CCPAConsent, Component) {}

std::vector<Ref<PrivacyConsent>> PrivacyConsent::m_listeners;
std::vector<PrivacyConsent::DPSState> PrivacyConsent::m_dps;
std::vector<Ref<CCPAConsent>> CCPAConsent::m_consentListeners;

void PrivacyConsent::SetConsentStateFor(const std::string& name, ConsentTypes type, bool allow) {
    Debug::Log("Privacy :: SetConsentStateFor {0} // {1} // {2}", name, type, allow);
    // Name and mode together identify an entry: GDPR and CCPA for "Fyber" are two entries, and
    // setting GDPR again changes the first in place. The comparison is exact, so "IronSource"
    // would not find "ironSource".
    const auto entry = std::ranges::find_if(
        m_dps, [&](const DPSState& state) { return state.Name == name && state.Consent == type; });
    if (entry == m_dps.end())
        m_dps.push_back({name, type, allow});
    else
        entry->Allow = allow;

    // The entry is already written, so a listener that asks for the statuses sees the new value.
    for (const Ref<PrivacyConsent>& listener : std::vector(m_listeners))  // they may come and go meanwhile
        if (listener) listener->OnUpdated(name, type, allow);
}

std::vector<PrivacyConsent::DPSState> PrivacyConsent::GetStatusesForDps(const std::string& name) {
    return Filter(m_dps, [&](const DPSState& state) { return state.Name == name; });
}

// One name with an entry is enough, and an empty list of names gives false.
bool PrivacyConsent::HasConsentPersmisionForDPSs(const std::vector<std::string>& names) {
    return std::ranges::any_of(names, &HasConsentPersmisionForDPS);
}

// The decision is stored first, so UserCCPADecision() is up to date inside a handler. Looping over
// a copy lets handlers enable or disable listeners.
void CCPAConsent::Decide(CCPADecision decision) {
    m_ccpaDecision = decision;
    for (const Ref<CCPAConsent>& listener : std::vector(m_consentListeners))
        if (listener) listener->CCPAConsentUpdated(decision);
}

// An example of a service that listens: it only logs what it hears.
class TestDPSService : public Component {
    REGISTERED(TestDPSService)
public:
    void OnCreate() override {
        m_privacyComponent = GetNode()->Add<PrivacyConsent>();
        // Entries set before this component existed reach OnProcessConsent during this call, so
        // the object must be ready for them by now.
        m_privacyComponent->Follow(IncludedDataProcessors::GetDPSNames(), this,
                                   &TestDPSService::OnProcessConsent);
    }

private:
    void OnProcessConsent(const std::string& name, Mode type, bool allow) {
        // Follow applies the names only to the replay. Later changes arrive for every service, so
        // they have to be filtered here.
        const std::vector<std::string> names = IncludedDataProcessors::GetDPSNames();
        if (std::ranges::find(names, name) != names.end())
            Debug::Log("TestDPSService consent Service {0} // {1} // Allow {2}", name, type, allow);
    }

    Ref<PrivacyConsent> m_privacyComponent;
};
DESCRIBE(TestDPSService, Component) {}

std::vector<std::string> AdsDataProcessors::GetDPSNames() {
    return {AppLovin, FacebookAudienceNetwork, HyprMX, IronSource, Mintegral, UnityAds, GoogleAds, SuperSonic,
            Fyber};
}

// SetForAll walks this list, so a service that is missing here is passed over by the switches for
// all services. It holds the nine advert networks plus Amplitude and Appsflyer.
std::vector<DataProcessor> DataProcessors::GetDataProcessingServices() {
    using Ads = AdsDataProcessors;
    return {{Ads::AppLovin, "fHczTMzX8"},
            {Ads::FacebookAudienceNetwork, "ax0Nljnj2szF_r"},
            {Ads::HyprMX, "ROCBK21nx"},
            {Ads::IronSource, "9dchbL797"},
            {Ads::Mintegral, "E6AgqirYV"},
            {Ads::UnityAds, "hpb62D82I"},
            {Ads::GoogleAds, "S1_9Vsuj-Q"},
            {Ads::SuperSonic, "xLgL2b0bmU-RT_"},
            {Ads::Fyber, "H17alcVo_iZ7"},
            {IncludedDataProcessors::Amplitude, "Sk9kb5VoOi-7"},
            {IncludedDataProcessors::Appsflyer, "Gx9iMF__f"}};
}

void Privacy::SetCoppaEnabled(const std::string& name, bool isEnabled) {
    Debug::Log("Toggling COPPA for {0}. Enabled: {1}", name, isEnabled);
    PrivacyConsent::SetConsentStateFor(name, Mode::COPPA, isEnabled);
}
void Privacy::EnableFullPrivacyForDataProcessor(const std::string& name, bool isEnabled) {
    Debug::Log("Toggling privacy for {0}. Enabled: {1}", name, isEnabled);
    PrivacyConsent::SetConsentStateFor(name, Mode::FullPrivacy, isEnabled);
}
void Privacy::SetLimitTrackingEnabled(const std::string& name, bool isEnabled) {
    PrivacyConsent::SetConsentStateFor(name, Mode::NoTracking, isEnabled);
}
void Privacy::SetCCPAEnabled(const std::string& name, bool isEnabled) {
    PrivacyConsent::SetConsentStateFor(name, Mode::CCPA, isEnabled);
}
void Privacy::SetGDPREnabled(const std::string& name, bool isEnabled) {
    PrivacyConsent::SetConsentStateFor(name, Mode::GDPR, isEnabled);
}

// Each service is set and announced on its own: with the eleven services and two listeners, one
// call raises 22 signals.
void Privacy::SetForAll(void (*set)(const std::string&, bool), bool isEnabled) {
    for (const DataProcessor& service : DataProcessors::GetDataProcessingServices())
        set(service.name, isEnabled);
}

}  // namespace torvex::game
