#include "backend/entries.h"

#include "backend/ghosts.h"
#include "backend/player_club.h"
#include "backend/rules/live_events.h"
#include "backend/rules/offers.h"
#include "backend/translation.h"
#include "core/time_text.h"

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

// An event that has ended is worked out again for the moment of the entry.
template <class Entry, class Event>
List<Shared<Event>> WithEntered(Call& call, const std::function<List<Shared<Event>>(DateTime)>& runningAt) {
    const List<Shared<Event>> events = runningAt(call.Now());
    for (const Shared<Entry>& entry : call.Items<Entry>()) {
        const auto isItsEvent = [&](const Shared<Event>& event) { return event->id == entry->eventId; };
        if (entry->eventVersion == kSettled) {
            std::erase_if(events.All(), isItsEvent);
            continue;
        }
        if (std::ranges::any_of(events, isItsEvent)) continue;
        const List<Shared<Event>> before = runningAt(entry->entryDateTime);
        const auto found = std::ranges::find_if(before, isItsEvent);
        if (found != before.end()) events.Add(*found);
    }
    for (const Shared<Event>& event : events) Complete(call, *event);
    return events;
}

// The daily popup tells of what comes.
template <class Event>
void AddComing(Call& call, List<Shared<Event>>& events,
               const std::function<List<Shared<Event>>(DateTime)>& runningAt) {
    constexpr Duration kPreview(SingleDay.Ticks() * 7 / 2);
    for (const Shared<Event>& event : ComingEvents(call.Now(), kPreview, runningAt)) {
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

}  // namespace

List<Shared<LadderEvent>> LaddersOf(Call& call) {
    return WithEntered<LadderEventPlayerData, LadderEvent>(call, [&](DateTime time) {
        return RunningLadders(call.GetTables(), time, [&](const Guid& event) {
            const auto entry = call.Item<LadderEventPlayerData>(event);
            return entry ? entry->rung : 0;
        });
    });
}

List<Shared<PvGEvent>> GhostEventsOf(Call& call) {
    return WithEntered<PvGEventPlayerData, PvGEvent>(
        call, [&](DateTime time) { return RunningPvGEvents(call.GetTables(), time); });
}

List<Shared<MilestoneEvent>> MilestonesOf(Call& call) {
    const auto events = WithEntered<MilestoneEventPlayerData, MilestoneEvent>(
        call, [&](DateTime time) { return RunningMilestones(call.GetTables(), time); });
    for (const Shared<MilestoneEvent>& event : events)
        for (const Shared<MilestoneStage>& stage : event->stages)
            for (const Shared<MilestoneLevel>& level : stage->levels) {
                AddClubBeside(call, *level->opponentGhost);
                if (call.GetTables().Drives().Find(level->opponentGhost->ghostId))
                    level->opponentGhost->ghostURL = GhostUrl(call, level->opponentGhost->ghostId);
            }
    return events;
}

List<Shared<SmashEvent>> SmashEventsOf(Call& call) {
    return WithEntered<SmashEventPlayerData, SmashEvent>(
        call, [&](DateTime time) { return RunningSmashEvents(call.GetTables(), time); });
}

void AddEvents(Call& call, SyncEventsResponse& response) {
    response.ladderEvents = LaddersOf(call);
    response.ladderPlayerData = EntriesIn<LadderEventPlayerData>(call, response.ladderEvents);
    response.pvgEvents = GhostEventsOf(call);
    response.pvgPlayerData = EntriesIn<PvGEventPlayerData>(call, response.pvgEvents);
    for (const Shared<PvGEventPlayerData>& entry : response.pvgPlayerData)
        for (const Shared<PvGEvent>& event : response.pvgEvents)
            if (event->id == entry->eventId && call.Now() > event->endDate) {
                entry->prizesReady = true;
                entry->challengeInProgress = false;
            }
    response.milestoneEvents = MilestonesOf(call);
    response.milestonePlayerData = EntriesIn<MilestoneEventPlayerData>(call, response.milestoneEvents);
    const Tables& tables = call.GetTables();
    AddComing<LadderEvent>(call, response.ladderEvents, [&](DateTime time) {
        return RunningLadders(tables, time, [](const Guid&) { return 0; });
    });
    AddComing<PvGEvent>(call, response.pvgEvents,
                        [&](DateTime time) { return RunningPvGEvents(tables, time); });
    AddComing<MilestoneEvent>(call, response.milestoneEvents,
                              [&](DateTime time) { return RunningMilestones(tables, time); });
    response.smashEvents = SmashEventsOf(call);
    response.smashPlayerData = EntriesIn<SmashEventPlayerData>(call, response.smashEvents);
    AddClubSeason(call, response);
    response.eventLinkedOfferHistory = call.Items<EventLinkedOfferHistory>();
}

}  // namespace torvex::backend
