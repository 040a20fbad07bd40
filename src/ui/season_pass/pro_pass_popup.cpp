/*
 * Fills the offer popup of the season pass from the pass manager and starts the purchase behind
 * its three buttons. Which buttons show depends on two answers of the manager, whether the pro
 * pass is unlocked and whether the veteran pass is available. RefreshTorvexPassUI reads both again
 * on each refresh and each BattlePassChanged event, so no state of the pass is kept here. The
 * button handlers go through Buy, which asks the manager once more before the purchase starts, and
 * OnIAPPurchaseComplete may then close the popup.
 */
#include "ui/season_pass/pro_pass_popup.h"

#include "game/base/game.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/message_popup_data.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/screen_sample.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/reward_item.h"
#include "ui/season_pass/pass_purchase.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Dereferences without a test, so whatever calls this needs the manager to exist already.
TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

}  // namespace

DESCRIBE(TorvexPassProPassPopupData, VantorPopupData) {}
DESCRIBE(TorvexPassProPassPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_storeUnavailablePanel, m_titleText, m_torvexPassProRewardsScroller,
           m_finalRewardItem, m_finalPrizeDescriptionText, m_finalPrizeVeteranDescriptionText,
           m_proPassButtonValueLabel, m_proPassButtonValueString, m_veteranPassDescText,
           m_proPassButtonCostText, m_veteranPassButtonCostText, m_veteranPassUpgradeCostText, m_proButton,
           m_veteranButton, m_veteranUpgradeButton, m_description);
    OPERATIONS(OnPurchaseTorvexPassProPressed, OnPurchaseTorvexPassVeteranPressed,
               OnPurchaseTorvexPassVeteranUpgradePressed);
}

// The preference holds a single id, that of the last pass seen. With "s4" stored and "s5" current
// the popup is due again; without a pass, or with the pro pass unlocked, it isn't.
bool TorvexPassProPassPopup::ShouldShowNewPass() {
    const Shared<TXBattlePass>& pass = Pass().GetCurrentPass();
    return pass && !Pass().IsProUnlocked() &&
           VantorPlayerPrefs::GetString(TorvexPassManager::kProPassSeenVersionPrefsKey) !=
               pass->id.ToString();
}

// Overwrites the id of the pass seen before. Without a current pass the old id stays.
void TorvexPassProPassPopup::MarkAsSeen() {
    if (const Shared<TXBattlePass>& pass = Pass().GetCurrentPass())
        VantorPlayerPrefs::SetString(TorvexPassManager::kProPassSeenVersionPrefsKey, pass->id.ToString());
}

void TorvexPassProPassPopup::RefreshContent(const Value& payload) {
    if (!payload.IsNothing()) IAPSeller::RefreshContent(payload);  // a change of language keeps the data
    // Formatted even for an empty payload, so that the label follows a change of language too.
    SetText(m_proPassButtonValueLabel, LocaliseFormat(Key::TORVEX_PASS_X_VALUE, m_proPassButtonValueString));
    RefreshTorvexPassUI();
}

void TorvexPassProPassPopup::OnWillTransitionIn() {
    IAPSeller::OnWillTransitionIn();
    SubscribeTo(BattlePassEventCode::BattlePassChanged, [this] { RefreshTorvexPassUI(); });
}

void TorvexPassProPassPopup::OnHasTransitionedIn() {
    IAPSeller::OnHasTransitionedIn();
    // Marked only once the popup has fully appeared; one that never got that far still counts as
    // unseen.
    MarkAsSeen();
}

// The second prize of every level. Who has the pro pass buys levels, with both prizes of each.
std::vector<PassPrize> TorvexPassProPassPopup::PrizesOnOffer(const TXBattlePass& pass, bool isPro) {
    // The current level serves as the first index of what the levels bought would cover. From 12
    // with ten levels that is 12 to 21; in a pass of fifteen levels the loop's limit cuts it to 12
    // to 14.
    const int32_t first = isPro ? Pass().GetCurrentLevel() : 0,
                  end = isPro ? first + pass.levelsUnlockedWithVeteranPass : pass.levels.Count();
    // One entry for each reward, not for each level. Null levels and rewards that give no card are
    // left out.
    std::vector<PassPrize> prizes;
    for (int32_t level = first; level < std::min(end, pass.levels.Count()); ++level) {
        if (!pass.levels[level]) continue;
        // Within a level the amateur prizes come before the pro prizes. Without the pro pass the
        // first list is empty.
        for (const auto& rewards : {isPro ? pass.levels[level]->amateurRewards : List<Shared<Reward>>(),
                                    pass.levels[level]->proRewards})
            for (const Shared<Reward>& reward : rewards)
                if (const auto card = TorvexPassManager::ConvertRewardToRewardItemData(reward))
                    prizes.push_back({card, false, false});
    }
    return prizes;
}

