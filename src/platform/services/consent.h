// The outcome of asking the player for his age and consent.
// TODO(consent): nobody is asked yet.
#pragma once

#include "platform/service.h"

namespace torvex::game {

class ConsentManager : public VantorSingleton<ConsentManager> {
    REGISTERED(ConsentManager)
public:
    bool CMPRequestedThisSession = false;  // the consent form was shown
    bool CanConsentToCmp = true;           // old enough to answer it
    bool IsAgeRestricted = false;          // too young for adverts
    std::string AgeGroup = "None";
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
