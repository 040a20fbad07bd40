// All that a milestone pays, four to a row.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

class RewardItem;

class MilestoneEventRewardsScrollRect : public VantorScrollRect {
    REGISTERED(MilestoneEventRewardsScrollRect)
public:
    // Both the number of rows and the share of each row are worked out from this, so the two can't
    // drift apart.
    static constexpr int kRewardsPerRow = 4;

    void Init(const RewardItemData::Items& rewards);
    const RewardItemData::Items& Rewards() const { return m_rewards; }

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    RewardItemData::Items m_rewards;
};

class MilestoneEventRewardsScrollRectItem : public VantorScrollerItem {
    REGISTERED(MilestoneEventRewardsScrollRectItem)
public:
    // The list calls this when an item is made. Until then OnIndexChanged returns before it fills
    // any cards.
    void Init(const Ref<MilestoneEventRewardsScrollRect>& list) { m_list = list; }

protected:
    void OnIndexChanged(int index) override;

private:
    std::vector<Ref<RewardItem>> m_rewardItems;
    Ref<MilestoneEventRewardsScrollRect> m_list;
};

}  // namespace torvex::game