// Without the pro pass the pro button shows, joined by the veteran button while that pass is
// available. With it only the upgrade button can show, and none does once the veteran pass is
// unavailable.
void TorvexPassProPassPopup::RefreshTorvexPassUI() {
    const bool isPro = Pass().IsProUnlocked(), isVeteranOffered = Pass().IsVeteranAvailable();
    if (m_titleText)
        m_titleText->SetLocalisationKey(isPro ? Key::TORVEX_PASS_VETERAN_PASS
                                              : Key::TORVEX_PASS_PRO_PASS_TITLE);
    SetActive(m_proButton, !isPro);
    SetActive(m_veteranButton, !isPro && isVeteranOffered);
    SetActive(m_veteranUpgradeButton, isPro && isVeteranOffered);
    SetActive(m_veteranPassDescText, !isPro && isVeteranOffered);
    const Shared<TXBattlePass>& pass = Pass().GetCurrentPass();
    // The title and buttons are right by now even without a pass; the texts and prizes below keep
    // what they had.
    if (!pass) return;

    const int32_t levels = pass->levelsUnlockedWithVeteranPass;
    SetText(m_description, isPro ? LocaliseFormat(Key::TORVEX_PASS_VETERAN_PASS_UPGRADE_DESCRIPTION, levels)
                                 : Localise(Key::TORVEX_PASS_PRO_OFFER_DESCRIPTION));
    SetText(m_veteranPassDescText, LocaliseFormat(Key::TORVEX_PASS_VETERAN_PASS_DESCRIPTION, levels));
    m_torvexPassProRewardsScroller->Init(PrizesOnOffer(*pass, isPro));

    const auto [prize, level] = Pass().GetBigPrize();
    // The card is null if the prize can't be converted. The description then gets an empty name,
    // and the veteran line is hidden.
    const Shared<RewardItemData> card = TorvexPassManager::ConvertRewardToRewardItemData(prize);
    m_finalRewardItem->RefreshItem({card, false, false});
    SetText(m_finalPrizeDescriptionText, LocaliseFormat(Key::TORVEX_PASS_FINAL_PRIZE_DESCRIPTION, level,
                                                        card ? DisplayNameOf(*card) : ""));
    // Compares the levels that come with the veteran pass with the level of the prize. For a prize
    // at level 30 the line shows with 30 levels and is hidden with 25.
    SetActive(m_finalPrizeVeteranDescriptionText, card && levels >= level);
}

// Sets all three prices, hidden buttons included, because RefreshTorvexPassUI can swap the buttons
// later and doesn't touch prices.
void TorvexPassProPassPopup::UpdateStoreItems(bool isStoreAvailable) {
    SetText(m_proPassButtonCostText, PassPriceOf(TorvexPassManager::kTorvexProPassIAP, isStoreAvailable));
    SetText(m_veteranPassButtonCostText,
            PassPriceOf(TorvexPassManager::kTorvexVeteranPassIAP, isStoreAvailable));
    SetText(m_veteranPassUpgradeCostText,
            PassPriceOf(TorvexPassManager::kTorvexVeteranPassUpgradeIAP, isStoreAvailable));
}

// The first reason that applies is the one shown, so an expired pass comes before one already
// owned. The state is read at the press, since it may have changed after the buttons were drawn.
void TorvexPassProPassPopup::Buy(const char* productId, bool needsNoPro, bool needsVeteranOffer) {
    const Key refusal = !Pass().IsPassActive()                 ? Key::TORVEX_PASS_PRO_PASS_EXPIRED
                        : needsNoPro && Pass().IsProUnlocked() ? Key::TORVEX_PASS_PRO_PASS_ALREADY_PURCHASED
                        : needsVeteranOffer && !Pass().IsVeteranAvailable()
                            ? Key::TORVEX_PASS_VETERAN_PASS_EXPIRED
                            : Key::None;
    if (refusal != Key::None) {
        return Navigation::OpenPopup(PopupNames::MessagePopup,
                                     Make<MessagePopupData>(refusal, Key::BUTTON_OK, [] {
                                         // Closes by name, so the callback holds no pointer to
                                         // this popup.
                                         Navigation::ClosePopup(PopupNames::TorvexPassProPassPopup);
                                     }));
    }
    // Missing data doesn't stop the purchase. It is logged, and the source is given as None.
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

// The popup stays open if CelebratePassPurchase returns false.
void TorvexPassProPassPopup::OnIAPPurchaseComplete(const std::string& productId) {
    if (CelebratePassPurchase(productId)) Close();
}

namespace {

// Both samples carry the same data. The upgrade look can't come from there, as the popup asks the
// manager for the state of the pass, so SampleProPass runs first.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::TorvexPassProPassPopup,
                  .data = [] { return Make<TorvexPassProPassPopupData>(); }}),
    ScreenSample({.name = PopupNames::TorvexPassProPassPopup,
                  .variant = "upgrade",
                  .data =
                      [] {
                          SampleProPass();
                          return Make<TorvexPassProPassPopupData>();
                      }}),
};

}  // namespace

}  // namespace torvex::game
