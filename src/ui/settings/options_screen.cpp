/*
 * Fills the settings screen, the popup of advanced switches and the privacy screen, and answers
 * their buttons. RefreshContent sets the labels and hides the buttons that don't apply, while
 * OnWillTransitionIn subscribes to Option_Toggled so that a tapped switch reaches
 * Options::OnToggled. The account's part is drawn apart from the rest by ShowAccount, because it
 * changes again after a log-in or a call from the account link. The privacy screen leads to the
 * consent dialog, whose answer comes back through OnConsentFormClosed.
 */
#include "ui/settings/options_screen.h"

#include "engine/app/window.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/base/login_manager.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/shop_data.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/support.h"
#include "platform/store/iap_manager.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/settings/options.h"
#include "ui/startup/consent_flow.h"

namespace torvex::game {

using Key = LocalisationKeys;

DESCRIBE(OptionsScreen, BlurredScreenBase) {
    FIELDS(m_userIdLabel, m_versionLabel, m_clipboardLabel, m_backupSaveButton, m_googlePlayGamesButton,
           m_privacySettingsButton, m_restorePurchasesButton, m_arButton, m_optionToggles,
           m_tiltSensitivitySlider, m_followTXButtonNotification);
    FIELDS(m_termsOfServiceLink, m_privacyPolicyLink, m_creditsLink, m_socialLinks);
    OPERATIONS(OnHelpAndSupportClicked, OnTermsOfServiceClicked, OnPrivacyPolicyClicked, OnCreditsClicked,
               OnPrivacySettingsClicked, OnNotificationsClicked, OnAdvancedOptionsPressed,
               OnAccountDeletionClicked, OnCopyUserIdClicked, OnGooglePlayGamesClicked, OnSocialLinkClicked,
               OnRestorePurchasesClicked, OnARClicked);
}
DESCRIBE(AdvancedOptionsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_optionToggles, m_tiltSensitivitySlider);
}
DESCRIBE(PrivacySettingsScreen, VantorScreenBase) {
    FIELDS(m_appTrackingButton, m_appTracking);
    OPERATIONS(OnAppTrackingClicked, OnCMPClicked);
}

void OptionsScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    // The data version comes from the login manager, so without one the label keeps the text it
    // had.
    if (LoginManager::Exists())
        SetText(m_versionLabel,
                Format("{0} - {1}", VantorCore::GetBundleVersion(), LoginManager::Get()->DataVersion()));
    SetText(m_clipboardLabel, Localise(Key::OPTIONS_TAP_TO_COPY_USER_ID));
    // The mark stays until OnSocialLinkClicked has stored this flag.
    SetActive(m_followTXButtonNotification,
              !VantorPlayerPrefs::GetBool(Options::kHasSeenNewSocialButtonsPrefsKey));
    SetActive(m_privacySettingsButton, ConsentManager::Get()->CanResurfaceCMP());
    SetActive(m_restorePurchasesButton, false);
    SetActive(m_arButton, false);
    Options::Show(m_optionToggles, m_tiltSensitivitySlider);
    ShowAccount();
}

void OptionsScreen::ShowAccount() {
    // The user's id is shown only after a log-in that succeeded; until then the label says that
    // logging in failed.
    const bool isLoggedIn = LoginManager::Exists() && LoginManager::Get()->LoginSucceeded();
    SetText(m_userIdLabel,
            isLoggedIn ? LoginManager::GetUserIdString() : Localise(Key::NETWORK_UNABLE_TO_LOG_IN));
    SetActive(m_backupSaveButton, AccountLink::IsOffered(ESocialProvider::k_eFacebook));
    // An account already associated with Facebook isn't offered Google Play Games, even where the
    // link itself would offer it.
    const bool offersGames = AccountLink::IsOffered(ESocialProvider::k_eGooglePlayGameServices) &&
                             !LoginManager::IsAssociated(ESocialProvider::k_eFacebook);
    SetActive(m_googlePlayGamesButton, offersGames);
    // Ends the earlier set-up first, because this method runs repeatedly: on a refresh, after a
    // Facebook log-in and as the link's own callback. When the button is hidden, the link stays
    // finished.
    m_accountLink.Finish();
    if (offersGames) m_accountLink.Setup("OptionsScreen", [this] { ShowAccount(); });
}

void OptionsScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::Option_Toggled, [this](const Value& payload) {
        Options::OnToggled(payload, "OptionsScreen");
        // The switch may have been tapped in the popup above, so this screen's own switches are
        // set again to agree with it.
        if (ScreenManager::Get()->IsAnyPopupOpen())
            Options::Show(m_optionToggles, m_tiltSensitivitySlider);  // it has some of them too
    });
    SubscribeTo(GameUIEventCode::FacebookPopup_ServerLogInSuccess, [this] { ShowAccount(); });
    // OnWillTransitionOut turns the hub's controls on again; the two calls must stay paired, or
    // the hub would be left without them.
    SetHubControlsEnabled(false);
}

void OptionsScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    // The link's callback holds a bare pointer to this screen, so the link is finished as the
    // screen leaves.
    m_accountLink.Finish();
    SetHubControlsEnabled(true);
}

void OptionsScreen::OnHelpAndSupportClicked() {
    // Without the support service a tap does nothing and isn't reported either.
    if (!VantorSupport::Exists()) return;
    Analytics::UI::SocialOpen("Helpshift");
    VantorSupport::Get()->ShowFAQ();
}

