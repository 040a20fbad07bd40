/*
 * Pays out season prizes and sells the paid passes, with the pass manager as the shared source of
 * what is owned and claimable. A claim goes from a collect press to the manager, comes back as a
 * ClaimPrizesReceived event, is kept in a PassPrizes member and shows as a further popup once the
 * claiming one has closed. A purchase takes another path: the selling popup closes while a
 * coroutine waits for the pass to open and then picks the popup that follows. A flag in the
 * manager remembers that the opened pro pass still has to be shown, and the popups that show it
 * clear that flag.
 */
#include "ui/season_pass/pass_popups.h"

#include "game/base/game.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/rewards_popup_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;
using PassType = Analytics::TorvexPass::BattlePassType;

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

Shared<RewardItemData> ToCard(const Shared<Reward>& reward) {
    return TorvexPassManager::ConvertRewardToRewardItemData(reward);
}

// Without a store the label gets the waiting text. With a store but no price for the product it
// becomes empty.
std::string PriceOf(const char* productId, bool isStoreAvailable) {
    return isStoreAvailable ? IAPManager::GetIAPFormattedPrice(productId).value_or("")
                            : Localise(Key::WAITING_FOR_PLAY_STORE);
}

// The store is paid before the backend has opened the pass. It goes on after the popup has closed.
Routine ShowPaidPass(bool isUpgrade) {
    // An upgrade has to wait for isVeteran, because the pro pass is already open before it and
    // would end the wait at once. After ten seconds without an answer the routine goes on with
    // whatever the manager holds then, so a slow backend can't keep it here for ever.
    constexpr double kPatience = 10;  // seconds
    const auto isOpen = [=] {
        return isUpgrade ? Pass().GetBattlePassPlayerData() && Pass().GetBattlePassPlayerData()->isVeteran
                         : Pass().IsProUnlocked();
    };
    for (const double end = Clock::RealTime() + kPatience; !isOpen() && Clock::RealTime() < end;)
        co_await NextFrame();
    // One frame passes even if the pass was open from the start. Callers close their own popup
    // right after starting this routine, and the next popup must not open before that.
    co_await NextFrame();
    const bool hasPrizes = !Pass().GetPrizeIndexesLeftToClaim().empty();
    // An upgrade with no prizes left opens nothing. Otherwise it borrows the level popup in its
    // claim-all form, with the current level as the number on it. A first purchase gets a popup in
    // either case, and the prizes decide which.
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

// False for a product that isn't a pass.
bool CelebratePurchase(const std::string& productId) {
    const bool isPro = productId == TorvexPassManager::kTorvexProPassIAP;
    const bool isVeteran = productId == TorvexPassManager::kTorvexVeteranPassIAP;
    const bool isUpgrade = productId == TorvexPassManager::kTorvexVeteranPassUpgradeIAP;
    if (!isPro && !isVeteran && !isUpgrade) return false;
    // With the flag set, OpenNextPopup prefers the pro pass popup to that of a single level. An
    // upgrade leaves it alone, since its buyer had the pro pass before.
    if (!isUpgrade) TorvexPassManager::SetShowTorvexPassProUnlocked(true);
    Analytics::TorvexPass::Purchased(Pass().GetCurrentPass(), Pass().GetBattlePassPlayerData(),
                                     isPro       ? PassType::Pro
                                     : isVeteran ? PassType::Veteran
                                                 : PassType::VeteranUpgrade);
    Game::StartDelegateCoroutine(ShowPaidPass(isUpgrade));
    return true;
}

// Called once the popup is fully in view, not when it is requested, so the flag stays set if the
// popup never gets that far.
void ProPassWasShown() {
    TorvexPassManager::SetShowTorvexPassProUnlocked(false);
    Pass().ClearGoalsCompletedToShow();
}

}  // namespace

Routine DebugSetProRoutine(Ref<VantorScreenBase> popup, bool isVeteran, bool isVeteranUpgrade) {
    Pass().NetworkDebugSetIsPro(isVeteran || isVeteranUpgrade);
    // The answer has to be in before ShowPaidPass starts, or its ten seconds would run during the
    // request.
    co_await Until([] { return !Pass().WaitingForNetworkResponse(); });
    Game::StartDelegateCoroutine(ShowPaidPass(isVeteranUpgrade));
    // The popup may have gone while the request was under way, so the reference is tested only
    // now.
    if (popup) popup->Close();
}

