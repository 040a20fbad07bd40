// What the popups that reveal rewards as cards are opened with.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/prizes.h"

namespace torvex::game {

struct RewardsPopupData : VantorPopupData {
    REGISTERED(RewardsPopupData)
public:
    static void Show(const List<Shared<RewardItemData>>& rewards);  // nothing but these cards

    List<Shared<RewardItemData>> m_rewards;  // in the order of their reveal
    Shared<Refunds> m_refunds;
    int32_t CashForClubPoints = 0;  // above 0, the popup about converted club points follows
    LocalisationKeys m_rewardsTitleKey = LocalisationKeys::None;
    std::function<void()> m_closeCallback;
};

struct LootCrateRewardPopupData : VantorPopupData {
    REGISTERED(LootCrateRewardPopupData)
public:
    LootType m_lootType = LootType::Gold;  // how the crate looks
    List<Shared<RewardItemData>> m_rewards;
    Shared<Refunds> m_refunds;
};

}  // namespace torvex::game
