// Keeps live events fresh with a quiet request every 15 minutes, and knows which manager has which kind.
#pragma once

#include "game/base/refresh_timer.h"
#include "game/live_events/race_event_manager.h"
#include "game/live_events/user_events_save_data.h"

namespace torvex::game {

class LiveEventsManager : public EventSubscriber {
    REGISTERED(LiveEventsManager)
public:
    static constexpr const char* kSaveDataFilePath = "/userEventsSaveData.dat";

    // None for a race that is no live event, and without a game.
    static Ref<IRaceEventManager> GetEventManager(RaceEventType type);
    static Ref<IRaceEventManager> GetEventManager(LiveEventType type);
    static Ref<IRaceEventManager> GetEventManager(const Shared<EventBase>& event) {
        return GetEventManager(GetRaceEventType(event));
    }
    static LiveEventType GetLiveEventType(const Shared<EventBase>& event);
    static RaceEventType GetRaceEventType(const Shared<EventBase>& event);
    static bool IsEventUnlocked(const Shared<EventBase>& event);

    void SyncWhenAllowed() { m_refresh.FetchWhenAllowed(); }
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }
    bool ReceivedNetworkResponse() const { return m_request.HasSucceeded(); }

    // The event that the hub moves to: each flagged one once, until the player has opened it.
    void RefreshHubEventToFocus();
    const Shared<EventBase>& GetHubEventToFocus() const { return m_hubEventToFocus; }

    // ---- what the device remembers of the hub's events
    bool IsHubEventFocused(const Guid& id) const { return m_userEventsSaveData.IsEventFocused(id); }
    void AddHubEventFocused(const Guid& id);
    void RemoveHubEventFocused(const Guid& id);
    bool IsHubEventIntroduced(const Guid& id) const { return m_userEventsSaveData.IsEventIntroduced(id); }
    void AddHubEventIntroduced(const Guid& id);
    void RemoveHubEventIntroduced(const Guid& id);
    // Those of the map, too. The map still introduces them there.
    void AddListedEvents(const std::vector<Shared<EventBase>>& events);
    void DestroyDataFile();

    void OnStart() override;
    void OnUpdate() override;
    void OnDeveloperPage() override { RenderDebugPanel(); }

protected:
    void Subscribe() override;

private:
    void SyncEvents();
    void ReceiveEvents(const Shared<SyncEventsResponse>& response);
    void RenderDebugPanel();

    UserEventsSaveData m_userEventsSaveData;
    int m_eventsSyncTime = RefreshTimer::kInterval, m_minimumEventSyncTime = RefreshTimer::kMinimumGap;
    RefreshTimer m_refresh{m_eventsSyncTime, m_minimumEventSyncTime};
    Shared<EventBase> m_hubEventToFocus;
    RequestHandle m_request;
};

}  // namespace torvex::game
