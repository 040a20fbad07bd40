// What there is to win in a live event, one row for each kind of prize.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/live_events/reward_aggregator.h"

namespace torvex::game {

class CustomisationItem;

class DailyEventInfoPossiblePrizeElement : public Component {
    REGISTERED(DailyEventInfoPossiblePrizeElement)
public:
    void RefreshData(const RewardItemData& reward, bool showAmount);

private:
    void RefreshCustomisation(const RewardItemData& reward);
    void RefreshIcon(const RewardItemData& reward);

    Ref<Image> m_icon;
    Ref<Label> m_label;
    Ref<CustomisationItem> m_customisationIcon;
    Ref<Label> m_customisationLabel;
};

class DailyEventInfoPossiblePrizesGroup : public Component {
    REGISTERED(DailyEventInfoPossiblePrizesGroup)
public:
    void RefreshData(const Shared<EventBase>& event);

private:
    void ResetPrizes();

    Ref<Node> m_possiblePrizes;                        // the rows' parent
    RewardItemData::Items m_possiblePrizeRewardItems;  // begins with those that have a fixed place
    int32_t m_numPredefinedPossiblePrizeRewardItems = 0;
};

}  // namespace torvex::game
