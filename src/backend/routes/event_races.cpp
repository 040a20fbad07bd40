// Another try in a race of a live event, and giving it up.
#include "backend/adverts.h"
#include "backend/entries.h"
#include "backend/open_races.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "game/data/api/ladders.h"
#include "game/data/api/milestones.h"
#include "game/data/api/pvg.h"
#include "game/data/events/live_event_util.h"

namespace torvex::backend {
namespace {

using namespace game;

// What the server remembers of a race under way.
struct OpenEventRace : Record {
    REGISTERED(OpenEventRace)
public:
    Guid eventId, userCarId, ghostId;
    int32_t trophiesForLoss = 0;
};
DESCRIBE(OpenEventRace, Record) {
    KEYS("eventId", eventId, "userCarId", userCarId, "ghostId", ghostId, "trophiesForLoss", trophiesForLoss);
}

Shared<OpenEventRace> FindOpen(Call& call, RaceKind kind, const Guid& eventId, const Guid& token) {
    const StoredRace stored = FindRaceOfKind(call, kind);
    const auto race = ParseJson<OpenEventRace>(stored.data);
    if (stored.token != token || race->eventId != eventId) RefuseRaceThatIsOver();
    return race;
}

template <class Event>
Shared<Event> WithId(const List<Shared<Event>>& events, const Guid& id) {
    for (const Shared<Event>& event : events)
        if (event->id == id) return event;
    return nullptr;
}

template <class Event>
Shared<Event> Running(const List<Shared<Event>>& running, const Guid& id) {
    const Shared<Event> event = WithId(running, id);
    if (!event) Refuse(409, "This event is over");
    return event;
}

template <class Entry>
Shared<Entry> EntryIn(Call& call, const Guid& eventId) {
    const auto entry = call.Item<Entry>(eventId);
    call.Require(entry != nullptr, "You aren't in this event");
    return entry;
}

template <class Entry>
void PayFor(Call& call, const Shared<LiveEventRace>& race, const EventBase& event, Entry& entry) {
    call.Require(race != nullptr, "This event has no more races");
    call.Require(LiveEventUtil::SpendTickets(event, entry, race->ticketCost, call.Now()),
                 "Not enough tickets");
    call.SpendFuel(race->fuelCost);
    call.SaveItem(event.id, entry);
}

// ---------------------------------------------------------------- for tickets

Shared<LadderStartRaceResponse> RetryLadder(Call& call, const LadderRetryRequest& request) {
    const auto race = FindOpen(call, RaceKind::Ladder, request.eventId, request.raceToken);
    const auto ladder = Running(LaddersOf(call), request.eventId);
    const auto response = Make<LadderStartRaceResponse>();
    response->ladderPlayerData = EntryIn<LadderEventPlayerData>(call, ladder->id);
    PayFor(call, ladder->currentRung, *ladder, *response->ladderPlayerData);
    response->raceToken = OpenRaceOfKind(call, RaceKind::Ladder, *race);
    response->fuel = call.FuelRecord();
    return response;
}

Shared<MilestoneEventRetryRaceResponse> RetryMilestone(Call& call, const MilestoneRetryRequest& request) {
    const auto race = FindOpen(call, RaceKind::Milestone, request.eventId, request.raceToken);
    const auto event = Running(RunningMilestones(call.GetTables(), call.Now()), request.eventId);
    const auto entry = EntryIn<MilestoneEventPlayerData>(call, event->id);
    PayFor(call, LiveEventUtil::CurrentLevel(*event, *entry), *event, *entry);
    const auto response = Make<MilestoneEventRetryRaceResponse>();
    response->milestoneEventPlayerData = entry;
    response->raceToken = OpenRaceOfKind(call, RaceKind::Milestone, *race);
    response->fuel = call.FuelRecord();
    return response;
}

// ---------------------------------------------------------------- against a ghost

// The try that is broken off isn't a loss. Nothing of it is kept when the payment is then refused.
template <class Answer>
Shared<Answer> OpenAgainstSameGhost(Call& call, const PvGRetryRequest& request) {
    const auto race = FindOpen(call, RaceKind::PvG, request.eventId, request.raceToken);
    call.Require(request.userCarId == race->userCarId, "Another try takes the same car");
    const auto response = Make<Answer>();
    response->pvgEvent = Running(RunningPvGEvents(call.GetTables(), call.Now()), request.eventId);
    response->pvgEventPlayerData = EntryIn<PvGEventPlayerData>(call, request.eventId);
    response->raceToken = OpenRaceOfKind(call, RaceKind::PvG, *race);
    return response;
}

Shared<PvGRetryResponse> RetryForGold(Call& call, const PvGRetryRequest& request) {
    const auto response = OpenAgainstSameGhost<PvGRetryResponse>(call, request);
    call.Pay(Currency::Gold, response->pvgEvent->goldRetry, "ghost retry");
    return response;
}

Shared<PvGRewardedAdRetryResponse> RetryForAd(Call& call, const PvGRetryRequest& request) {
    const auto response = OpenAgainstSameGhost<PvGRewardedAdRetryResponse>(call, request);
    response->rewardedAd = WatchAd(call, "PVGRematch");
    return response;
}

// A loss, but for an event that has ended meanwhile: its standings are fixed.
Shared<PvGQuitRaceResponse> QuitPvG(Call& call, const PvGQuitRaceRequest& request) {
    const auto race = ParseJson<OpenEventRace>(FindRaceOfKind(call, RaceKind::PvG).data);
    const auto entry = EntryIn<PvGEventPlayerData>(call, request.eventId);
    if (race->eventId != request.eventId || race->ghostId != request.opponentGhostId ||
        entry->bucketId != request.bucketId)
        RefuseRaceThatIsOver();
    CloseRaceOfKind(call, RaceKind::PvG);

    const auto response = Make<PvGQuitRaceResponse>();
    response->pvgEventPlayerData = entry;
    response->pvgEvent = WithId(RunningPvGEvents(call.GetTables(), call.Now()), request.eventId);
    const int64_t least = -PvGConfigOf(call.GetTables())->maxLoseTrophiesPerEvent;
    if (response->pvgEvent)
        entry->eventTrophies = std::max(entry->eventTrophies - race->trophiesForLoss, least);
    entry->challengeInProgress = false;
    call.SaveItem(request.eventId, *entry);
    return response;
}

// ---------------------------------------------------------------- for developers

template <class Event, class Entry>
Guid EnterFirst(Call& call, const List<Shared<Event>>& running, Entry& entry) {
    call.Require(!running.IsEmpty(), "No such event runs");
    const Event& event = *running.First();
    entry.vantorId = call.player.id;
    entry.eventId = event.id;
    entry.entryDateTime = entry.lastTicketRefresh = call.Now();
    entry.numTickets = event.maxTickets;
    if constexpr (std::is_same_v<Event, LadderEvent>) entry.endDateTime = event.endDate;
    call.SaveItem(event.id, entry);
    return event.id;
}

// Enters the player in the first event of a kind, with all its tickets, and opens a race of it for nothing.
Shared<DebugEventRaceResponse> OpenForDeveloper(Call& call, const DebugEventRaceRequest& request) {
    const Tables& tables = call.GetTables();
    const auto race = Make<OpenEventRace>();
    race->userCarId = request.userCarId;
    RaceKind kind = RaceKind::Ladder;
    if (request.eventType == LiveEventType::Ladder) {
        race->eventId = EnterFirst(call, LaddersOf(call), *Make<LadderEventPlayerData>());
    } else if (request.eventType == LiveEventType::Milestone) {
        kind = RaceKind::Milestone;
        race->eventId =
            EnterFirst(call, RunningMilestones(tables, call.Now()), *Make<MilestoneEventPlayerData>());
    } else if (request.eventType == LiveEventType::PvG) {
        kind = RaceKind::PvG;
        const auto entry = Make<PvGEventPlayerData>();
        entry->bucketId = Guid::Random();
        race->eventId = EnterFirst(call, RunningPvGEvents(tables, call.Now()), *entry);
        race->ghostId = Guid::Random();
        race->trophiesForLoss = PvGConfigOf(tables)->mediumOpponentLoseTrophies;
    } else {
        Refuse(400, "There is no such kind of event");
    }
    const auto response = Make<DebugEventRaceResponse>();
    response->eventId = race->eventId;
    response->ghostId = race->ghostId;
    response->raceToken = OpenRaceOfKind(call, kind, *race);
    return response;
}

}  // namespace

void AddEventRaceRoutes(Routes& routes) {
    routes.Add(Api::LadderRetryRace, &RetryLadder);
    routes.Add(Api::MilestoneRetryRace, &RetryMilestone);
    routes.Add(Api::PvGRetryForGold, &RetryForGold);
    routes.Add(Api::PvGRetryForAd, &RetryForAd);
    routes.Add(Api::PvGQuitRace, &QuitPvG);
    routes.Add(Api::DebugOpenEventRace, &OpenForDeveloper);
}

}  // namespace torvex::backend