DESCRIBE(TorvexPassLevelUpPopupData, VantorPopupData) {}
DESCRIBE(TorvexPassProPassPopupData, VantorPopupData) {}
DESCRIBE(PassPrizeScrollRect, VantorScrollRect) {}
DESCRIBE(PassPrizeScrollItem, VantorScrollerItem) { FIELDS(m_rewardElement); }
DESCRIBE(TorvexPassLevelUpPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_rewardLevelLabel, m_proPassCostText, m_freePrize,
           m_proPrize, m_buyProButton, m_freePrizeElement, m_proPrizeElement, m_prizeScrollRect);
    OPERATIONS(OnCollectRewardPressed, OnPurchaseTorvexPassProPressed);
}
DESCRIBE(TorvexPassProPassUnlockedPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_prizeScrollRect);
    OPERATIONS(OnCollectPressed);
}
DESCRIBE(TorvexPassProPassLevelOneUnlockedPopup, VantorScreenBase) { FIELDS(m_blurredImage); }
DESCRIBE(TorvexPassIntroPopup, VantorScreenBase) { FIELDS(m_blurredImage); }
DESCRIBE(TorvexPassProPassPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_torvexPassProRewardsScroller, m_finalRewardItem,
           m_finalPrizeDescriptionText, m_finalPrizeVeteranDescriptionText, m_proPassButtonValueLabel,
           m_proPassButtonValueString, m_veteranPassDescText, m_proPassButtonCostText,
           m_veteranPassButtonCostText, m_veteranPassUpgradeCostText, m_proButton, m_veteranButton,
           m_veteranUpgradeButton);
    OPERATIONS(OnPurchaseTorvexPassProPressed, OnPurchaseTorvexPassVeteranPressed,
               OnPurchaseTorvexPassVeteranUpgradePressed);
}

// ---------------------------------------------------------------- what waits

bool PassPrizes::OpenNextPopup() {
    const ScreenManager& screens = *ScreenManager::Get();
    // Prizes wait their turn: nothing opens over another popup or before the assets are loaded. A
    // caller that gets false can simply ask again later.
    if (screens.IsAnyPopupOpen() || !screens.AllAssetsLoaded() || !Pass().HasPrizeLevelsToClaim())
        return false;
    // This comes before the single levels because the pro pass popup claims everything at once,
    // which would otherwise take one popup for each level.
    if (TorvexPassManager::ShouldShowTorvexPassProUnlocked()) {
        Navigation::OpenPopup(PopupNames::TorvexPassProPassUnlockedPopup, Make<VantorPopupData>());
        return true;
    }
    const int32_t level = Pass().GetNextPrizeLevelToClaim();
    const auto prizes = Pass().TryGetLevelPrizes(level);
    // A level that the pass doesn't know opens nothing, and the caller hears false as if nothing
    // waited.
    if (!prizes) return false;
    const auto data = Make<TorvexPassLevelUpPopupData>();
    data->PrizeLevel = level;
    data->FreeTierRewardData = ToCard(prizes->free);
    data->ProTierRewardData = ToCard(prizes->pro);
    Navigation::OpenPopup(PopupNames::TorvexPassLevelUpPopup, data);
    return true;
}

std::vector<PassPrize> PassPrizes::AllClaimable() {
    std::vector<PassPrize> prizes;
    const int32_t levels = Pass().GetPassLevelAmount();
    for (const int32_t index : Pass().GetPrizeIndexesLeftToClaim()) {
        // Free and pro prizes share one row of indexes, the free ones first, while levels count
        // from 1. With 30 levels, index 4 is the free prize of level 5, and index 34 is the pro
        // prize of the same level: 34 % 30 + 1 = 5.
        const bool isPro = index >= levels;
        const auto level = Pass().TryGetLevelPrizes(index % levels + 1);
        // A prize that gives no card is left out, so the list can be shorter than the row of
        // indexes.
        if (const auto card = level ? ToCard(isPro ? level->pro : level->free) : nullptr)
            prizes.push_back({card, isPro, false});
    }
    return prizes;
}

