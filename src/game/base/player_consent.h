// What the player has agreed to: the terms, targeted adverts, the use of his data. The device remembers it until his
// data is deleted.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class PlayerConsent {
public:
    static constexpr const char* kTargetedAdsDecisionPrefsKey = "TargetedAdsDecision";
    static constexpr const char* kTermsOfServiceAcceptanceDateTimePrefsKey =
        "TermsOfServiceAcceptanceDateTime";

    // ---- targeted adverts
    static bool HasMadeTargetedAdsDecision();
    static bool TargetedAdsAccepted();
    static bool TargetedAdsDeclined();
    static void AcceptTargetedAds();
    static void DeclineTargetedAds();
    static void CheckAdConsent();         // the first decision follows from what he told the consent form
    static Routine StartTargetedAdsCoroutine();  // the system's question about tracking

    // ---- the terms
    static bool TermsOfServiceAccepted();
    static void AcceptTermsOfService();
    static void CheckTermsOfServiceAcceptance(
        const std::string& termsDate);  // forgets one from before these terms

    static bool LDU();  // he asked for limited use of his data

protected:
    // ---- steps of the game's start
    static void CountConsentForm();
    static Routine DoLegal();  // tells the advert networks
    void DoAppTrackingAnalytics();

private:
    bool m_appTrackingAuthorizationRequested = false, m_delayedTargetedAdsAnalytics = false;
};

}  // namespace torvex::game
