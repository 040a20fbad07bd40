/*
 * Settles whether adverts may be targeted and whether the terms are accepted, keeps the answers in
 * the preferences and reports them to analytics. The decision on adverts comes either from the
 * consent given to the ad networks or from the system's tracking dialog, and both ways go through
 * SaveTargetedAdsDecision, which tells whether it is new. The first way reports a new decision at
 * once. The second only marks it, and DoAppTrackingAnalytics sends the report when it is called
 * later. Acceptance of the terms is stored as a time, which is compared with the date of their
 * last change.
 */
#include "game/base/player_consent.h"

#include "core/time_text.h"
#include "game/base/ad_privacy.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/player/user_profile_manager.h"
#include "platform/ads/vantor_ads.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/services/privacy.h"
#include "platform/services/social.h"

namespace torvex::game {
namespace {

// True when it is the first decision, or another than before.
bool SaveTargetedAdsDecision(bool isAccepted) {
    // Must be worked out before the write below, after which the stored value would always agree.
    // Without a stored decision both questions are answered with no, so a first decision counts as
    // new either way.
    const bool isNew = isAccepted ? !Game::TargetedAdsAccepted() : !Game::TargetedAdsDeclined();
    if (isNew) Debug::Log("New targeted ads decision: {0}.", isAccepted ? "accepted" : "declined");
    // Stored as 1 or 0, the values that TargetedAdsAccepted and TargetedAdsDeclined compare with.
    VantorPlayerPrefs::SetInt(Game::kTargetedAdsDecisionPrefsKey, isAccepted);
    return isNew;
}

void ReportTargetedAdsDecision(bool isAccepted) {
    const std::string now = ToIso8601Milli(Game::ServerUtcDateTime());
    isAccepted ? Analytics::Ads::TargetedAdsAccepted(now) : Analytics::Ads::TargetedAdsDeclined(now);
}

void SetupVantorAdsBasedOnTargetedAdsDecision() {
    // Only an explicit refusal limits tracking; a decision still to be made doesn't.
    if (VantorAds::Exists()) Privacy::EnableLimitTracking(Game::TargetedAdsDeclined());
}

void DecideOnTargetedAds(bool isAccepted) {
    // A repeated decision is neither reported nor applied again.
    if (!SaveTargetedAdsDecision(isAccepted)) return;
    ReportTargetedAdsDecision(isAccepted);
    SetupVantorAdsBasedOnTargetedAdsDecision();
}

bool RulesOutTargetedAds(const PrivacyConsent::DPSState& state) {
    using enum PrivacyConsent::ConsentTypes;
    // Allow alone isn't enough: the consent must also be one of these three kinds.
    return state.Allow &&
           (state.Consent == GDPR || state.Consent == FullPrivacy || state.Consent == NoTracking);
}

}  // namespace

bool AdPrivacy::IsTargetingRuledOut() {
    // A single such status on a single network decides for all of them.
    return std::ranges::any_of(AdsDataProcessors::GetDPSNames(), [](const std::string& network) {
        return std::ranges::any_of(PrivacyConsent::GetStatusesForDps(network), RulesOutTargetedAds);
    });
}

// ---------------------------------------------------------------- at the start

void PlayerConsent::CountConsentForm() {
    const Ref<ConsentManager> consent = ConsentManager::Create();
    const bool wasShown = consent->CMPRequestedThisSession;
    const int count = VantorPlayerPrefs::GetInt("CmpPopupCount", 0);
    // Nothing is counted or decided here: the report carries the old count and the stored
    // decision.
    if (!consent->CanConsentToCmp)
        return Analytics::GDPR::PopUp(wasShown, count, "Game.DoBoot",
                                      VantorPlayerPrefs::GetBool("CMPDecision", false));

    // The count was read before this, so the stored and the reported number are the same: after 2
    // earlier forms both are 3.
    VantorPlayerPrefs::SetInt("CmpPopupCount", count + 1);
    VantorPlayerPrefs::SetBool("CMPDecision", true);
    Analytics::GDPR::PopUp(wasShown, count + 1, "Game.DoBoot", wasShown);
    CheckAdConsent();
}

Routine PlayerConsent::DoLegal() {
    while (!VantorSocial_New::IsInitialised()) co_await NextFrame();

    if (LDU()) Debug::Log("User has requested LDU.");
    LDU() ? CCPAConsent::LimitDataUse() : CCPAConsent::DontLimitDataUse();
    // Either the flag in the profile or the stored preference is enough to forbid the sale, for
    // each network alike.
    const bool isSaleForbidden = LDU() || VantorPlayerPrefs::GetBool(AdPrivacy::k_sCcpaEnabledKey);
    for (const std::string& network : AdsDataProcessors::GetDPSNames())
        Privacy::SetCCPAEnabled(network, isSaleForbidden);
    co_await NextFrame();
}

bool PlayerConsent::LDU() {
    // Without a profile manager the answer is no, so this may be asked before there is one.
    return Game::UserProfileManager() &&
           Game::UserProfileManager()->HasFlag(TorvexRacingUserAppProfileFlags::LimitDataUse);
}

// ---------------------------------------------------------------- targeted adverts

bool PlayerConsent::HasMadeTargetedAdsDecision() {
    return VantorPlayerPrefs::HasKey(kTargetedAdsDecisionPrefsKey);
}
bool PlayerConsent::TargetedAdsAccepted() {
    // The default of -1 is neither 1 nor 0, so before a decision both this and TargetedAdsDeclined
    // are false.
    return VantorPlayerPrefs::GetInt(kTargetedAdsDecisionPrefsKey, -1) == 1;
}
bool PlayerConsent::TargetedAdsDeclined() {
    return VantorPlayerPrefs::GetInt(kTargetedAdsDecisionPrefsKey, -1) == 0;
}

void PlayerConsent::CheckAdConsent() {
    // Fills a gap only: a stored decision is never replaced here, even if the consent has changed
    // since.
    if (HasMadeTargetedAdsDecision()) return;
    AdPrivacy::IsTargetingRuledOut() ? DeclineTargetedAds() : AcceptTargetedAds();
}

void PlayerConsent::AcceptTargetedAds() { DecideOnTargetedAds(true); }
void PlayerConsent::DeclineTargetedAds() { DecideOnTargetedAds(false); }

Routine PlayerConsent::StartTargetedAdsCoroutine() {
    using Tracking = AppTrackingAuthorization;
    if (!Tracking::IsAppTrackingPermissionRequired()) co_return;
    const Ref<Game> game = Game::Get();
    if (Tracking::HasAppTrackingDecisionBeenMade()) {
        Debug::Log("The player has already made a decision for App Tracking");
        // With |= a report that is still waiting isn't lost when this decision turns out to be
        // nothing new. The right side runs in any case, so the decision is saved either way.
        game->m_delayedTargetedAdsAnalytics |=
            SaveTargetedAdsDecision(Tracking::HasAppTrackingAuthorizationBeenGiven());
        co_return;
    }
    Debug::Log("The player hasn't made a decision for App Tracking, showing permission dialog.");
    // The answer comes by callback, and the loop below waits for it frame by frame. The callback
    // holds its own reference to the game.
    game->Find<Tracking>()->RequestAppTrackingAuthorization([game](Tracking::Status status) {
        // Ends the wait below, and later tells DoAppTrackingAnalytics that the dialog was answered
        // in this run.
        game->m_appTrackingAuthorizationRequested = true;
        game->m_delayedTargetedAdsAnalytics |=
            SaveTargetedAdsDecision(status == Tracking::Status::Authorized);
        Debug::Log("App tracking decision made. Response: {0}", status);
    });
    while (!game->m_appTrackingAuthorizationRequested) co_await NextFrame();
}

void PlayerConsent::DoAppTrackingAnalytics() {
    if (!AppTrackingAuthorization::IsAppTrackingPermissionRequired()) return;
    const bool isAllowed = AppTrackingAuthorization::HasAppTrackingAuthorizationBeenGiven();
    // Each exchange clears its mark, so a second call sends nothing twice. A decision made in an
    // earlier run sets no mark here, but may set the one below if the stored value differs.
    if (std::exchange(m_appTrackingAuthorizationRequested, false)) Analytics::AllowAppTracking(isAllowed);
    if (std::exchange(m_delayedTargetedAdsAnalytics, false)) ReportTargetedAdsDecision(isAllowed);
}

// ---------------------------------------------------------------- the terms

bool PlayerConsent::TermsOfServiceAccepted() {
    // The presence of the key is the acceptance, which is why deleting it withdraws it.
    return VantorPlayerPrefs::HasKey(kTermsOfServiceAcceptanceDateTimePrefsKey);
}

void PlayerConsent::AcceptTermsOfService() {
    const std::string now = ToIso8601Milli(Game::ServerUtcDateTime());
    VantorPlayerPrefs::SetString(kTermsOfServiceAcceptanceDateTimePrefsKey, now);
    Analytics::TermsOfServiceAccepted(now);
}

void PlayerConsent::CheckTermsOfServiceAcceptance(const std::string& termsDate) {
    // Without an earlier acceptance there is nothing to withdraw, and without a date nothing to
    // compare.
    if (!VantorPlayerPrefs::Exists() || !TermsOfServiceAccepted() || termsDate.empty()) return;
    const DateTime accepted =
        ParseIso8601Milli(VantorPlayerPrefs::GetString(kTermsOfServiceAcceptanceDateTimePrefsKey));
    const DateTime changed = ParseIso8601Milli(termsDate);
    // Terms accepted on day 1 and changed as of day 10 stay accepted on day 5, as the change is
    // still to come; from day 10 on they must be accepted anew. A change at the very moment of
    // acceptance counts as accepted.
    if (changed <= accepted || changed > Game::ServerUtcDateTime()) return;
    Debug::Log("Terms of Services have been updated. Player will need to accept again.");
    VantorPlayerPrefs::DeleteKey(kTermsOfServiceAcceptanceDateTimePrefsKey);
}

}  // namespace torvex::game
