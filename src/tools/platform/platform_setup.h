// What every test needs first: a user id, a decision about the player's data, and the analytics hub.
#pragma once

#include "engine/uikit/dropdown.h"
#include "engine/uikit/input_field.h"
#include "platform/services/consent.h"
#include "platform/user_details.h"
#include "tools/platform/test_app.h"

namespace torvex::game {

// Sets the user id and the decision, shows what the services keep of them, and tells on the line of results whether
// that is what was set.
class PlatformSetup : public Component {
    REGISTERED(PlatformSetup)
public:
    using CCPADecision = CCPAConsent::CCPADecision;

    void OnCreate() override;
    void OnStart() override;
    void OnDataUsageDecisionUpdated(int32_t value) { SetDataUsageDecision(static_cast<CCPADecision>(value)); }
    void OnSetUserId();

private:
    void DisplayUserID(const std::string& userId);
    void DisplayUsersDataUsageDecision(CCPADecision decision);
    static void SetDataUsageDecision(CCPADecision decision);  // None changes nothing

    Ref<Dropdown> m_dataUsageOptions;
    Ref<Label> m_dataUsageDecision, m_currentUserId;
    Ref<InputField> m_userIdInput;
    Ref<CCPAConsent> m_ccpaComponent;
    Ref<UserDetails> m_userDetails;
};

// The first scene of the test application: starts the analytics hub with the chosen providers, then goes to the menu.
class Boot : public Component {
    REGISTERED(Boot)
public:
    void OnStartClicked();

private:
    void OnAppTrackingRequestComplete(AppTrackingAuthorization::Status status);
    void InitializeVantorAnalytics();

    Ref<Toggle> m_enableAmplitude, m_enableAppsflyerAnalytics, m_enableFirebaseAnalytics,
        m_enableFirebaseCrashlytics, m_enableLogger, m_enableVantorSupport, m_enableAppsflyerAttribution,
        m_enableAutoAttribution, m_enableLogStoreAnalytics, m_enableLogAdRev;
};

}  // namespace torvex::game
