// Developer pages: adverts' rewards without an advert and beyond their limits, and the question about targeted ones.
#include "core/time_text.h"
#include "engine/app/window.h"
#include "game/base/game.h"
#include "game/shop/rewarded_ads_manager.h"
#include "platform/device/vantor_core.h"
#include "tools/player_pages/foldout.h"
#include "ui/startup/boot_popups.h"

namespace torvex::game {
namespace {

// Draws two pages, one for rewarded adverts and one that opens the popup about targeted ones. For
// each reward type RenderDebugPanel fetches the advert's record, and RenderAd chooses texts and
// buttons from the watched count, the cap and the waiting time. The buttons only send requests
// through RewardedAdsManager; their effect shows when a later draw reads changed records.
constexpr float kButton = 350;

void ShowAdvertisingIdentifier() {
    const std::string identifier = VantorCore::AdvertisingIdentifier();
    Gui::Label("Advertising identifier: " + (identifier.empty() ? "N/A" : identifier));
    if (!identifier.empty() && Gui::Button("Copy to the clipboard.", Width(kButton)))
        Window::SetClipboard(identifier);
}

void ClaimButton(RewardedAdsManager& ads, RewardedAdsManager::RewardType type) {
    if (Gui::Button("Claim Reward", Width(kButton))) ads.NetworkClaimReward(type);
}

void ResetButton(RewardedAdsManager& ads, RewardedAdsManager::RewardType type) {
    // CooldownButton asks the same flag, so one open request for a type hides either button.
    if (ads.IsDebugRequestOpen(type)) return Gui::Label("Requested debug reset cap period...");
    if (Gui::Button("Reset Cap Period", Width(kButton))) ads.DebugNetworkResetCapPeriod(type);
}

void CooldownButton(RewardedAdsManager& ads, RewardedAdsManager::RewardType type) {
    if (ads.IsDebugRequestOpen(type)) return Gui::Label("Requested debug remove cooldown...");
    if (Gui::Button("Remove Cooldown", Width(kButton))) ads.DebugNetworkRemoveCooldown(type);
}

void RenderAd(RewardedAdsManager& ads, RewardedAdsManager::RewardType type, const RewardedAd& ad) {
    const int32_t watched = ad.playerdata->numAdsWatched, cap = ad.config->cap;
    const Duration wait = ads.CalculateTimeUntilNextAd(type, Game::ServerUtcDateTime());
    const bool mayWatch = wait == Duration();
    // This flag is not tied to a type, so one requested reward hides the buttons of all.
    if (ads.IsRewardRequested()) return Gui::Label("Requested to play ad...");
    // A full count without a wait means that a new period may begin, so it is treated like zero.
    // With a cap of 5, 5 watched and no wait offers a claim; 5 watched and two hours to wait goes
    // on to the reset below.
    if (watched == 0 || (watched == cap && mayWatch)) {
        Gui::Label("No ads watched in this period.");
        return ClaimButton(ads, type);
    }
    if (watched == cap) {
        Gui::Label(Format("Watched all {0} ads allowed in this period.", cap));
        Gui::Label("Next ad period starts in: " + Format(wait));
        return ResetButton(ads, type);
    }
    Gui::Label(Format("Watched {0}/{1} ads in this period.", watched, cap));
    // Below the cap a wait is a cooldown: 3 of 5 watched with ten minutes left offers only its
    // removal.
    if (!mayWatch) {
        Gui::Label("Next ad allowed in: " + Format(wait));
        return CooldownButton(ads, type);
    }
    ClaimButton(ads, type);
    // Cash alone can have its period reset before the cap is reached.
    if (type == RewardedAdsManager::RewardType::Cash) ResetButton(ads, type);
}

void RenderDebugPanel() {
    ShowAdvertisingIdentifier();

    using enum RewardedAdsManager::RewardType;
    const Ref<RewardedAdsManager> ads = Game::Exists() ? Game::RewardedAdsManager() : nullptr;
    // The Fuel advert stands for the whole answer: without it the page takes the server's data as
    // not received.
    if (!ads || !ads->GetRewaredAdForType(Fuel)) return Gui::Label("No server response received yet...");
    for (const auto type : {Fuel, Gold, Cash, PVGRematch, PVGTicket, Rematch}) {
        const Shared<RewardedAd> ad = ads->GetRewaredAdForType(type);
        // RenderAd dereferences config and playerdata, so both are tested here. The "Ad" prefix
        // keeps the key apart from those of other pages, as all foldouts share one set of open
        // keys.
        if (ad && ad->config && ad->playerdata && Foldout(NameOf(type), "Ad" + NameOf(type)))
            RenderAd(*ads, type, *ad);
    }
}

void RenderTargetedAdsDebugPanel() {
    if (Gui::Button("Show CCPA Targeted Ads Popup", Width(kButton)))
        Navigation::OpenPopup(PopupNames::TargetedAdsPopupCCPA,
                              Make<BootPopupData>([] { Debug::Log("CallBack Confirmed"); }));
}

[[maybe_unused]] const bool kHasTargetedAdsPage =
    DeveloperPanel::AddPage("Targeted Ads", RenderTargetedAdsDebugPanel);
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Rewarded Ads", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
