// What the races of all kinds of live events do alike: enter the event, pay for a race, open it, and judge its result.
#pragma once

#include "backend/entries.h"
#include "backend/open_races.h"
#include "backend/race_pay.h"
#include "backend/rules/races.h"
#include "game/data/events/live_event_util.h"

namespace torvex::backend {

// What the server remembers of a race under way.
struct OpenEventRace : Record {
    REGISTERED(OpenEventRace)
public:
    Guid eventId, userCarId;
    List<Shared<game::PvGMatchmakeOpponent>> opponents;  // of a ghost race: those that were offered
    Guid ghostId;                                        // the one that was raced, once that is known
    int32_t stage = 0, level = 0;                        // of a milestone
    std::string device;                                  // that drives; a player may have several
};

StoredRace FindOpen(Call& call, RaceKind kind, const Guid& eventId, const Guid& token);
Shared<OpenEventRace> Read(const StoredRace& race);

template <class Event>
Shared<Event> WithId(const List<Shared<Event>>& events, const Guid& id) {
    for (const Shared<Event>& event : events)
        if (event->id == id) return event;
    return nullptr;
}

// Refused when it doesn't run now.
template <class Event>
Shared<Event> Running(Call& call, const List<Shared<Event>>& events, const Guid& id) {
    const Shared<Event> event = WithId(events, id);
    call.Require(event && event->startDate <= call.Now() && call.Now() <= event->endDate,
                 "This event is over");
    return event;
}

// The event of a race that ends now. What began in time counts, even when the event is over meanwhile.
template <class Event>
Shared<Event> EventOf(Call& call, const List<Shared<Event>>& events, const StoredRace& race) {
    const Shared<Event> event = WithId(events, Read(race)->eventId);
    call.Require(event && race.started <= event->endDate, "This event is over");
    return event;
}

template <class Entry>
Shared<Entry> EntryIn(Call& call, const Guid& eventId) {
    const auto entry = call.Item<Entry>(eventId);
    call.Require(entry && entry->eventVersion != kSettled, "You aren't in this event");
    return entry;
}

// Whether the event admits the player now, with any car of his. It doesn't ask for the price, nor whether he is in it.
bool CanEnter(Call& call, const game::EventBase& event);
bool HasCarFor(Call& call, const Shared<game::LiveEventEntryCriteria>& criteria);
// Checks date, level and car, and takes the price.
void PayEntry(Call& call, const game::EventBase& event, const Guid& userCarId);

// The player's state in an event that he enters now, with all its tickets.
template <class Entry>
Shared<Entry> Enter(Call& call, const game::EventBase& event, const Guid& userCarId) {
    call.Require(!call.Item<Entry>(event.id), "You are in this event already");
    PayEntry(call, event, userCarId);
    return NewEntry<Entry>(call, event);
}
template <class Entry>
Shared<Entry> NewEntry(Call& call, const game::EventBase& event) {
    const auto entry = Make<Entry>();
    entry->vantorId = call.player.id;
    entry->eventId = event.id;
    entry->entryDateTime = entry->lastTicketRefresh = call.Now();
    entry->numTickets = event.maxTickets;
    entry->region = call.player.data->region;
    call.SaveItem<game::EventBase>(event.id, event);  // the tables may lose it
    return entry;
}

// Refused without a race, or with a car that it doesn't admit.
void CheckCar(Call& call, const Shared<game::LiveEventRace>& race, const Guid& userCarId);
void PayForRace(Call& call, const game::LiveEventRace& race, const game::EventBase& event,
                game::EventPlayerDataBase& entry);
void RefillTickets(Call& call, const game::EventBase& event, game::EventPlayerDataBase& entry);  // for gold

// Closes the race when the result is possible.
void FinishEventRace(Call& call, RaceKind kind, const game::LiveEventRace& race, const Guid& userCarId,
                     int32_t opponents, const game::RaceResult& result);
RacePay PayRace(Call& call, const Shared<game::LiveEventRaceReward>& reward, const game::RaceResult& result,
                const FinishedRace& race);

}  // namespace torvex::backend
