/*
 * Puts together the live events that a player meets, with his entries in them. Each kind of event
 * passes through WithEntered, which takes what runs now from the tables, drops what the player has
 * settled and adds what he entered and hasn't settled yet. EntriesIn then keeps the entries that
 * match one of those events. AddEvents fills the answer in a fixed order: former ids are renamed
 * first, events come before their entries, and coming events join a list only once its entries are
 * picked.
 */
#include "backend/entries.h"

#include "backend/ghost_standings.h"
#include "backend/ghosts.h"
#include "backend/live_races.h"
#include "backend/player_club.h"
#include "backend/rules/live_events.h"
#include "backend/rules/offers.h"
#include "backend/translation.h"
#include "core/time_text.h"
#include "game/data/races/race_turns.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {

using namespace game;

namespace {

void Complete(Call& call, EventBase& event) {
    Translate(call, "LiveEventTexts", event.name);
    Translate(call, "LiveEventTexts", event.description);
    using enum OfferPlacementType;
    event.preEntryOfferId = OfferOfEvent(call.GetTables(), event.eventType, PreEventEntry, call.Now());
    event.postEntryOfferId = OfferOfEvent(call.GetTables(), event.eventType, EventUpsell, call.Now());
}

template <class Event>
using EventsAt = std::function<List<Shared<Event>>(DateTime, Runs)>;

// That of an entry which doesn't run any more, or whose hours have changed. One that is in no table now is as it was
// when the player entered it.
template <class Event>
Shared<Event> EventOfEntry(Call& call, const EventPlayerDataBase& entry, const EventsAt<Event>& eventsAt) {
    // The tables come before the stored copy, which may be out of date. An entry made on Monday at
    // 10:00 is looked for at that time, then on Tuesday at 10:00, and the first event with its id
    // is taken.
    for (const DateTime time : {entry.entryDateTime, entry.entryDateTime + SingleDay})
        for (const Shared<Event>& event : eventsAt(time, Runs::Latest))
            if (event->id == entry.eventId) return event;
    return call.Item<Event>(entry.eventId);
}

template <class Entry, class Event>
List<Shared<Event>> WithEntered(Call& call, const EventsAt<Event>& eventsAt) {
    const List<Shared<Event>> events = eventsAt(call.Now(), Runs::Now);
    for (const Shared<Entry>& entry : call.Items<Entry>()) {
        const auto isItsEvent = [&](const Shared<Event>& event) { return event->id == entry->eventId; };
        // Has to come before the check for a match below, which would leave a settled event in the
        // list while it still runs.
        if (entry->eventVersion == kSettled) {
            std::erase_if(events.All(), isItsEvent);
            continue;
        }
        if (std::ranges::any_of(events, isItsEvent)) continue;
        // One that is still to come was entered while the clock was ahead.
        const Shared<Event> event = EventOfEntry<Event>(call, *entry, eventsAt);
        // The end date isn't looked at: an event that is over stays in the list until its entry is
        // settled.
        if (event && event->startDate <= call.Now()) events.Add(event);
    }
    for (const Shared<Event>& event : events) Complete(call, *event);
    return events;
}

// The daily popup tells of what comes in the tiers that are open to the player.
template <class Event>
void AddComing(Call& call, List<Shared<Event>>& events,
               const std::function<List<Shared<Event>>(DateTime, Runs)>& runningAt) {
    // Three and a half days, or 84 hours. The ticks are multiplied before they are divided, as 7 /
    // 2 alone would give 3.
    constexpr Duration kPreview(SingleDay.Ticks() * 7 / 2);
    Runs runs = Runs::Now;
    // The tiers are read once, when the closure is made, and not again for each event.
    runs.isOpen = [tiers = call.Items<UserTier>()](CarClass carClass, int32_t tier) {
        return std::ranges::any_of(
            tiers, [&](const auto& open) { return open->carClass == carClass && open->tierIndex == tier; });
    };
    for (const Shared<Event>& event : ComingEvents(call.Now(), kPreview, runs, runningAt)) {
        Complete(call, *event);
        events.Add(event);
    }
}

// Without those whose event is in no table any more.
template <class Entry, class Event>
List<Shared<Entry>> EntriesIn(Call& call, const List<Shared<Event>>& events) {
    const List<Shared<Entry>> entries = call.Items<Entry>();
    std::erase_if(entries.All(), [&](const Shared<Entry>& entry) {
        return std::ranges::none_of(events, [&](const auto& event) { return event->id == entry->eventId; });
    });
    return entries;
}

// Others may have raced the player's ghost, and another of his devices may be in a race.
void BringUpToDate(Call& call, const PvGEvent& event, PvGEventPlayerData& entry) {
    entry.eventTrophies = GhostEntryOf(call, event.id)->eventTrophies;
    entry.position = PositionIn(LeaderboardOf(call, event, entry.bucketId), call.player.id);
    entry.prizesReady = call.Now() > event.endDate;
    const auto race = TryFindRaceOfKind(call, RaceKind::PvG);
    const std::string device = race ? Read(*race)->device : "";
    // This can clear the flag but never set it. With a race open on one device, another one gets
    // false. Without an open race the device is empty, and the stored flag holds until the prizes
    // are ready.
    entry.challengeInProgress &= !entry.prizesReady && (device.empty() || device == call.token->deviceId);
}

}  // namespace

