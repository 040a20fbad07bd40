// The best prizes of an event, one card for each kind.
#pragma once

#include "engine/object/component.h"
#include "game/live_events/reward_aggregator.h"

namespace torvex::game {

class RewardItem;

class EventHubPrize : public Component {
    REGISTERED(EventHubPrize)
public:
    void Refresh(const Shared<RewardItemData>& reward);

private:
    Ref<RewardItem> m_rewardItem;
};

class EventHubGrandPrize : public Component {
    REGISTERED(EventHubGrandPrize)
public:
    struct Choice {
        std::vector<Shared<RewardItemData>> cards;
        bool hasMore = false;
    };
    // Sorts the list by worth. A car stands alone.
    static Choice BestOf(const RewardItemData::Items& rewardList, LiveEventType liveEventType,
                         int prizeAmount);
    static const RewardAggregatorSettings& RewardSettings();  // which rewards are one card

    void Refresh(const Shared<EventBase>& event);  // all that it can pay
    void Refresh(const List<Shared<LiveEventRaceReward>>& liveEventRewardList, LiveEventType liveEventType);
    void Refresh(const RewardItemData::Items& rewardList, LiveEventType liveEventType);

private:
    int m_prizeAmount = 3;  // the most cards
    Ref<Node> m_contentContainer, m_plusMoreLabel;
};

}  // namespace torvex::game
