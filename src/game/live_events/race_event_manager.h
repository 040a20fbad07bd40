// One kind of live event. Screens reach every event through this, without knowing its kind.
//
// An event arrives from the backend, stands on its tier's map while it runs (a tier event with races, criteria and
// rewards in the tables), and leaves it when it is over. Whatever the backend sends anew is built anew: keep no tier
// event beyond LiveEvents_SyncedEvents, but fetch it again.
#pragma once

#include <unordered_set>

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/keys.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/events/live_event_util.h"
#include "game/data/wire/forward.h"
#include "game/live_events/reward_aggregator.h"

namespace torvex::game {

class CurrentRace;
class RaceEventPayload;

class IRaceEventManager : public EventSubscriber {
    REGISTERED(IRaceEventManager)
public:
    using Events = std::vector<Shared<EventBase>>;
    struct Ending {
        bool ended = false;      // its time is up
        bool completed = false;  // the player has won all there is
        explicit operator bool() const { return ended || completed; }
    };

    // ---- the last request. Wait until it is over, then see whether it has brought anything.
    bool WaitingForNetworkResponse() const { return m_request.IsWaiting(); }
    bool ReceivedNetworkResponse() const { return m_request.HasSucceeded(); }
    void ResetNetworkResponseBools() { m_request = {}; }

    // ---- questions; a missing event gives none, false or 0
    virtual const IEventRewardAggregator* RewardAggregator() const { return nullptr; }
    virtual bool HasRegistrationPeriod() const { return true; }
    bool IsRegisteredForEvent(const Shared<EventBase>& event) const {
        return GetPlayerDataForEvent(event) != nullptr;
    }
    Shared<EventBase> GetEventBaseForTierEvent(const Shared<TierEvent>& tierEvent) const;
    Shared<TierEvent> GetTierEventForEvent(const Shared<EventBase>& event) const;
    Shared<EventPlayerDataBase> GetPlayerDataForEvent(const Shared<EventBase>& event) const;
    // Those that run and are open to the player.
    Events GetUnlockedActiveEvents(bool includeCompletedEvents = false) const;
    bool AnyUnlockedActiveEvents() const;
    Guid PreEntryCriteriaIDForEvent(const Shared<EventBase>& event) const;  // for registering; may be none
    int32_t GetFuelCost(const Shared<EventBase>& event) const;              // of its next race
    int32_t GetTicketCost(const Shared<EventBase>& event) const;
    virtual DateTime GetEventEndDate(const Shared<EventBase>& event) const;  // for this player
    virtual Ending HasEventEndedOrCompleted(const Shared<EventBase>& event) const;
    bool IsInTimeWindow(const Shared<EventBase>& event) const;  // both ends included
    // From so many days before their start to so many after their end.
    Events GetEventsWithinDaysFromNow(double daysBefore, double daysAfter) const;
    Events GetEventsForDailyEventInfo() const;

    const Events& AllEvents() const { return m_events; }
    Shared<EventBase> GetEvent(const Guid& eventId) const;

    // Tells the player that there is no other try. The message has a place for the event's name.
    static void OpenEventHasEndedPopup(const EventBase& event, LocalisationKeys message);

    // ---- requests that several kinds have; smash events take neither registrations nor tickets
    virtual void NetworkRegister(const Shared<EventBase>& /*event*/, const Shared<UserCar>& /*car*/) {}
    virtual void NetworkRefillTickets(const Shared<EventBase>& /*event*/) {}  // for gold
    // Keeps the race's result, and gives what tells the backend of it; none when nobody takes it. That is called once,
    // while the race's scene is still there.
    virtual std::function<void()> NetworkRaceEnd(const CurrentRace& race,
                                                 const Shared<RaceEventPayload>& payload) = 0;

    // ---- developers; each kind has those that make sense for it
    virtual void DebugUnregister(const Shared<EventBase>& /*event*/) {}
    virtual void DebugRefillTickets(const Shared<EventBase>& /*event*/) {}
    virtual void DebugChangeProgress(const Shared<EventBase>& /*event*/, bool /*forward*/) {}  // by one race

    void OnUpdate() override;

protected:
    static constexpr int kEventsUpdateTime = 1;  // seconds between two looks at the events

    // In what the kinds differ on the map.
    struct Rules {
        RaceEventType type;
        const char* criteriaName;  // names its criteria in the tables
        TierData::TierEvents<MapSlotIndex> TierData::*slots;
        TierData::TierEvents<Guid> TierData::*hubList;
        std::vector<MapSlotIndex> candidateSlots;  // for events that leave the place to the game
        GameEventCode removed;
        std::optional<GameEventCode> ended;  // none: it leaves the map at its end, entered or not
        bool isSetUpOnArrival = false;       // also when it is over
    };
    // What the manager has added to the tables for an event.
    struct Placed {
        Shared<TierEvent> tierEvent;
        std::vector<Shared<RaceEventReward>> rewards;  // by race; one that can't be built is none
        Shared<RaceEventEntryCriteria> preEntryCriteria;
    };