List<Shared<LadderEvent>> LaddersOf(Call& call) {
    const auto rungsDone = [&](const Guid& event) {
        const auto entry = call.Item<LadderEventPlayerData>(event);
        return entry ? entry->rung : 0;
    };
    return WithEntered<LadderEventPlayerData, LadderEvent>(call, [&](DateTime time, Runs runs) {
        return RunningLadders(call.GetTables(), time, rungsDone, runs);
    });
}

List<Shared<PvGEvent>> GhostEventsOf(Call& call) {
    return WithEntered<PvGEventPlayerData, PvGEvent>(
        call, [&](DateTime time, Runs runs) { return RunningPvGEvents(call.GetTables(), time, runs); });
}

List<Shared<MilestoneEvent>> MilestonesOf(Call& call) {
    const auto events = WithEntered<MilestoneEventPlayerData, MilestoneEvent>(
        call, [&](DateTime time, Runs runs) { return RunningMilestones(call.GetTables(), time, runs); });
    for (const Shared<MilestoneEvent>& event : events)
        for (const Shared<MilestoneStage>& stage : event->stages)
            for (const Shared<MilestoneLevel>& level : stage->levels) {
                AddClubBeside(call, *level->opponentGhost);
                if (call.GetTables().Drives().Find(level->opponentGhost->ghostId))
                    level->opponentGhost->ghostURL = GhostUrl(call, level->opponentGhost->ghostId);
            }
    return events;
}

// An event goes on for who has bought a run that still waits: in the event hub, as the map's place is the next one's.
List<Shared<SmashEvent>> SmashEventsOf(Call& call) {
    const auto events = WithEntered<SmashEventPlayerData, SmashEvent>(
        call, [&](DateTime time, Runs runs) { return RunningSmashEvents(call.GetTables(), time, runs); });
    for (const Shared<SmashEvent>& event : events) {
        const auto entry = call.Now() > event->endDate ? call.Item<SmashEventPlayerData>(event->id) : nullptr;
        if (!entry || !entry->hasPaidRun) continue;
        // Counted from now, so each request moves the end on while the paid run waits: an event
        // that ended on Monday and is asked for on Thursday ends on Friday.
        event->endDate = call.Now() + SingleDay;
        event->slotIndex = MapSlotIndex::Hub;
    }
    return events;
}

