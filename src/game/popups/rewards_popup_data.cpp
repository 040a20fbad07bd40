#include "game/popups/rewards_popup_data.h"

#include "engine/uikit/screens/navigation.h"

namespace torvex::game {

DESCRIBE(RewardsPopupData, VantorPopupData) {}
DESCRIBE(LootCrateRewardPopupData, VantorPopupData) {}

void RewardsPopupData::Show(const List<Shared<RewardItemData>>& rewards) {
    const auto data = Make<RewardsPopupData>();
    data->m_rewards = rewards;
    Navigation::OpenPopup(PopupNames::RewardsPopup, data);
}

}  // namespace torvex::game
