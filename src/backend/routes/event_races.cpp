// Opens races of live events for developers and tests, whatever the player has done before.
#include "backend/live_races.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "game/data/api/live_events.h"

namespace torvex::backend {
namespace {

using namespace game;

template <class Entry, class Event>
Guid EnterFirst(Call& call, const List<Shared<Event>>& running,
                const std::function<void(Entry&)>& fill = nullptr) {
    // An empty list is refused here, before First is called on it.
    call.Require(!running.IsEmpty(), "No such event runs");
    const Event& event = *running.First();
    // Always a new entry: nothing looks for an earlier one, so old progress in the event doesn't
    // matter.
    const Shared<Entry> entry = NewEntry<Entry>(call, event);
    // Decided while compiling, so the other kinds of entry need no endDateTime.
    if constexpr (std::is_same_v<Event, LadderEvent>) entry->endDateTime = event.endDate;
    if (fill) fill(*entry);
    // Saved under the event's id, after fill has made its changes.
    call.SaveItem(event.id, *entry);
    return event.id;
}

// Enters the player in the first event of a kind, with all its tickets, and opens a race of it for nothing.
Shared<DebugEventRaceResponse> OpenForDeveloper(Call& call, const DebugEventRaceRequest& request) {
    const Tables& tables = call.GetTables();
    const auto race = Make<OpenEventRace>();
    race->userCarId = request.userCarId;
    RaceKind kind = RaceKind::Ladder;
    if (request.eventType == LiveEventType::Ladder) {
        race->eventId = EnterFirst<LadderEventPlayerData>(call, LaddersOf(call));
    } else if (request.eventType == LiveEventType::Milestone) {
        kind = RaceKind::Milestone;
        race->eventId = EnterFirst<MilestoneEventPlayerData>(call, RunningMilestones(tables, call.Now()));
    } else if (request.eventType == LiveEventType::PvG) {
        kind = RaceKind::PvG;
        const auto rival = Make<PvGMatchmakeOpponent>();
        // The rival and the race must share one ghost id, as it ties the opponent to the race.
        rival->ghostId = race->ghostId = Guid::Random();
        // The setting is turned round: 20 in the config becomes -20 trophies.
        rival->playerTrophiesForLose = -PvGConfigOf(tables)->mediumOpponentLoseTrophies;
        race->opponents = {rival};
        // Each entry made here gets a fresh random bucket.
        race->eventId = EnterFirst<PvGEventPlayerData>(
            call, RunningPvGEvents(tables, call.Now()),
            [](PvGEventPlayerData& entry) { entry.bucketId = Guid::Random(); });
    } else {
        Refuse(400, "There is no such kind of event");
    }
    const auto response = Make<DebugEventRaceResponse>();
    response->eventId = race->eventId;
    response->ghostId = race->ghostId;
    // Comes last, since the race needs its event, and for PvG its rival, before it is opened.
    response->raceToken = OpenRaceOfKind(call, kind, *race);
    return response;
}

}  // namespace

// The three kinds share this one route; eventType in the request picks between them.
void AddEventRaceRoutes(Routes& routes) { routes.Add(Api::DebugOpenEventRace, &OpenForDeveloper); }

}  // namespace torvex::backend
