// What the managers of all kinds of live events do alike.
#pragma once

#include "engine/uikit/localisation/keys.h"
#include "game/main/game.h"
#include "game/main/request.h"
#include "game/race/race_event_payload.h"

namespace torvex::game {

class LiveEventManager : public EventSubscriber {
    REGISTERED(LiveEventManager)
public:
    static Ref<LiveEventManager> Of(RaceEventType type);  // none for a race that is no live event

    Shared<EventBase> GetEventBaseForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return FindEvent(tierEvent);
    }
    Shared<EventPlayerDataBase> GetPlayerDataBase(const Shared<EventBase>& event) const {
        return FindPlayerData(event);
    }
    bool IsRegisteredForEvent(const Shared<EventBase>& event) const {
        return FindPlayerData(event) != nullptr;
    }
    // Its running events that are open to the player.
    // TODO(live events): each kind also lists, when asked, the events that the player has completed.
    std::vector<Shared<EventBase>> GetUnlockedActiveEvents(RaceEventType type) const;

    // Of the last request.
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }
    bool ReceivedNetworkResponse() const { return m_request.HasSucceeded(); }

    // From now on its races are those of that event.
    void AddTierEvent(const Shared<TierEvent>& tierEvent, const Guid& eventId);

    // Tells the player that there is no other try. The message has a place for the event's name.
    static void OpenEventHasEndedPopup(const EventBase& event, LocalisationKeys message);

protected:
    // Each list that the backend sends replaces the one before.
    template <class Event, class PlayerData>
    void Follow(GameEventCode events, GameEventCode playerData) {
        SubscribeTo(events, [this](const Value& payload) {
            const std::vector<Shared<EventBase>> older = m_events;
            Replace<Event>(m_events, payload);
            for (const Shared<EventBase>& event : m_events) Inherit(event, older);
        });
        SubscribeTo(playerData, [this](const Value& payload) { Replace<PlayerData>(m_playerData, payload); });
    }
    // What the backend tells of an event only once goes on to each newer copy of it.
    virtual void CarryOver(const EventBase& /*older*/, EventBase& /*newer*/) const {}
    // None when they are unknown.
    Shared<EventBase> FindEvent(const Shared<TierEvent>& tierEvent) const;
    Shared<EventPlayerDataBase> FindPlayerData(const Shared<EventBase>& event) const;
    // Newer ones, from an answer.
    void Take(const Shared<EventBase>& event);
    void Take(const Shared<EventPlayerDataBase>& playerData);
    static void TakeRace(const Guid& raceToken, const Shared<Fuel>& fuel);
    static Guid PendingRaceToken();

    RequestHandle m_request;  // the last one

private:
    void Inherit(const Shared<EventBase>& event, const std::vector<Shared<EventBase>>& older) const;
    template <class T, class Base>
    static void Replace(std::vector<Shared<Base>>& kept, const Value& payload) {
        if (const auto list = payload.If<List<Shared<T>>>()) kept.assign(list->begin(), list->end());
    }

    std::vector<Shared<EventBase>> m_events;
    std::vector<Shared<EventPlayerDataBase>> m_playerData;
    std::vector<std::pair<Shared<TierEvent>, Guid>> m_tierEvents;
};

}  // namespace torvex::game
