/*
 * Follows a pass purchase from the store's answer to the popup that celebrates it.
 * CelebratePassPurchase recognises the product, records the purchase and starts ShowPaidPass,
 * which polls the pass manager until the pass is open and then picks a popup. DebugSetProRoutine
 * joins the same path after its own network request. The unlocked popup claims all waiting prizes
 * at once and shows what came of it after it has closed.
 */
#include "ui/season_pass/pass_purchase.h"

#include "game/base/game.h"
#include "game/player/torvex_pass_manager.h"
#include "ui/main/screen_manager.h"
#include "ui/season_pass/level_up_popup.h"

namespace torvex::game {
namespace {

using PassType = Analytics::TorvexPass::BattlePassType;

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

// The store is paid before the backend has opened the pass. It goes on after the popup has closed.
Routine ShowPaidPass(bool isUpgrade) {
    // When the time is up the routine goes on all the same, with whatever the pass manager holds
    // by then.
    constexpr double kPatience = 10;  // seconds
    const auto isOpen = [=] {
        // An upgrade has to wait for isVeteran: for a player who already has the pro pass,
        // IsProUnlocked would end the wait at once.
        return isUpgrade ? Pass().GetBattlePassPlayerData() && Pass().GetBattlePassPlayerData()->isVeteran
                         : Pass().IsProUnlocked();
    };
    for (const double end = Clock::RealTime() + kPatience; !isOpen() && Clock::RealTime() < end;)
        co_await NextFrame();
    // At least one frame passes here, even if the pass was open from the start.
    co_await NextFrame();
    const bool hasPrizes = !Pass().GetPrizeIndexesLeftToClaim().empty();
    // An upgrade opens a popup only if there are prizes to claim. A first purchase opens one
    // either way, and the prizes decide which.
    if (isUpgrade && hasPrizes) {
        const auto data = Make<TorvexPassLevelUpPopupData>();
        data->PrizeLevel = Pass().GetCurrentLevel();
        data->ClaimAllPrizes = true;
        Navigation::OpenPopup(PopupNames::TorvexPassLevelUpPopup, data);
    } else if (!isUpgrade) {
        Navigation::OpenPopup(hasPrizes ? PopupNames::TorvexPassProPassUnlockedPopup
                                        : PopupNames::TorvexPassProPassLevelOneUnlockedPopup,
                              Make<VantorPopupData>());
    }
}

void ProPassWasShown() {
    // While this flag is set, OpenNextPopup keeps offering the unlocked popup. Clearing it only
    // once a popup is on screen means that one which never appeared is offered again.
    TorvexPassManager::SetShowTorvexPassProUnlocked(false);
    Pass().ClearGoalsCompletedToShow();
}

}  // namespace

DESCRIBE(TorvexPassProPassUnlockedPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_prizeScrollRect);
    OPERATIONS(OnCollectPressed);
}
DESCRIBE(TorvexPassProPassLevelOneUnlockedPopup, VantorScreenBase) { FIELDS(m_blurredImage); }

std::string PassPriceOf(const char* productId, bool isStoreAvailable) {
    return isStoreAvailable ? IAPManager::GetIAPFormattedPrice(productId).value_or("")
                            : Localise(LocalisationKeys::WAITING_FOR_PLAY_STORE);
}

bool CelebratePassPurchase(const std::string& productId) {
    const bool isPro = productId == TorvexPassManager::kTorvexProPassIAP;
    const bool isVeteran = productId == TorvexPassManager::kTorvexVeteranPassIAP;
    const bool isUpgrade = productId == TorvexPassManager::kTorvexVeteranPassUpgradeIAP;
    // Other products leave before anything is recorded or started.
    if (!isPro && !isVeteran && !isUpgrade) return false;
    // An upgrade doesn't lead to the unlocked popup, so it leaves the flag alone.
    if (!isUpgrade) TorvexPassManager::SetShowTorvexPassProUnlocked(true);
    Analytics::TorvexPass::Purchased(Pass().GetCurrentPass(), Pass().GetBattlePassPlayerData(),
                                     isPro       ? PassType::Pro
                                     : isVeteran ? PassType::Veteran
                                                 : PassType::VeteranUpgrade);
    Game::StartDelegateCoroutine(ShowPaidPass(isUpgrade));
    return true;
}

void SampleProPass() {
    // The change is made to a clone, which then takes the route of player data received from the
    // network.
    const auto player = Pass().GetBattlePassPlayerData().Clone();
    player->isPro = true;
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassPlayerData, player);
}

Routine DebugSetProRoutine(Ref<VantorScreenBase> popup, bool isVeteran, bool isVeteranUpgrade) {
    Pass().NetworkDebugSetIsPro(isVeteran || isVeteranUpgrade);
    co_await Until([] { return !Pass().WaitingForNetworkResponse(); });
    // Started through Game and not through the popup, which closes right after. The wait above may
    // have outlasted the popup, hence the test below.
    Game::StartDelegateCoroutine(ShowPaidPass(isVeteranUpgrade));
    if (popup) popup->Close();
}

void TorvexPassProPassUnlockedPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    m_received = {};
    m_prizeScrollRect->Init(PassPrizes::CardsOf(Pass().GetPrizeIndexesLeftToClaim()));
}

void TorvexPassProPassUnlockedPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(TXBattlePassEventCode::ClaimPrizesReceived, [this](const Value& payload) {
        // Only stored here; OnHasTransitionedOut shows it, when this popup is out of the way.
        m_received.Receive(payload);
        Close();
    });
}

void TorvexPassProPassUnlockedPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    ProPassWasShown();
}

void TorvexPassProPassUnlockedPopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    m_received.Show();
}

void TorvexPassProPassUnlockedPopup::OnCollectPressed() {
    // A second press during a request is ignored, so one claim is sent. The back button ends up
    // here as well, and therefore claims too.
    if (Pass().WaitingForNetworkResponse()) return;
    if (!Pass().HasPrizeLevelsToClaim()) return Close();
    // The popup stays open until ClaimPrizesReceived arrives and closes it.
    Pass().NetworkClaimAllPrizes();
}

void TorvexPassProPassLevelOneUnlockedPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    ProPassWasShown();
}

}  // namespace torvex::game