// ---------------------------------------------------------------- what was received

void PassPrizes::Receive(const Value& payload) {
    // The old result goes first, so that a payload that can't be read shows nothing instead of an
    // earlier claim.
    m_show = nullptr;
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    // The payload is a list of prizes, refunds and cash, in this order. Without prizes the whole
    // of it is dropped, while missing refunds or cash just count as none.
    const auto prizes = parts.Count() >= 3 ? parts[0].If<Shared<Prizes>>().value_or(nullptr) : nullptr;
    if (!prizes) return;
    const auto refunds = parts[1].If<Shared<Refunds>>().value_or(nullptr);
    const int32_t cash = parts[2].If<int32_t>().value_or(0);
    const auto rewards = RewardItemData::GetRewardsDataList(prizes, refunds);
    // One popup at most comes out of a claim. Rewards win and carry refunds and cash along;
    // without rewards the refunds win and carry the cash; cash alone comes last. Refunds with 250
    // cash thus open the refund popup, and 250 cash by itself the one for converted points.
    if (!rewards.IsEmpty()) {
        // The cars are put down at once, not when the popup shows, so they are pending even before
        // the claiming popup has closed.
        Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
        const auto data = Make<RewardsPopupData>();
        data->m_rewards = rewards;
        data->m_refunds = refunds;
        data->m_rewardsTitleKey = Key::TORVEX_PASS_REWARDS;
        data->CashForClubPoints = cash;
        m_show = [data] { Navigation::OpenPopup(PopupNames::RewardsPopup, data); };
    } else if (HasRefunds(refunds)) {
        m_show = [=] { RefundedResourcesPopupData::Show(refunds, nullptr, cash); };
    } else if (cash > 0) {
        m_show = [=] { ConvertedClubPointsPopupData::Show(cash, nullptr); };
    }
}

void PassPrizes::Show() {
    // The member is emptied before the call, so a second call does nothing. A popup that closes
    // without having claimed anything gets here too and shows nothing.
    if (const auto show = std::exchange(m_show, nullptr)) show();
}

void PassPrizeScrollRect::Init(std::vector<PassPrize> prizes) {
    // The prizes have to be in place before the count is set and the content refreshed, because
    // the items read their card from this list by index.
    m_prizes = std::move(prizes);
    SetItemCount(static_cast<int>(m_prizes.size()));
    RefreshContent();
    if (!IsShort()) ResetPosition();
}

void PassPrizeScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<PassPrizeScrollRect>(Inactive::Too);
    // An index outside the list, or an item without a list above it, leaves the card as it is.
    if (list && index >= 0 && index < std::ssize(list->Prizes()))
        m_rewardElement->RefreshItem(list->Prizes()[static_cast<size_t>(index)]);
}

// ---------------------------------------------------------------- a new level

void TorvexPassLevelUpPopup::RefreshContent(const Value& payload) {
    // Any other payload leaves the popup as it stands, including a claim in m_received that has
    // yet to be shown.
    if (!payload.Is<List<Value>>()) return;
    IAPSeller::RefreshContent(payload);
    m_received = {};
    if (!m_popupData) return;
    const TorvexPassLevelUpPopupData& data = *m_popupData;
    SetText(m_rewardLevelLabel, std::to_string(data.PrizeLevel));
    // The popup has two faces: either the free and pro prize of one level, or the row of
    // everything claimable. ClaimAllPrizes switches between them, and in the first a missing prize
    // hides its half.
    SetActive(m_freePrize, !data.ClaimAllPrizes && data.FreeTierRewardData);
    SetActive(m_proPrize, !data.ClaimAllPrizes && data.ProTierRewardData);
    SetActive(m_prizeScrollRect, data.ClaimAllPrizes);
    // The offer appears only where it has something to show: a pro prize on this level that the
    // player can't have yet.
    SetActive(m_buyProButton, !data.ClaimAllPrizes && data.ProTierRewardData && !Pass().IsProUnlocked());
    m_freePrizeElement->RefreshItem({data.FreeTierRewardData, false, false});
    m_proPrizeElement->RefreshItem({data.ProTierRewardData, true, false});
    if (data.ClaimAllPrizes) m_prizeScrollRect->Init(PassPrizes::AllClaimable());
}

void TorvexPassLevelUpPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    // The press on collect doesn't close the popup, this answer does. Receive has to come before
    // Close, because OnHasTransitionedOut shows what it stored.
    SubscribeTo(TXBattlePassEventCode::ClaimPrizesReceived, [this](const Value& payload) {
        m_received.Receive(payload);
        Close();
    });
}

void TorvexPassLevelUpPopup::OnHasTransitionedIn() {
    IAPSeller::OnHasTransitionedIn();
    Pass().ClearGoalsCompletedToShow();
}

void TorvexPassLevelUpPopup::OnHasTransitionedOut() {
    IAPSeller::OnHasTransitionedOut();
    m_received.Show();
}

// A level without a free prize has its number claimed too, or it would come up again for ever.
void TorvexPassLevelUpPopup::OnCollectRewardPressed() {
    // The back button leads here as well, so a second press during a request must not send the
    // claim again.
    if (!m_popupData || Pass().WaitingForNetworkResponse()) return;
    if (m_popupData->ClaimAllPrizes) return Pass().NetworkClaimAllPrizes();
    std::vector<int32_t> indexes;
    for (const int32_t index :
         {Pass().FreePrizeIndex(m_popupData->PrizeLevel), Pass().ProPrizeIndex(m_popupData->PrizeLevel)})
        if (Pass().IsPrizeIndexAvailableToClaim(index)) indexes.push_back(index);
    // With nothing left to claim no request goes out and no answer would come, so the popup has to
    // close itself.
    if (indexes.empty()) return Close();
    Pass().NetworkClaimPrizes(indexes);
}

void TorvexPassLevelUpPopup::OnPurchaseTorvexPassProPressed() {
    if (Pass().IsProUnlocked()) return;
    Analytics::TorvexPass::SetPurchaseSource(Analytics::TorvexPass::PurchaseSource::TorvexPassLevelUpScreen);
    StartIAPPurchase(TorvexPassManager::kTorvexProPassIAP);
}

void TorvexPassLevelUpPopup::UpdateStoreItems(bool isStoreAvailable) {
    SetText(m_proPassCostText, PriceOf(TorvexPassManager::kTorvexProPassIAP, isStoreAvailable));
}

void TorvexPassLevelUpPopup::OnIAPPurchaseComplete(const std::string& productId) {
    // The prizes of this level stay unclaimed here. They turn up again in the popup that
    // ShowPaidPass opens, if the manager still lists them.
    if (CelebratePurchase(productId)) Close();
}

// ---------------------------------------------------------------- the pro pass is open

void TorvexPassProPassUnlockedPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    m_received = {};
    // The list is built from the manager's state at this moment, not from the payload.
    m_prizeScrollRect->Init(PassPrizes::AllClaimable());
}

void TorvexPassProPassUnlockedPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(TXBattlePassEventCode::ClaimPrizesReceived, [this](const Value& payload) {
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
    if (Pass().WaitingForNetworkResponse()) return;
    // If the prizes have been claimed in the meantime, no answer would come to close the popup.
    if (!Pass().HasPrizeLevelsToClaim()) return Close();
    Pass().NetworkClaimAllPrizes();
}

void TorvexPassProPassLevelOneUnlockedPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    ProPassWasShown();
}

// ---------------------------------------------------------------- for sale

bool TorvexPassProPassPopup::ShouldShowNewPass() {
    const Shared<TXBattlePass>& pass = Pass().GetCurrentPass();
    // The stored id is that of the last season whose offer was in view, written by
    // OnHasTransitionedIn. A new season has another id, so the offer counts as new again.
    return pass && !Pass().IsProUnlocked() &&
           VantorPlayerPrefs::GetString(TorvexPassManager::kProPassSeenVersionPrefsKey) !=
               pass->id.ToString();
}

