#include "backend/entries.h"

#include "backend/rules/live_events.h"

namespace torvex::backend {

using namespace game;

namespace {

struct EventTextRow {
    REGISTERED_VALUE(EventTextRow)
    std::string en, de;
};
DESCRIBE_VALUE(EventTextRow) { MEMBER_KEYS(en, de); }

// The tables name the events in English.
template <class Event>
void Translate(Call& call, const List<Shared<Event>>& events) {
    if (call.player.data->language != "DE") return;
    const std::vector<EventTextRow>& texts = call.GetTables().Rows<EventTextRow>("LiveEventTexts");
    for (const Shared<Event>& event : events)
        for (std::optional<std::string>* text : {&event->name, &event->description}) {
            const auto row = std::ranges::find(texts, text->value_or(""), &EventTextRow::en);
            if (row != texts.end()) *text = row->de;
        }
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
    Translate(call, events);
    return events;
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
    return WithEntered<MilestoneEventPlayerData, MilestoneEvent>(
        call, [&](DateTime time) { return RunningMilestones(call.GetTables(), time); });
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
    response.smashEvents = SmashEventsOf(call);
    response.smashPlayerData = EntriesIn<SmashEventPlayerData>(call, response.smashEvents);
    response.clubSeasonRewards = List<Shared<ClubSeasonReward>>::New();
    response.eventLinkedOfferHistory = List<Shared<EventLinkedOfferHistory>>::New();
}

}  // namespace torvex::backend
