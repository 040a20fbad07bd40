/*
 * Lays a milestone's rewards out in rows: Init keeps the list and sets the number of rows, and
 * each item cuts its own share out of the list by its index.
 */
#include "ui/milestones/rewards_list.h"

#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {

DESCRIBE(MilestoneEventRewardsScrollRect, VantorScrollRect) {}
DESCRIBE(MilestoneEventRewardsScrollRectItem, VantorScrollerItem) { FIELDS(m_rewardItems); }

void MilestoneEventRewardsScrollRect::Init(const RewardItemData::Items& rewards) {
    m_rewards = rewards;
    // Rounds up, so that a last row that isn't full still counts: 9 rewards give (9 + 3) / 4 = 3
    // rows, and none give 0.
    SetItemCount((rewards.Count() + kRewardsPerRow - 1) / kRewardsPerRow);
    RefreshContent();
}

void MilestoneEventRewardsScrollRect::OnItemInstantiated(const Ref<VantorScrollerItem>& item) {
    if (const auto row = item.As<MilestoneEventRewardsScrollRectItem>()) row->Init(this);
}

void MilestoneEventRewardsScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    if (!m_list) return;
    const RewardItemData::Items& rewards = m_list->Rewards();
    // With 9 rewards, row 2 runs from 8 to 9 and has one card. Row 3 would start at 12, is held to
    // 9 and comes out empty.
    const int from = std::clamp(index * MilestoneEventRewardsScrollRect::kRewardsPerRow, 0, rewards.Count()),
              to = std::min(from + MilestoneEventRewardsScrollRect::kRewardsPerRow, rewards.Count());
    FillRows(m_rewardItems, std::vector<Shared<RewardItemData>>(rewards.begin() + from, rewards.begin() + to),
             [](RewardItem& card, const Shared<RewardItemData>& reward) { card.RefreshData(reward); });
}

}  // namespace torvex::game
