// The chosen event, large: what it costs, who may enter and what can be won, or how far the player has come.
#pragma once

#include "game/live_events/race_event_manager.h"
#include "ui/live_events/event_kind.h"

namespace torvex {
class VantorAnimatedUI;
}

namespace torvex::game {

class EntryCriteriaElement;
class EventHubGrandPrize;
class EventHubIcon;
class EventHubRegisteredPanel;
class EventSmashPanel;
class LiveEventTimer;
struct SmashEvent;

// The player's next race of an event, entered from here.
Shared<RaceEventPayload> RaceFromHub(const Shared<EventBase>& event);

// What all events have in common.
class EventHubBasePanel : public Component {
    REGISTERED(EventHubBasePanel)
public:
    void Refresh(const Shared<EventBase>& event, bool triggerFadeInAnimation);
    void StopUpdating();
    void OnRaceButtonPressed();

private:
    void ShowCosts();

    Ref<VantorAnimatedUI> m_panelAnimation;
    Ref<Label> m_eventName, m_eventDescription;
    Ref<Image> m_eventBackground;
    std::vector<Ref<Graphic>> m_stripes;  // in the colour of its kind
    Ref<EventHubIcon> m_eventIcon;
    Ref<LiveEventTimer> m_eventTimer;
    Ref<EventTypePanel> m_eventTypePanel;
    Ref<Node> m_eventStatusOverlay;
    Ref<Label> m_eventStatusOverlayText;
    Ref<Label> m_fuelCostLabel, m_ticketCostLabel;
    Shared<EventBase> m_eventBase;
};

// Before the player has registered.
class EventHubEntryPanel : public Component {
    REGISTERED(EventHubEntryPanel)
public:
    void Refresh(const Shared<EventBase>& event);

private:
    Ref<EventHubGrandPrize> m_grandPrize;
    Ref<EntryCriteriaElement> m_entryCriteriaElement;
};

class EventHubDefaultPanel : public Component {
    REGISTERED(EventHubDefaultPanel)
public:
    void Refresh(const Shared<EventBase>& event, const Shared<RaceEventPayload>& race,
                 bool triggerFadeInAnimation);
    void StopUpdating();

private:
    Ref<EventHubBasePanel> m_eventHubBasePanel;
    Ref<EventHubEntryPanel> m_eventHubEntryPanel;
    Ref<EventHubRegisteredPanel> m_eventHubRegisteredPanel;
    Ref<Node> m_enterEventButton;
    Ref<Label> m_enterEventLabel;
};

class EventHubSmashPanel : public EventSubscriber {
    REGISTERED(EventHubSmashPanel)
public:
    void Refresh(const Shared<EventBase>& event, bool triggerFadeInAnimation);
    void StopUpdating();

protected:
    void Subscribe() override;

private:
    Ref<EventHubBasePanel> m_eventHubBasePanel;
    Ref<EventSmashPanel> m_eventSmashPanel;
    Shared<SmashEvent> m_smashEvent;
};

class EventHubMainPanel : public Component {
    REGISTERED(EventHubMainPanel)
public:
    // Another event fades in; none leaves the panel as it is.
    void Refresh(const Shared<EventBase>& event, const Shared<RaceEventPayload>& race);
    void StopUpdating();

private:
    Ref<EventHubDefaultPanel> m_eventHubDefaultPanel;
    Ref<EventHubSmashPanel> m_eventHubSmashPanel;
    Shared<EventBase> m_eventBase;
};

}  // namespace torvex::game
