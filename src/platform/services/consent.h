// The outcome of asking the player for his age and consent.
#pragma once

#include "platform/service.h"
#include "platform/services/privacy.h"

namespace torvex::game {

class ConsentManager : public VantorSingleton<ConsentManager> {
    REGISTERED(ConsentManager)
public:
    static constexpr const char* kHasSeenCMPKey = "HasSeenCMP";

    bool CMPRequestedThisSession = false;  // the consent form was shown
    bool CMPFailedToInitialise = false;    // the consent form could not open
    bool CanConsentToCmp = true;           // old enough to answer it, and to decide on targeted adverts
    bool IsAgeRestricted = false;          // too young for adverts
    bool MustHaveCcpa = false;             // by the law of the player's region
    std::string AgeGroup = "None";         // or AgeGroup0 to AgeGroup3

    static bool HasSeenCMP();
    static void SetHasSeenCMP(bool hasSeen);
    bool CanResurfaceCMP() const;  // the consent form has been seen, and may be shown again
    static void EnableCCPA(bool isEnabled) { Privacy::EnableCCPA(isEnabled); }  // his data must not be sold
    void Reset();  // forgets the stored age and the form; this run goes on with what he told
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