void OptionsScreen::OnTermsOfServiceClicked() { OpenWebPage(m_termsOfServiceLink); }
void OptionsScreen::OnPrivacyPolicyClicked() { OpenWebPage(m_privacyPolicyLink); }
void OptionsScreen::OnCreditsClicked() { OpenWebPage(m_creditsLink); }
void OptionsScreen::OnNotificationsClicked() { Navigation::OpenPopup(PopupNames::NotificationSettingsPopup); }
void OptionsScreen::OnAdvancedOptionsPressed() { Navigation::OpenPopup(PopupNames::AdvancedOptionsPopup); }
void OptionsScreen::OnAccountDeletionClicked() { Navigation::OpenPopup(PopupNames::AccountDeletionPopup); }
void OptionsScreen::OnGooglePlayGamesClicked() {
    m_accountLink.Start(ESocialProvider::k_eGooglePlayGameServices);
}

void OptionsScreen::OnRestorePurchasesClicked() {
    // Without the store the tap ends here with a message: no blocker is opened and no start is
    // reported.
    if (!IAPManager::IsStoreAvailable()) return ShowMessage(Key::SYSTEN_INTERNET_UNAVAILABLE_MESSAGE);
    // The blocker is opened before the restore is asked for, so it is up however soon the store
    // answers.
    Navigation::OpenPopup(PopupNames::IAPBlockerPopup, Make<IAPBlockerPopupData>());
    Analytics::RestorePurchasesStarted();
    IAPManager::RestorePurchases();
}

void OptionsScreen::OnARClicked() { Navigation::GoToScreen(ScreenNames::ARViewerScreen); }

void OptionsScreen::OnPrivacySettingsClicked() {
    if (!ConsentManager::Get()->CanConsentToCmp)
        ShowMessage(Key::PRIVACY_U16);
    else
        Navigation::GoToScreen(ScreenNames::PrivacySettingsScreen);
}

void OptionsScreen::OnSocialLinkClicked(const std::string& site) {
    Analytics::UI::SocialOpen(site);
    // A site that isn't a key of m_socialLinks is still reported, but opens no page.
    if (const std::string* address = m_socialLinks.Find(site)) OpenWebPage(*address);
    // Only Discord clears the mark; a tap on another site leaves both the stored flag and the mark
    // as they are.
    if (site != "Discord") return;
    VantorPlayerPrefs::SetBool(Options::kHasSeenNewSocialButtonsPrefsKey, true);
    SetActive(m_followTXButtonNotification, false);
}

void OptionsScreen::OnCopyUserIdClicked() {
    Window::SetClipboard(LoginManager::GetUserIdString());
    Start("ConfirmCopy", ConfirmCopy());
}

Routine OptionsScreen::ConfirmCopy() {
    SetText(m_clipboardLabel, Localise(Key::OPTIONS_USER_ID_COPIED));
    co_await RealSeconds(1.5);  // a race may be paused behind it
    SetText(m_clipboardLabel, Localise(Key::OPTIONS_TAP_TO_COPY_USER_ID));
}

// ---------------------------------------------------------------- what the race shows

void AdvancedOptionsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    Options::Show(m_optionToggles, m_tiltSensitivitySlider);
}

void AdvancedOptionsPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::Option_Toggled,
                [](const Value& payload) { Options::OnToggled(payload, "AdvancedOptionsPopup"); });
}

// ---------------------------------------------------------------- privacy

void PrivacySettingsScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // Shown only while the permission is required and still undecided, as a decision once made
    // can't be asked for again here.
    SetActive(m_appTrackingButton, AppTrackingAuthorization::IsAppTrackingPermissionRequired() &&
                                       !AppTrackingAuthorization::HasAppTrackingDecisionBeenMade());
}

void PrivacySettingsScreen::OnAppTrackingClicked() {
    using Status = AppTrackingAuthorization::Status;
    // With nothing left to ask, or no object to ask with, the button simply goes back.
    if (!m_appTracking || AppTrackingAuthorization::HasAppTrackingDecisionBeenMade()) return OnBackButton();
    // The callback takes the button rather than the screen. The button stays only if the answer
    // leaves the status undetermined, which agrees with the test in RefreshContent.
    m_appTracking->RequestAppTrackingAuthorization([button = m_appTrackingButton](Status status) {
        SetActive(button, status == Status::NotDetermined);
    });
}

void PrivacySettingsScreen::OnCMPClicked() {
    // The answer may come after the screen has gone, so the callback holds a reference and tests
    // it before use.
    ConsentFlow::DisplayCMPDialog([screen = Ref(this)](bool hasChanged) {
        if (screen) screen->OnConsentFormClosed(hasChanged);
    });
}

void PrivacySettingsScreen::OnConsentFormClosed(bool hasChanged) {
    // Closing the form unchanged goes straight back: no message, no count and no report.
    if (!hasChanged) return OnBackButton();
    // Opening the message doesn't wait for its button. The count and the report below are done at
    // once, and only the way back waits for the player.
    Navigation::OpenPopup(
        PopupNames::MessagePopup,
        Make<MessagePopupData>(Key::CMP_CHANGE_SETTINGS_CONFIRMATION, Key::BUTTON_OK, [screen = Ref(this)] {
            if (screen) screen->OnBackButton();
        }));
    const ConsentManager& consent = *ConsentManager::Get();
    if (!consent.CanConsentToCmp) return;
    // Read before it is overwritten with true below, because the report needs the former value.
    const bool previousDecision = VantorPlayerPrefs::GetBool("CMPDecision");
    // Counts this change too: with 2 stored, 3 is both saved and reported.
    const int count = VantorPlayerPrefs::GetInt("CmpPopupCount") + 1;
    VantorPlayerPrefs::SetInt("CmpPopupCount", count);
    VantorPlayerPrefs::SetBool("CMPDecision", true);
    Analytics::GDPR::PopUp(consent.CMPRequestedThisSession, count, "OnCMPClicked", previousDecision);
}

}  // namespace torvex::game
