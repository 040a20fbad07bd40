// What the player allows outside services to do with his data. Nobody is asked yet and no such service is built in,
// so the answers are only held.
#pragma once

#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

ENUM(ConsentTypes, int32_t, GDPR, COPPA, CCPA, FullPrivacy, NoTracking)

// One restriction on one service that processes data.
struct DPSState {
    std::string Name;
    ConsentTypes Consent = ConsentTypes::GDPR;
    bool Allow = false;  // the restriction is in force
};

class ConsentManager : public VantorSingleton<ConsentManager> {
    REGISTERED(ConsentManager)
public:
    bool CMPRequestedThisSession = false;  // the consent form was shown
    bool CanConsentToCmp = true;           // old enough to answer it
    std::string AgeGroup = "Unknown";

    std::vector<std::string> GetDPSNames() const { return m_adNetworks; }
    std::vector<DPSState> GetConsentsForDps(const std::string& name) const;
    void SetConsent(const DPSState& state);
    void SetCCPAEnabled(const std::string& name, bool isEnabled) {
        SetConsent({name, ConsentTypes::CCPA, isEnabled});
    }
    void EnableLimitTracking(bool isEnabled);  // for all of them

    void LimitDataUse() { DataUseDecided(true); }
    void DontLimitDataUse() { DataUseDecided(false); }
    Signal<bool> DataUseDecided;  // whether it is limited

private:
    std::vector<std::string> m_adNetworks{"Local"};
    std::vector<DPSState> m_states;
};

class VantorAds : public VantorSingleton<VantorAds> {
    REGISTERED(VantorAds)
};

// The system's own question about tracking, which only one kind of phone asks. This one never does.
class AppTrackingAuthorization : public Component {
    REGISTERED(AppTrackingAuthorization)
public:
    NESTED_ENUM(Status, int32_t, NotDetermined, Restricted, Denied, Authorized)

    static bool IsAppTrackingPermissionRequired() { return false; }
    static Status AuthorizationStatus() { return Status::NotDetermined; }
    static bool HasAppTrackingDecisionBeenMade() { return AuthorizationStatus() != Status::NotDetermined; }
    static bool HasAppTrackingAuthorizationBeenGiven() { return AuthorizationStatus() == Status::Authorized; }
    void RequestAppTrackingAuthorization(std::function<void(Status)>) {}
};

}  // namespace torvex::game
