// All that there is to know about a live event before the player enters it: when it runs, who may race, what that
// costs, and what there is to win.
#pragma once

#include "engine/uikit/scroll_view.h"
#include "game/live_events/reward_aggregator.h"
#include "ui/live_events/event_kind.h"

namespace torvex::game {

class CustomisationItem;

// In the device's own time and form.
class DailyEventInfoDateAndTimeGroup : public Component {
    REGISTERED(DailyEventInfoDateAndTimeGroup)
public:
    void RefreshData(const Shared<EventBase>& event);

private:
    Ref<Label> m_eventAppearsLabel, m_eventBeginsLabel, m_finalRegistrationLabel, m_eventEndsLabel;
};

class DailyEventInfoTicketsGroup : public Component {
    REGISTERED(DailyEventInfoTicketsGroup)
public:
    void RefreshData(const EventBase& event);

private:
    Ref<Label> m_maxTicketsLabel;
    Ref<Node> m_refillCostGroup, m_noRefillGroup, m_regenTimeGroup, m_noRegenGroup;
    Ref<Label> m_refillCostLabel, m_regenTimeLabel;
};

class DailyEventInfoEntryRequirementsGroup : public Component {
    REGISTERED(DailyEventInfoEntryRequirementsGroup)
public:
    void RefreshData(const EventBase& event);

    // One sentence for all conditions: "Halden cars of tier D". Empty for a combination that has none.
    struct CriteriaLabelBuilder {
        static std::string Build(const LiveEventEntryCriteria& criteria);
    };

private:
    Ref<Node> m_entryCostGroup, m_freeEntryGroup;
    Ref<Image> m_entryCostIcon;
    Ref<Label> m_entryCostLabel, m_criteriaLabel, m_levelLabel;
};

class DailyEventInfoFuelRequirementsGroup : public Component {
    REGISTERED(DailyEventInfoFuelRequirementsGroup)
public:
    void RefreshData(const Shared<EventBase>& event);

private:
    Ref<Node> m_fuelCostGroup, m_noFuelRequiredGroup;
    Ref<Label> m_fuelCostLabel;
};

// How many stars a ladder's cars need, from which round on.
class DailyEventInfoFusionRequirementElement : public Component {
    REGISTERED(DailyEventInfoFusionRequirementElement)
public:
    void RefreshData(int rung, int stars);  // 0 for no requirement

private:
    Ref<Label> m_rungLabel;
    std::vector<Ref<Image>> m_rungStars;
};

class DailyEventInfoFusionRequirementsGroup : public Component {
    REGISTERED(DailyEventInfoFusionRequirementsGroup)
public:
    struct FusionRequirementData {
        int Rung = 0, Stars = 0;
        bool operator==(const FusionRequirementData&) const = default;
    };
    // Only where the stars rise. A single empty entry stands for any car.
    static std::vector<FusionRequirementData> RequirementsOf(const LadderEvent& ladder);
    void RefreshData(const LadderEvent& ladder);

private:
    Ref<Node> m_fusionRequirements;  // the rows' parent
};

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

class DailyEventInfoElement : public Component {
    REGISTERED(DailyEventInfoElement)
public:
    void RefreshData(const Shared<EventBase>& event);
    const Shared<EventBase>& LiveEvent() const { return m_liveEvent; }
    static std::string BannerOf(const EventBase& event);

private:
    Ref<Image> m_banner, m_tierClassIcon;
    Ref<EventTypePanel> m_eventTypePanel;
    Ref<Label> m_name, m_description;
    Ref<DailyEventInfoDateAndTimeGroup> m_dateAndTimeGroup;
    Ref<DailyEventInfoTicketsGroup> m_ticketsGroup;
    Ref<DailyEventInfoEntryRequirementsGroup> m_entryRequirementsGroup;
    Ref<DailyEventInfoFuelRequirementsGroup> m_entryFuelRequirementsGroup;
    Ref<DailyEventInfoFusionRequirementsGroup> m_fusionRequirementsGroup;
    Ref<DailyEventInfoPossiblePrizesGroup> m_possiblePrizesGroup;
    Ref<ScrollView> m_scrollRect;
    Shared<EventBase> m_liveEvent;
};

}  // namespace torvex::game