namespace {

// The ids also stand inside JSON, so they are replaced as text in the player's items and races. OR
// IGNORE skips a row whose new key is taken already, instead of failing. The entrant rows change
// for all players at once, as moving them one by one would split an event's players between two
// ids.
void Rename(Call& call, const Guid& event, const Guid& to) {
    call.store.Do(
        "UPDATE OR IGNORE item SET id = replace(id, ?1, ?2), data = replace(data, ?1, ?2) WHERE player = ?3 "
        "AND instr(data, ?1) > 0",
        event, to, call.player.id);
    call.store.Do("UPDATE race SET data = replace(data, ?1, ?2) WHERE player = ?3", event, to,
                  call.player.id);
    call.store.Do("UPDATE OR IGNORE entrant SET event = ?2 WHERE event = ?1", event, to);  // everybody's
}

// Events had other ids once. The entries of that time have no event stored with them.
void TakeOverFormerEntries(Call& call) {
    // Collected first and renamed afterwards, since Rename changes the very table that the query
    // walks through.
    std::vector<Shared<EventPlayerDataBase>> entries;
    call.store.Each(
        "SELECT data FROM item AS entry WHERE player = ? AND kind IN ('entry', 'ghost entry', 'milestone "
        "entry', 'smash entry') AND NOT EXISTS (SELECT 1 FROM item WHERE player = entry.player AND kind = "
        "'event' AND id = entry.id)",
        [&](const Row& row) {  // AddEvents reads them all once more, and tells which one can't be read
            if (const auto entry = TryParseJson<EventPlayerDataBase>(row.Text(0))) entries.push_back(entry);
        },
        call.player.id);
    const DateTime lastWeek = call.Now() - Duration(7 * SingleDay.Ticks());
    for (const Shared<EventPlayerDataBase>& entry : entries) {
        // Settled entries older than seven days keep their former ids. An unsettled one is looked
        // up however old it is, as its prizes may still wait.
        if (entry->eventVersion == kSettled && entry->entryDateTime < lastWeek) continue;
        const Guid present = PresentIdOf(call.GetTables(), entry->eventId, entry->entryDateTime);
        if (present.IsValid() && present != entry->eventId) Rename(call, entry->eventId, present);
    }
}

}  // namespace

void AddEvents(Call& call, SyncEventsResponse& response) {
    // Comes first, since the lists below match entries to events by id.
    TakeOverFormerEntries(call);
    response.ladderEvents = LaddersOf(call);
    response.ladderPlayerData = EntriesIn<LadderEventPlayerData>(call, response.ladderEvents);
    response.pvgEvents = GhostEventsOf(call);
    response.pvgPlayerData = EntriesIn<PvGEventPlayerData>(call, response.pvgEvents);
    for (const Shared<PvGEventPlayerData>& entry : response.pvgPlayerData)
        for (const Shared<PvGEvent>& event : response.pvgEvents)
            if (event->id == entry->eventId) BringUpToDate(call, *event, *entry);
    response.milestoneEvents = MilestonesOf(call);
    response.milestonePlayerData = EntriesIn<MilestoneEventPlayerData>(call, response.milestoneEvents);
    const Tables& tables = call.GetTables();
    // The entries were picked before this, so one that was made while the clock was ahead isn't
    // sent along with an event that is still to come. For a coming ladder the rung is 0, whatever
    // is stored.
    AddComing<LadderEvent>(call, response.ladderEvents, [&](DateTime time, Runs runs) {
        return RunningLadders(
            tables, time, [](const Guid&) { return 0; }, runs);
    });
    AddComing<PvGEvent>(call, response.pvgEvents,
                        [&](DateTime time, Runs runs) { return RunningPvGEvents(tables, time, runs); });
    AddComing<MilestoneEvent>(call, response.milestoneEvents, [&](DateTime time, Runs runs) {
        return RunningMilestones(tables, time, runs);
    });
    // Nobody is reminded of events that he can't enter yet.
    const auto tier = call.Item<UserTier>(TierId(CarClass::Road, 1));
    const auto remindAfter = [&](int32_t bosses, const auto& events) {
        for (const auto& event : events) event->scheduleNotifications = tier && tier->bossRacesWon >= bosses;
    };
    remindAfter(kPvETierDBossWinsUnlockCount, response.ladderEvents);
    remindAfter(kPvGTierDBossWinsUnlockCount, response.pvgEvents);
    remindAfter(kMilestoneTierDBossWinsUnlockCount, response.milestoneEvents);
    response.smashEvents = SmashEventsOf(call);
    response.smashPlayerData = EntriesIn<SmashEventPlayerData>(call, response.smashEvents);
    AddClubSeason(call, response);
    response.eventLinkedOfferHistory = call.Items<EventLinkedOfferHistory>();
}

}  // namespace torvex::backend
