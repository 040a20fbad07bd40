// All live events that the player can take part in, and the chosen one large. It opens their popups, starts their races
// and pays out those that are over.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/player/race_event_payload.h"
#include "ui/live_events/finished_events.h"

namespace torvex::game {

class EventHubMainPanel;
class EventHubNewScrollRect;

class EventHubScreenNew : public BlurredScreenBase {
    REGISTERED(EventHubScreenNew)
public:
    using Events = std::vector<Shared<EventBase>>;

    // With a RaceEventOpenPayload, it opens that event's popup.
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

    // Running events first, special ones before all others, and completed ones last.
    static void SortEvents(Events& events);
    const Shared<EventBase>& SelectedEvent() const { return m_eventSelected; }

protected:
    void OnOverlaysRefreshed() override;

private:
    void SubscribeToEvents();
    void PopulateLiveEventsList();
    void UpdateUI();
    void RefreshMainPanel();
    void RunChecks();
    bool CheckForForceFocus();
    int IndexOf(const Shared<EventBase>& event) const;  // -1 when it isn't listed

    void OnEventSelected(const Value& payload);
    void OnRaceSelected(const Shared<RaceEventPayload>& race);
    void OnRaceStarted(const Shared<RaceEventPayload>& race);
    void OnPopupClosed(const Value& payload);

    Ref<Node> m_eventsComingSoonPanel, m_mainHubPanel;  // without events, and with some
    Ref<Image> m_eventsComingSoonImage;
    Ref<EventHubNewScrollRect> m_eventHubScrollRect;
    Ref<EventHubMainPanel> m_eventHubMainPanel;

    Events m_liveEvents;
    Shared<EventBase> m_eventSelected;
    Shared<RaceEventOpenPayload> m_eventOpenPayload;
    std::vector<Shared<PvGEvent>> m_pvgEventInfoQueue;  // whose leaderboards are still to be fetched
    bool m_waitingForLeaderboard = false;
    bool m_refreshHub = false;  // at the end of this frame, however much has changed
    RoutineHandle m_raceStart;
    int m_forceFocusIndex = -1;  // to which event the tutorial leads; -1 for none
    FinishedEvents m_finishedEvents;
};

}  // namespace torvex::game