void TorvexPassProPassPopup::RefreshContent(const Value& payload) {
    if (!payload.IsNothing()) IAPSeller::RefreshContent(payload);  // a change of language keeps the data
    SetText(m_proPassButtonValueLabel, LocaliseFormat(Key::TORVEX_PASS_X_VALUE, m_proPassButtonValueString));
    RefreshTorvexPassUI();
}

void TorvexPassProPassPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    // The pass can change while the popup is open, for example when an offer ends, and the buttons
    // have to follow.
    SubscribeTo(BattlePassEventCode::BattlePassChanged, [this] { RefreshTorvexPassUI(); });
}

void TorvexPassProPassPopup::OnHasTransitionedIn() {
    IAPSeller::OnHasTransitionedIn();
    if (const Shared<TXBattlePass>& pass = Pass().GetCurrentPass())
        VantorPlayerPrefs::SetString(TorvexPassManager::kProPassSeenVersionPrefsKey, pass->id.ToString());
}

void TorvexPassProPassPopup::RefreshTorvexPassUI() {
    const bool isPro = Pass().IsProUnlocked(), isVeteranOffered = Pass().IsVeteranAvailable();
    // The buttons are set before the test for a pass, so they are right even without one. While
    // the veteran pass is on offer, a player without pro sees the pro and veteran buttons, and one
    // with pro only the upgrade. Once the offer is over, a pro player sees none.
    SetActive(m_proButton, !isPro);
    SetActive(m_veteranButton, !isPro && isVeteranOffered);
    SetActive(m_veteranUpgradeButton, isPro && isVeteranOffered);
    SetActive(m_veteranPassDescText, isVeteranOffered);
    const Shared<TXBattlePass>& pass = Pass().GetCurrentPass();
    if (!pass) return;

    SetText(m_veteranPassDescText, LocaliseFormat(isPro ? Key::TORVEX_PASS_VETERAN_PASS_UPGRADE_DESCRIPTION
                                                        : Key::TORVEX_PASS_VETERAN_PASS_DESCRIPTION,
                                                  pass->levelsUnlockedWithVeteranPass));
    std::vector<PassPrize> proPrizes;
    for (const Shared<PassLevel>& level : pass->levels)
        for (const Shared<Reward>& reward : level->proRewards)
            if (const auto card = ToCard(reward)) proPrizes.push_back({card, false, false});
    m_torvexPassProRewardsScroller->Init(std::move(proPrizes));

    const auto [prize, level] = Pass().GetBigPrize();
    const Shared<RewardItemData> card = ToCard(prize);
    m_finalRewardItem->RefreshItem({card, false, false});
    SetText(m_finalPrizeDescriptionText, LocaliseFormat(Key::TORVEX_PASS_FINAL_PRIZE_DESCRIPTION, level,
                                                        card ? DisplayNameOf(*card) : ""));
    // The extra line appears if the veteran pass reaches the level of the big prize by itself.
    // With 25 levels unlocked, a prize at level 20 gets it and one at level 30 doesn't.
    SetActive(m_finalPrizeVeteranDescriptionText, card && pass->levelsUnlockedWithVeteranPass >= level);
}

void TorvexPassProPassPopup::UpdateStoreItems(bool isStoreAvailable) {
    SetText(m_proPassButtonCostText, PriceOf(TorvexPassManager::kTorvexProPassIAP, isStoreAvailable));
    SetText(m_veteranPassButtonCostText, PriceOf(TorvexPassManager::kTorvexVeteranPassIAP, isStoreAvailable));
    SetText(m_veteranPassUpgradeCostText,
            PriceOf(TorvexPassManager::kTorvexVeteranPassUpgradeIAP, isStoreAvailable));
}