    explicit IRaceEventManager(Rules rules) : m_rules(std::move(rules)) {}

    void Subscribe() override;
    // The codes of the kind's two lists, and where the poll's response has them.
    template <class Event, class PlayerData>
    void Follow(const EventCode& events, const EventCode& playerData,
                List<Shared<Event>> SyncEventsResponse::*polledEvents,
                List<Shared<PlayerData>> SyncEventsResponse::*polledPlayerData) {
        FollowPoll([=, this](const Shared<SyncEventsResponse>& response) {
            ReplacePlayerData(AsBase<EventPlayerDataBase>(*response.*polledPlayerData));
            ReplaceEvents(AsBase<EventBase>(*response.*polledEvents));
        });
        SubscribeTo(events, [=, this](const Value& payload) {
            const List<Shared<Event>> list = payload.If<List<Shared<Event>>>().value_or(nullptr);
            if (!list.Exists()) return LogWrongList(events, Event::StaticType());
            ReplaceEvents(AsBase<EventBase>(list));
        });
        SubscribeTo(playerData, [=, this](const Value& payload) {
            const List<Shared<PlayerData>> list = payload.If<List<Shared<PlayerData>>>().value_or(nullptr);
            if (!list.Exists()) return LogWrongList(playerData, PlayerData::StaticType());
            ReplacePlayerData(AsBase<EventPlayerDataBase>(list));
        });
    }

    // ---- what each kind adds
    virtual Shared<LiveEventRace> NextRace(const EventBase& event) const = 0;
    virtual std::vector<Shared<RaceEventReward>> CreateRewards(const EventBase& event) const = 0;
    virtual Shared<RaceEventData> CreateRaceEventData(const EventBase& event, const Placed& placed) = 0;
    // Whether it is listed as active. Open: it runs and is unlocked.
    virtual bool IsActive(const EventBase& event, bool isOpen, bool includeCompletedEvents) const = 0;
    virtual bool HasPlayerFinished(const EventBase&) const { return false; }  // and so needs no races
    // What the backend tells of an event only once goes on to each newer copy of it.
    virtual void CarryOver(const EventBase& /*older*/, EventBase& /*newer*/) const {}
    virtual void OnForgotten(const Guid& /*eventId*/) {}

    // ---- newer records, from a response; missing ones change nothing
    void Receive(const Shared<EventBase>& event);
    void Receive(const Shared<EventPlayerDataBase>& playerData);
    void RemovePlayerData(const Guid& eventId);
    void TakeDown(const EventBase& event);
    // Takes it down, and routes its removed event after what else there is to announce.
    void Forget(const Shared<EventBase>& event, const std::function<void()>& announce = nullptr);

    // ---- help for building races
    static Shared<RaceEventData> RaceFrom(const LiveEventRace& race);
    void AddEntryCriteria(RaceEventData& race, const Shared<LiveEventEntryCriteria>& criteria) const;
    const Placed* FindPlaced(const Shared<EventBase>& event) const;

    // ---- requests. An answer to an older one is still taken, but nobody waits for it any more.
    template <class Q, class T>
    PendingRequest<T> Ask(const Endpoint<Q, T>& endpoint, const std::type_identity_t<Q>& request,
                          bool isQuiet = false) {
        const PendingRequest<T> pending = Request(endpoint, request, isQuiet);
        m_request = pending;
        return pending;
    }
    static void TakeRace(const Guid& raceToken, const Shared<Fuel>& fuel);  // for the pending race
    // For quiet requests, whose failure nobody else shows.
    static void ShowFailure(const char* path, const RequestFailure& failure);

    const Rules m_rules;
    bool m_canUpdateEvents = false;
    RequestHandle m_request;  // the last one

private:
    template <class Base, class T>
    static std::vector<Shared<Base>> AsBase(const List<Shared<T>>& list) {
        std::vector<Shared<Base>> items(list.begin(), list.end());
        std::erase(items, nullptr);
        return items;
    }
    void FollowPoll(std::function<void(const Shared<SyncEventsResponse>&)> receive);
    void LogWrongPayload(const std::string& handler, const std::string& expected) const;
    void LogWrongList(const EventCode& code, const Type& type) const;

    void ReplaceEvents(const Events& events);
    void ReplacePlayerData(std::vector<Shared<EventPlayerDataBase>> playerData);
    void UpdateEvent(const Shared<EventBase>& event);
    void TakeDownEverything();
    bool HasAvailableSlot(const EventBase& event) const;
    void SetUp(const EventBase& event);
    Placed* Place(const EventBase& event);
    static void RemoveContents(Placed& placed);

    Events m_events;
    std::vector<Shared<EventPlayerDataBase>> m_playerData;
    std::map<Guid, Placed> m_placed;                       // by event
    std::map<Guid, Shared<TierEvent>> m_formerTierEvents;  // while the backend's list replaces the older one
    std::unordered_set<Guid> m_announcedAsEnded;
    double m_lastEventsUpdateTime = 0;
    double m_daily_event_info_preview_duration_days = 3.5, m_daily_event_info_finished_duration_days = 1;
};

}  // namespace torvex::game
