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

void ShowAdvertisingIdentifier() {
    const std::string identifier = VantorCore::AdvertisingIdentifier();
    Gui::Label("Advertising identifier: " + (identifier.empty() ? "N/A" : identifier));
    if (!identifier.empty() && Gui::Button("Copy to the clipboard.", Width(350)))
        Window::SetClipboard(identifier);
}

void RenderDebugPanel() {
    ShowAdvertisingIdentifier();

    using enum RewardedAdsManager::RewardType;
    const Ref<RewardedAdsManager> ads = Game::Exists() ? Game::RewardedAdsManager() : nullptr;
    if (!ads || !ads->GetRewaredAdForType(Fuel)) return Gui::Label("No server response received yet...");

    for (const auto type : {Fuel, Gold, Cash, PVGRematch, PVGTicket, Rematch}) {
        const Shared<RewardedAd> ad = ads->GetRewaredAdForType(type);
        if (!ad || !ad->config || !ad->playerdata || !Foldout(NameOf(type), "Ad" + NameOf(type))) continue;
        const Duration wait = ads->CalculateTimeUntilNextAd(type, Game::ServerUtcDateTime());
        Gui::Label(
            Format("Watched {0}/{1} ads in this period.", ad->playerdata->numAdsWatched, ad->config->cap));
        Gui::Label("Next ad allowed in: " + Format(wait));
        if (EnabledButton("Claim Reward", wait == Duration(), 350)) ads->NetworkClaimReward(type);
        if (Gui::Button("Remove Cooldown", Width(350))) ads->DebugNetworkRemoveCooldown(type);
        if (Gui::Button("Reset Cap Period", Width(350))) ads->DebugNetworkResetCapPeriod(type);
    }
}

void RenderTargetedAdsDebugPanel() {
    if (Gui::Button("Show CCPA Targeted Ads Popup", Width(350)))
        Navigation::OpenPopup(PopupNames::TargetedAdsPopupCCPA,
                              Make<BootPopupData>([] { Debug::Log("CallBack Confirmed"); }));
}

[[maybe_unused]] const bool kHasTargetedAdsPage =
    DeveloperPanel::AddPage("Targeted Ads", RenderTargetedAdsDebugPanel);
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Rewarded Ads", RenderDebugPanel);

}  // namespace
}  // namespace torvex::game
