/*
 * Shows the free and the pro prize of one level, or a scroll list of all prizes that wait, and
 * claims them. RefreshContent picks the layout from the popup data. Collecting sends a claim, and
 * the popup stays open until the answer comes as an event, which is kept in m_received and closes
 * it. What was received is shown only once the popup has gone. The pro pass can be bought from
 * here as well, and the samples at the end open each of the three forms.
 */
#include "ui/season_pass/level_up_popup.h"

#include "game/base/game.h"
#include "game/player/torvex_pass_manager.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/screen_manager.h"
#include "ui/season_pass/pass_purchase.h"

namespace torvex::game {
namespace {

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

}  // namespace

DESCRIBE(TorvexPassLevelUpPopupData, VantorPopupData) {}
DESCRIBE(TorvexPassLevelUpPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_title, m_rewardLevelLabel, m_proPassCostText,
           m_freePrize, m_proPrize, m_buyProButton, m_freePrizeElement, m_proPrizeElement, m_prizeScrollRect);
    OPERATIONS(OnCollectRewardPressed, OnPurchaseTorvexPassProPressed);
}

void TorvexPassLevelUpPopup::RefreshContent(const Value& payload) {
    // Anything but a list is turned away before the base class sees it, so the texts, the prizes
    // and m_received stay as they were.
    if (!payload.Is<List<Value>>()) return;
    IAPSeller::RefreshContent(payload);
    // Drops the answer to an earlier claim, which OnHasTransitionedOut would otherwise show a
    // second time.
    m_received = {};
    if (!m_popupData) return;
    const TorvexPassLevelUpPopupData& data = *m_popupData;
    m_title->SetLocalisationKey(data.IsOfEndedPass ? Parse<LocalisationKeys>("TORVEX_PASS_LAST_SEASON")
                                                   : LocalisationKeys::TORVEX_PASS_LEVEL_UP_POPUP_TITLE);
    SetText(m_rewardLevelLabel, std::to_string(data.PrizeLevel));
    // The two single prizes and the scroll list exclude each other. A tier without a reward hides
    // only its own half.
    SetActive(m_freePrize, !data.ClaimAllPrizes && data.FreeTierRewardData);
    SetActive(m_proPrize, !data.ClaimAllPrizes && data.ProTierRewardData);
    SetActive(m_prizeScrollRect, data.ClaimAllPrizes);
    // Offered only beside a single pro prize that is still locked, so it stays hidden in the list
    // of all prizes.
    SetActive(m_buyProButton, !data.ClaimAllPrizes && data.ProTierRewardData && !Pass().IsProUnlocked());
    // The last value says that the prize isn't reached yet, which keeps the claimed mark off until
    // the player collects. A pro prize without the pro pass then shows its lock.
    m_freePrizeElement->RefreshItem({data.FreeTierRewardData, false, false});
    m_proPrizeElement->RefreshItem({data.ProTierRewardData, true, false});
    if (!data.ClaimAllPrizes) return;
    // An ended pass lists the prizes left in its own record. Without that record the list comes
    // from the current pass.
    m_prizeScrollRect->Init(PassPrizes::CardsOf(data.IsOfEndedPass && Pass().EndedPass()
                                                    ? Pass().EndedPass()->prizesLeft.All()
                                                    : Pass().GetPrizeIndexesLeftToClaim()));
}

void TorvexPassLevelUpPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    SubscribeTo(TXBattlePassEventCode::ClaimPrizesReceived, [this](const Value& payload) {
        // The answer has to be stored before Close, because the prizes are shown from m_received
        // at the end of the closing transition.
        m_received.Receive(payload);
        Close();
    });
}

void TorvexPassLevelUpPopup::OnHasTransitionedIn() {
    IAPSeller::OnHasTransitionedIn();
    // The challenge banner takes its goals from this same queue and wakes when a popup closes.
    // Emptying it here keeps those goals from being announced after this popup.
    Pass().ClearGoalsCompletedToShow();
}

void TorvexPassLevelUpPopup::OnHasTransitionedOut() {
    IAPSeller::OnHasTransitionedOut();
    m_received.Show();
}

// A level without a free prize has its number claimed too, or it would come up again for ever.
void TorvexPassLevelUpPopup::OnCollectRewardPressed() {
    // Presses during a running request are dropped, so a claim isn't sent twice. The back button
    // comes through here too and is held up in the same way.
    if (!m_popupData || Pass().WaitingForNetworkResponse()) return;
    // With the ended pass gone there is nothing left to claim, and no answer would come to close
    // the popup.
    if (m_popupData->IsOfEndedPass) return Pass().EndedPass() ? Pass().NetworkClaimEndedPass() : Close();
    if (m_popupData->ClaimAllPrizes) return Pass().NetworkClaimAllPrizes();
    std::vector<int32_t> indexes;
    for (const int32_t index :
         {Pass().FreePrizeIndex(m_popupData->PrizeLevel), Pass().ProPrizeIndex(m_popupData->PrizeLevel)})
        if (Pass().IsPrizeIndexAvailableToClaim(index)) indexes.push_back(index);
    // When neither number can be claimed no request goes out, so the popup closes itself instead
    // of waiting for ClaimPrizesReceived.
    if (indexes.empty()) return Close();
    Pass().NetworkClaimPrizes(indexes);
}

void TorvexPassLevelUpPopup::OnPurchaseTorvexPassProPressed() {
    // The button is hidden only by a refresh, so the pro state is checked again at the press.
    if (Pass().IsProUnlocked()) return;
    Analytics::TorvexPass::SetPurchaseSource(Analytics::TorvexPass::PurchaseSource::TorvexPassLevelUpScreen);
    StartIAPPurchase(TorvexPassManager::kTorvexProPassIAP);
}

void TorvexPassLevelUpPopup::UpdateStoreItems(bool isStoreAvailable) {
    SetText(m_proPassCostText, PassPriceOf(TorvexPassManager::kTorvexProPassIAP, isStoreAvailable));
}

void TorvexPassLevelUpPopup::OnIAPPurchaseComplete(const std::string& productId) {
    // On false the popup stays open, and its prizes can still be collected.
    if (CelebratePassPurchase(productId)) Close();
}

namespace {

// All pro prizes wait after the purchase, and others after the season.
Value AllPrizes(bool isOfEndedPass) {
    SampleProPass();
    const auto data = Make<TorvexPassLevelUpPopupData>();
    data->PrizeLevel = Pass().GetCurrentLevel();
    data->ClaimAllPrizes = true;
    data->IsOfEndedPass = isOfEndedPass;
    return data;
}

Value LevelUp(int32_t level) {
    // The level must have an entry in the current pass, as the result is used directly.
    const auto prizes = Pass().TryGetLevelPrizes(level);
    const auto data = Make<TorvexPassLevelUpPopupData>();
    data->PrizeLevel = level;
    data->FreeTierRewardData = TorvexPassManager::ConvertRewardToRewardItemData(prizes->free);
    data->ProTierRewardData = TorvexPassManager::ConvertRewardToRewardItemData(prizes->pro);
    return data;
}

const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::TorvexPassLevelUpPopup, .data = [] { return LevelUp(10); }}),
    ScreenSample({.name = PopupNames::TorvexPassLevelUpPopup,
                  .variant = "all",
                  .data = [] { return AllPrizes(false); }}),
    ScreenSample({.name = PopupNames::TorvexPassLevelUpPopup,
                  .variant = "ended",
                  .data = [] { return AllPrizes(true); }}),
};

}  // namespace

}  // namespace torvex::game
