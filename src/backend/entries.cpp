#include "backend/entries.h"

#include "backend/rules/live_events.h"

namespace torvex::backend {
namespace {

using namespace game;

template <class Event, class Entry>
List<Shared<Event>> Entered(const List<Shared<Event>>& running, const List<Shared<Entry>>& entries) {
    const auto entered = List<Shared<Event>>::New();
    for (const Shared<Event>& event : running)
        for (const Shared<Entry>& entry : entries)
            if (entry->eventId == event->id) entered.Add(event);
    return entered;
}

}  // namespace

List<Shared<LadderEvent>> LaddersOf(Call& call) {
    return RunningLadders(call.GetTables(), call.Now(), [&](const Guid& event) {
        const auto entry = call.Item<LadderEventPlayerData>(event);
        return entry ? entry->rung : 0;
    });
}

// Ladders are offered to everybody. There are no ghosts to offer yet, so their events reach only those who are in them.
void AddEvents(Call& call, SyncResponse& response) {
    const Tables& tables = call.GetTables();
    response.ladderPlayerData = call.Items<LadderEventPlayerData>();
    response.ladderEvents = LaddersOf(call);
    response.pvgConfig = PvGConfigOf(tables);
    response.pvgPlayerData = call.Items<PvGEventPlayerData>();
    response.pvgEvents = Entered(RunningPvGEvents(tables, call.Now()), response.pvgPlayerData);
    response.milestonePlayerData = call.Items<MilestoneEventPlayerData>();
    response.milestoneEvents = Entered(RunningMilestones(tables, call.Now()), response.milestonePlayerData);
    response.smashEvents = List<Shared<SmashEvent>>::New();
    response.smashPlayerData = List<Shared<SmashEventPlayerData>>::New();
}

}  // namespace torvex::backend
