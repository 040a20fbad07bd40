// All that there is to know about a live event before the player enters it: when it runs, who may race, what that
// costs, and what there is to win.
#pragma once

#include "engine/uikit/scroll_view.h"
#include "ui/daily/event_prizes.h"
#include "ui/daily/event_requirements.h"
#include "ui/live_events/event_kind.h"

namespace torvex::game {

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
