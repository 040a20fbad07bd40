// The settings, what the race shows, and the way back to the consent form.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "platform/services/consent.h"
#include "ui/kit/option_toggle.h"
#include "ui/settings/account_link.h"

namespace torvex::game {

class OptionsScreen : public BlurredScreenBase {
    REGISTERED(OptionsScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;

    void OnHelpAndSupportClicked();
    void OnTermsOfServiceClicked();
    void OnPrivacyPolicyClicked();
    void OnCreditsClicked();
    void OnPrivacySettingsClicked();
    void OnNotificationsClicked();
    void OnAdvancedOptionsPressed();
    void OnAccountDeletionClicked();
    void OnCopyUserIdClicked();
    void OnGooglePlayGamesClicked();
    void OnSocialLinkClicked(const std::string& site);  // a key of m_socialLinks

    // ---- Their buttons stay hidden: this store returns what is owned by itself, and a desktop has no camera.
    void OnRestorePurchasesClicked();
    void OnARClicked();

private:
    // Draws only the account's part, so that events and the link's callback can repeat it without
    // a full refresh.
    void ShowAccount();
    // Shows the confirmation for 1.5 seconds of real time, then puts back the text that
    // RefreshContent sets.
    Routine ConfirmCopy();

    Ref<Label> m_userIdLabel, m_versionLabel, m_clipboardLabel;
    Ref<VantorButton> m_backupSaveButton, m_googlePlayGamesButton, m_privacySettingsButton;
    Ref<VantorButton> m_restorePurchasesButton, m_arButton;
    std::vector<Ref<OptionToggle>> m_optionToggles;
    Ref<TiltSensitivitySlider> m_tiltSensitivitySlider;
    Ref<Node> m_followTXButtonNotification;
    std::string m_termsOfServiceLink, m_privacyPolicyLink, m_creditsLink;
    OrderedMap<std::string, std::string> m_socialLinks;  // by the site's name in analytics
    // Set up only while the Google Play Games button is offered, and finished when the screen
    // leaves.
    AccountLink m_accountLink;
};

// Passes its switches on to Options under its own name, so that an error names this popup and not
// the settings screen.
class AdvancedOptionsPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(AdvancedOptionsPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    std::vector<Ref<OptionToggle>> m_optionToggles;
    Ref<TiltSensitivitySlider> m_tiltSensitivitySlider;
};

class PrivacySettingsScreen : public VantorScreenBase {
    REGISTERED(PrivacySettingsScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnAppTrackingClicked();
    void OnCMPClicked();

private:
    // False goes straight back. True opens a message whose button goes back and, if consent can be
    // given, also counts and reports the change.
    void OnConsentFormClosed(bool hasChanged);

    Ref<Node> m_appTrackingButton;
    // May be none; then the tracking button only goes back.
    Ref<AppTrackingAuthorization> m_appTracking;
};

}  // namespace torvex::game