void TorvexPassProPassPopup::Buy(const char* productId, bool needsNoPro, bool needsVeteranOffer) {
    // Checked again at the press, since the season or the offer may have ended while the popup was
    // open. The first reason that fits wins: a pro player who presses the veteran button after its
    // offer has ended is told that the pass is already bought. The upgrade skips the pro test,
    // because its buyer is meant to have the pro pass.
    const Key refusal = !Pass().IsPassActive()                 ? Key::TORVEX_PASS_PRO_PASS_EXPIRED
                        : needsNoPro && Pass().IsProUnlocked() ? Key::TORVEX_PASS_PRO_PASS_ALREADY_PURCHASED
                        : needsVeteranOffer && !Pass().IsVeteranAvailable()
                            ? Key::TORVEX_PASS_VETERAN_PASS_EXPIRED
                            : Key::None;
    if (refusal != Key::None) {
        return Navigation::OpenPopup(PopupNames::MessagePopup,
                                     Make<MessagePopupData>(refusal, Key::BUTTON_OK, [] {
                                         // After a refusal nothing here is worth another try, so
                                         // the button of the message closes this popup too.
                                         Navigation::ClosePopup(PopupNames::TorvexPassProPassPopup);
                                     }));
    }
    // Missing data costs only the purchase source in the analytics. The purchase goes on.
    if (!m_popupData) Debug::LogWarning("TorvexPassProPassPopup - Data for purchase source not found!");
    Analytics::TorvexPass::SetPurchaseSource(m_popupData ? m_popupData->PurchaseSource
                                                         : TorvexPassProPassPopupData::Source::None);
    StartIAPPurchase(productId);
}

void TorvexPassProPassPopup::OnPurchaseTorvexPassProPressed() {
    Buy(TorvexPassManager::kTorvexProPassIAP, true, false);
}
void TorvexPassProPassPopup::OnPurchaseTorvexPassVeteranPressed() {
    Buy(TorvexPassManager::kTorvexVeteranPassIAP, true, true);
}
void TorvexPassProPassPopup::OnPurchaseTorvexPassVeteranUpgradePressed() {
    Buy(TorvexPassManager::kTorvexVeteranPassUpgradeIAP, false, true);
}

void TorvexPassProPassPopup::OnIAPPurchaseComplete(const std::string& productId) {
    if (CelebratePurchase(productId)) Close();
}

// ---------------------------------------------------------------- samples

namespace {

void BecomePro() {
    // The change is made on a copy and sent through the event for received player data, so that it
    // takes the route of a backend answer instead of altering the manager's object directly.
    const auto player = Pass().GetBattlePassPlayerData().Clone();
    player->isPro = true;
    EventRouter::Route(BattlePassEventCode::Network_ReceivedBattlePassPlayerData, player);
}

// All pro prizes wait after the purchase.
Value AllPrizes() {
    // This has to come first, because the popup asks the manager for the claimable prizes when it
    // refreshes.
    BecomePro();
    const auto data = Make<TorvexPassLevelUpPopupData>();
    data->PrizeLevel = Pass().GetCurrentLevel();
    data->ClaimAllPrizes = true;
    return data;
}

Value LevelUp(int32_t level) {
    const auto prizes = Pass().TryGetLevelPrizes(level);
    const auto data = Make<TorvexPassLevelUpPopupData>();
    data->PrizeLevel = level;
    data->FreeTierRewardData = ToCard(prizes->free);
    data->ProTierRewardData = ToCard(prizes->pro);
    return data;
}

// The data are functions, so the manager is asked when a sample is opened and not while this array
// is set up at program start, when there may be no manager yet.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::TorvexPassLevelUpPopup, .data = [] { return LevelUp(10); }}),
    ScreenSample({.name = PopupNames::TorvexPassLevelUpPopup, .variant = "all", .data = AllPrizes}),
    ScreenSample({.name = PopupNames::TorvexPassProPassPopup,
                  .data = [] { return Make<TorvexPassProPassPopupData>(); }}),
    ScreenSample({.name = PopupNames::TorvexPassProPassPopup,
                  .variant = "upgrade",
                  .data =
                      [] {
                          BecomePro();
                          return Make<TorvexPassProPassPopupData>();
                      }}),
    ScreenSample({.name = ScreenNames::TorvexPassScreen,
                  .data = [] { return OverlayNames::TorvexPassRewardsOverlay; }}),
    ScreenSample({.name = ScreenNames::TorvexPassScreen,
                  .variant = "goals",
                  .data = [] { return OverlayNames::TorvexPassChallengesOverlay; }}),
};

}  // namespace

}  // namespace torvex::game
