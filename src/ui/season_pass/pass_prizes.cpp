/*
 * Decides which popup tells the player about waiting prizes, turns prize indexes into cards, and
 * keeps the result of a claim until the claiming popup is gone. OpenNextPopup opens at most one
 * popup per call, so the pass screen calls it again whenever a popup closes. Receive only prepares
 * a function from the payload, and Show runs it once. The scroll list owns its cards, and each
 * item reads its own back by index.
 */
#include "ui/season_pass/pass_prizes.h"

#include "game/base/game.h"
#include "game/data/wire/prizes.h"
#include "game/player/torvex_pass_manager.h"
#include "game/popups/rewards_popup_data.h"
#include "ui/main/screen_manager.h"
#include "ui/season_pass/level_up_popup.h"

namespace torvex::game {
namespace {

TorvexPassManager& Pass() { return *Game::TorvexPassManager(); }

}  // namespace

DESCRIBE(PassPrizeScrollRect, VantorScrollRect) {}
DESCRIBE(PassPrizeScrollItem, VantorScrollerItem) { FIELDS(m_rewardElement); }

bool PassPrizes::OpenNextPopup() {
    const ScreenManager& screens = *ScreenManager::Get();
    if (screens.IsAnyPopupOpen() || !screens.AllAssetsLoaded()) return false;
    // An ended season goes first: its popup returns here, so the levels of the running pass wait
    // for a later call.
    if (Pass().EndedPass()) {
        const auto data = Make<TorvexPassLevelUpPopupData>();
        data->PrizeLevel = Pass().EndedPass()->level;
        data->ClaimAllPrizes = data->IsOfEndedPass = true;
        Navigation::OpenPopup(PopupNames::TorvexPassLevelUpPopup, data);
        return true;
    }
    if (!Pass().HasPrizeLevelsToClaim()) return false;
    // The unlocked popup lists all waiting prizes, so it goes ahead of the popup for a single
    // level. ProPassWasShown clears its flag once it is on screen.
    if (TorvexPassManager::ShouldShowTorvexPassProUnlocked()) {
        Navigation::OpenPopup(PopupNames::TorvexPassProPassUnlockedPopup, Make<VantorPopupData>());
        return true;
    }
    const int32_t level = Pass().GetNextPrizeLevelToClaim();
    const auto prizes = Pass().TryGetLevelPrizes(level);
    if (!prizes) return false;
    const auto data = Make<TorvexPassLevelUpPopupData>();
    data->PrizeLevel = level;
    // Who pays for the pro pass later may have collected the free prize long ago.
    if (Pass().IsPrizeIndexAvailableToClaim(Pass().FreePrizeIndex(level)))
        data->FreeTierRewardData = TorvexPassManager::ConvertRewardToRewardItemData(prizes->free);
    data->ProTierRewardData = TorvexPassManager::ConvertRewardToRewardItemData(prizes->pro);
    Navigation::OpenPopup(PopupNames::TorvexPassLevelUpPopup, data);
    return true;
}

// None has a lock: all of them may be collected, and those of an ended season don't ask for the running one's pro pass.
std::vector<PassPrize> PassPrizes::CardsOf(const std::vector<int32_t>& prizeIndexes) {
    std::vector<PassPrize> prizes;
    const int32_t levels = Pass().GetPassLevelAmount();
    for (const int32_t index : prizeIndexes) {
        // Free prizes take the indexes from 0 to levels - 1, pro prizes the ones after them. With
        // 30 levels, index 4 is the free prize of level 5, and index 34 the pro prize of the same
        // level (34 % 30 + 1).
        const bool isPro = index >= levels;
        const auto level = Pass().TryGetLevelPrizes(index % levels + 1);
        // An index without a level or without reward data gives no card, so the result can be
        // shorter than the input.
        if (const auto card =
                level ? TorvexPassManager::ConvertRewardToRewardItemData(isPro ? level->pro : level->free)
                      : nullptr)
            prizes.push_back({card});
    }
    return prizes;
}

// ---------------------------------------------------------------- what was received

void PassPrizes::Receive(const Value& payload) {
    // Cleared before parsing, so that an unreadable payload doesn't leave an earlier claim's popup
    // to be shown.
    m_show = nullptr;
    const auto claim = FromPayload<PassClaim>(payload, "PassPrizes");
    if (!claim || !claim->prizes) return;
    const Shared<Refunds> refunds = claim->refunds;
    const int32_t cash = claim->cashForClubPoints;
    const auto rewards = RewardItemData::GetRewardsDataList(claim->prizes, refunds);
    // One popup at most: rewards win over refunds, and refunds over cash, each taking the lesser
    // ones along. If all are empty, m_show stays empty and Show does nothing.
    if (!rewards.IsEmpty()) {
        Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
        const auto data = Make<RewardsPopupData>();
        data->m_rewards = rewards;
        data->m_refunds = refunds;
        data->m_rewardsTitleKey = LocalisationKeys::TORVEX_PASS_REWARDS;
        data->CashForClubPoints = cash;
        m_show = [data] { Navigation::OpenPopup(PopupNames::RewardsPopup, data); };
    } else if (HasRefunds(refunds)) {
        m_show = [=] { RefundedResourcesPopupData::Show(refunds, nullptr, cash); };
    } else if (cash > 0) {
        m_show = [=] { ConvertedClubPointsPopupData::Show(cash, nullptr); };
    }
}

void PassPrizes::Show() {
    // m_show is emptied before the call, so a second Show opens nothing.
    if (const auto show = std::exchange(m_show, nullptr)) show();
}

void PassPrizeScrollRect::Init(std::vector<PassPrize> prizes) {
    m_prizes = std::move(prizes);
    // The cards must be in place before this, since items look them up in Prizes() as they get
    // their index.
    SetItemCount(static_cast<int>(m_prizes.size()));
    RefreshContent();
    if (!IsShort()) ResetPosition();
}

void PassPrizeScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<PassPrizeScrollRect>(Inactive::Too);
    if (list && index >= 0 && index < std::ssize(list->Prizes()))
        m_rewardElement->RefreshItem(list->Prizes()[static_cast<size_t>(index)]);
}

}  // namespace torvex::game
