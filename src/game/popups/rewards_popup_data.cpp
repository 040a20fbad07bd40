/*
 * Opens the reward popups. Each Show makes a fresh data object, copies its arguments into it and
 * hands it to Navigation under the matching popup name. Members without an argument keep the
 * defaults of their type.
 */
#include "game/popups/rewards_popup_data.h"

#include "engine/uikit/screens/navigation.h"
#include "game/data/wire/prizes.h"

namespace torvex::game {

// A null pointer and an empty list both count as no refunds. The pointer is tested first, so null
// may be passed.
bool HasRefunds(const Shared<Refunds>& refunds) { return refunds && refunds->userResources.Count() > 0; }

DESCRIBE(RewardsPopupData, VantorPopupData) {}
DESCRIBE(LevelUpRewardPopupData, VantorPopupData) {}
DESCRIBE(RefundedResourcesPopupData, VantorPopupData) {}
DESCRIBE(ConvertedClubPointsPopupData, VantorPopupData) {}
DESCRIBE(LootCrateRewardPopupData, VantorPopupData) {}

// Sets no title, close callback or source offer. A caller that needs one of them has to fill the
// data and open the popup itself.
void RewardsPopupData::Show(const List<Shared<RewardItemData>>& rewards, const Shared<Refunds>& refunds) {
    const auto data = Make<RewardsPopupData>();
    data->m_rewards = rewards;
    data->m_refunds = refunds;
    Navigation::OpenPopup(PopupNames::RewardsPopup, data);
}

void LootCrateRewardPopupData::Show(LootType type, const List<Shared<RewardItemData>>& rewards,
                                    const Shared<Refunds>& refunds) {
    const auto data = Make<LootCrateRewardPopupData>();
    data->m_lootType = type;
    data->m_rewards = rewards;
    data->m_refunds = refunds;
    Navigation::OpenPopup(PopupNames::LootCrateRewardPopup, data);
}

void RefundedResourcesPopupData::Show(const Shared<Refunds>& refunds, std::function<void()> closeCallback,
                                      int32_t cashForClubPoints) {
    const auto data = Make<RefundedResourcesPopupData>();
    data->m_refunds = refunds;
    data->CloseCallback = std::move(closeCallback);
    // With 500 the popup about converted club points follows; with the default 0 none does.
    data->CashForClubPoints = cashForClubPoints;
    Navigation::OpenPopup(PopupNames::RefundedResourcesPopup, data);
}

void ConvertedClubPointsPopupData::Show(int32_t cash, std::function<void()> closeCallback) {
    const auto data = Make<ConvertedClubPointsPopupData>();
    data->CashAwarded = cash;
    data->CloseCallback = std::move(closeCallback);
    Navigation::OpenPopup(PopupNames::ConvertedClubPointsPopup, data);
}

}  // namespace torvex::game
