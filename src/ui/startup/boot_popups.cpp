/*
 * Decides which popups a player must answer after a boot and shows them one at a time over the
 * splash screen. GatherBootPopups makes the whole list up front, and ShowBootPopups walks it,
 * waiting on m_isShowingBootPopup between entries. ShowBootPopup raises that flag, and the
 * callback in each popup's record lowers it once the player answers. The popup classes differ in
 * what OnAnswered records, while the shared base runs the callback and closes the popup.
 */
#include "ui/startup/boot_popups.h"

#include "game/base/ad_privacy.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/popups/message_popup_data.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/consent.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/startup/splash_screen.h"

namespace torvex::game {

DESCRIBE(BootPopupData, VantorPopupData) {}
DESCRIBE(BootPopupBase, VantorScreenBase) {
    FIELDS(m_bodyText, m_privacyPolicyURL);
    OPERATIONS(OnPrivacyPolicyClicked);
}
DESCRIBE(RegionWillSunsetAtPopup, BootPopupBase) {
    FIELDS(m_regionWillSunsetHelpshiftLink);
    OPERATIONS(OnFindOutMoreClicked);
}
DESCRIBE(TermsOfServicePopup, BootPopupBase) {
    FIELDS(m_termsOfServiceURL);
    OPERATIONS(OnTermsOfServiceClicked);
}
DESCRIBE(TargetedAdsPopup, BootPopupBase) {}
DESCRIBE(TargetedAdsPopupCCPA, TargetedAdsPopup) { FIELDS(m_ccpaToggle); }

void BootPopupBase::OnHasTransitionedIn() {
    VantorPopupBase::OnHasTransitionedIn();
    using Location = Analytics::Boot::FirstInteractionLocation;
    // A popup with neither of the first two names counts as the targeted adverts one, so the CCPA
    // variant is reported under the same location.
    Analytics::Boot::BootTime(PopupName() == PopupNames::RegionWillSunsetAtPopup ? Location::SunsetPopup
                              : PopupName() == PopupNames::TermsOfServicePopup
                                  ? Location::TermsAndConditionsPopup
                                  : Location::TargetedAdsPopup);
}

void BootPopupBase::Confirm(const Ref<Node>&) { Answer(true); }
void BootPopupBase::Cancel(const Ref<Node>&) { Answer(false); }

void BootPopupBase::Answer(bool isAccepted) {
    // Taking the record out first means the callback can't run twice if a second press arrives
    // before the popup has gone. The callback only lowers a flag that ShowBootPopups reads on a
    // later frame, so OnAnswered and Close finish before the next popup opens.
    const Shared<Data> data = std::exchange(m_popupData, nullptr);
    if (data && data->m_confirmCallback) data->m_confirmCallback();
    OnAnswered(isAccepted);
    Close();
}

void BootPopupBase::OnPrivacyPolicyClicked() { OpenWebPage(m_privacyPolicyURL); }
void RegionWillSunsetAtPopup::OnFindOutMoreClicked() { OpenWebPage(m_regionWillSunsetHelpshiftLink); }
void TermsOfServicePopup::OnTermsOfServiceClicked() { OpenWebPage(m_termsOfServiceURL); }

void TermsOfServicePopup::OnAnswered(bool isAccepted) {
    // Only acceptance is recorded. GatherBootPopups adds this popup for as long as
    // Game::TermsOfServiceAccepted() is false.
    if (isAccepted) Game::AcceptTermsOfService();
}

void TargetedAdsPopup::OnAnswered(bool isAccepted) {
    isAccepted ? Game::AcceptTargetedAds() : Game::DeclineTargetedAds();
}

void TargetedAdsPopupCCPA::OnAnswered(bool isAccepted) {
    // The switch counts for either answer: it is applied and stored first, then the base class
    // records whether targeted adverts were accepted.
    if (m_ccpaToggle) {
        ConsentManager::EnableCCPA(m_ccpaToggle->IsOn());
        VantorPlayerPrefs::SetBool(AdPrivacy::k_sCcpaEnabledKey, m_ccpaToggle->IsOn());
    }
    TargetedAdsPopup::OnAnswered(isAccepted);
}

// ---------------------------------------------------------------- which are due

namespace {

std::string SunsetWarning(DateTime sunset) {
    return LocaliseFormat(LocalisationKeys::REGION_UNSUPPORTED_WARNING_MESSAGE, FormatDate(sunset));
}

const ScreenSample kSunsetSample({.name = PopupNames::RegionWillSunsetAtPopup, .data = [] {
                                      return Make<BootPopupData>(nullptr,
                                                                 SunsetWarning(Game::ServerUtcDateTime()));
                                  }});

}  // namespace

// The scene's name is taken by value because the routine outlives the call that starts it.
Routine ShowBootPopups(std::string scene) {
    const Ref<SplashScreen> splash =
        ScreenManager::Exists() ? ScreenManager::Get()->CurrentScreen().As<SplashScreen>() : nullptr;
    if (!splash || !(splash->IsGameBooting() || splash->IsGameRebooting()) ||
        SplashScreenData::skipsBootPopups)
        co_return;
    for (const SplashScreen::BootPopup& popup : splash->GatherBootPopups(scene)) {
        splash->ShowBootPopup(popup);
        while (splash && splash->IsShowingBootPopup()) co_await NextFrame();
        // The splash screen may be destroyed while a popup waits, which also ends the loop above;
        // the rest of the list is dropped then.
        if (!splash) co_return;
    }
}

// The order of the additions is the order in which the player sees them: lost save, end of
// service, terms, adverts. Scenes other than the front end and the first race get none.
std::vector<SplashScreen::BootPopup> SplashScreen::GatherBootPopups(const std::string& bootSceneName) {
    if (bootSceneName != Data::FrontendSceneName() && bootSceneName != Data::kFTUERaceSceneName) return {};
    std::vector<BootPopup> popups;
    const auto add = [&](PopupNames name, std::string body = "") {
        // The popup may outlive the splash screen, so the callback checks its reference before it
        // touches the flag.
        const auto goOn = [splash = Ref(this)] {
            if (splash) splash->m_isShowingBootPopup = false;
        };
        popups.push_back({name, Make<BootPopupData>(goOn, std::move(body))});
    };

    if (bootSceneName == Data::kFTUERaceSceneName && VantorPlayerPrefs::HasKey(Game::kPlayerIsGonePrefsKey)) {
        const auto close = [splash = Ref(this)] {
            // The key goes only when the message is closed, so a player who quits before that is
            // told again at the next boot into this scene.
            VantorPlayerPrefs::DeleteKey(Game::kPlayerIsGonePrefsKey);
            if (splash) splash->m_isShowingBootPopup = false;
        };
        const auto message =
            TryParse<LocalisationKeys>("SYSTEM_SAVE_LOST_MESSAGE").value_or(LocalisationKeys::None);
        popups.push_back(
            {PopupNames::MessagePopup, Make<MessagePopupData>(message, LocalisationKeys::BUTTON_OK, close)});
    }

    if (const auto sunset =
            VantorBackend::Exists() ? VantorBackend::Get()->RegionWillSunsetAt() : std::nullopt) {
        // Days as a fraction: a sunset 36 hours ahead is 129,600 seconds, or 1.5 days. A date
        // already past gives 0 or less and brings no warning.
        const double days = (*sunset - Game::ServerUtcDateTime()).TotalSeconds() / 86'400;
        if (days > 0 && days <= kRegionWillSunsetWarningPeriodInDays)
            add(PopupNames::RegionWillSunsetAtPopup, SunsetWarning(*sunset));
    }
    if (!Game::TermsOfServiceAccepted()) add(PopupNames::TermsOfServicePopup);

    const ConsentManager& consent = *ConsentManager::Get();
    // The consent flow sets this from the age band, so it must have run before the popups are
    // gathered.
    if (!consent.CanConsentToCmp) {
        VantorCore::Log("User underage for Targeted Ads Popup");
    } else if (!VantorPlayerPrefs::GetBool(TargetedAdsPopup::kHasSeenPrefsKey) &&
               !VantorPlayerPrefs::GetBool(ConsentManager::kHasSeenCMPKey)) {
        VantorCore::Log(consent.MustHaveCcpa ? "Show Targeted Ads Popup CCPA" : "Show Targeted Ads Popup");
        add(consent.MustHaveCcpa ? PopupNames::TargetedAdsPopupCCPA : PopupNames::TargetedAdsPopup);
        // Set when the popup is queued, not when it is answered, so a second gathering doesn't add
        // it again.
        VantorPlayerPrefs::SetBool(TargetedAdsPopup::kHasSeenPrefsKey, true);
    }
    return popups;
}

void SplashScreen::ShowBootPopup(const BootPopup& popup) {
    // Raised before the popup opens, since the popup's callback lowers it. The other way round, an
    // early answer would be overwritten and ShowBootPopups would wait on.
    m_isShowingBootPopup = true;
    SetActive(m_spinnerElement, false);
    Navigation::OpenPopup(popup.PopupName, popup.PopupData);
}

}  // namespace torvex::game
