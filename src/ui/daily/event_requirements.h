// Who may enter a live event, and what that costs.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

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

}  // namespace torvex::game
