// Another try in a race of a live event, and giving it up.
#include "backend/adverts.h"
#include "backend/entries.h"
#include "backend/open_races.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "game/data/events/live_event_util.h"
#include "game/data/wire/event_responses.h"

namespace torvex::backend {
namespace {

using namespace game;

struct EventRetryRequest : Record {
    REGISTERED(EventRetryRequest)
public:
    Guid eventId, raceToken;
};
DESCRIBE(EventRetryRequest, Record) { KEYS("eventId", eventId, "raceToken", raceToken); }

struct PvGRetryRequest : EventRetryRequest {
    REGISTERED(PvGRetryRequest)
public:
    Guid userCarId;
};
DESCRIBE(PvGRetryRequest, EventRetryRequest) { KEYS("userCarId", userCarId); }

struct PvGQuitRequest : Record {
    REGISTERED(PvGQuitRequest)
public:
    Guid eventId, bucketId, opponentGhostId;
};
DESCRIBE(PvGQuitRequest, Record) {
    KEYS("eventId", eventId, "bucketId", bucketId, "opponentGhostId", opponentGhostId);
}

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

Shared<OpenEventRace> FindOpen(Call& call, RaceKind kind, const EventRetryRequest& request) {
    const StoredRace stored = FindRaceOfKind(call, kind);
    const auto race = ParseJson<OpenEventRace>(stored.data);
    if (stored.token != request.raceToken || race->eventId != request.eventId) RefuseRaceThatIsOver();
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
Shared<Entry> EntryIn(Call& call, const char* kind, const Guid& eventId) {
    const auto entry = call.Item<Entry>(kind, eventId.ToString());
    call.Require(entry != nullptr, "You aren't in this event");
    return entry;
}

void PayFor(Call& call, const Shared<LiveEventRace>& race, const EventBase& event, const char* kind,
            EventPlayerDataBase& entry) {
    call.Require(race != nullptr, "This event has no more races");
    call.Require(LiveEventUtil::SpendTickets(event, entry, race->ticketCost, call.Now()),
                 "Not enough tickets");
    call.SpendFuel(race->fuelCost);
    call.SaveItem(kind, event.id.ToString(), entry);
}

// ---------------------------------------------------------------- for tickets

Shared<LadderStartRaceResponse> RetryLadder(Call& call, const EventRetryRequest& request) {
    const auto race = FindOpen(call, RaceKind::Ladder, request);
    const auto ladder = Running(LaddersOf(call), request.eventId);
    const auto answer = Make<LadderStartRaceResponse>();
    answer->ladderPlayerData = EntryIn<LadderEventPlayerData>(call, kLadderEntry, ladder->id);
    PayFor(call, ladder->currentRung, *ladder, kLadderEntry, *answer->ladderPlayerData);
    answer->raceToken = OpenRaceOfKind(call, RaceKind::Ladder, *race);
    answer->fuel = call.FuelRecord();
    return answer;
}

Shared<MilestoneEventRetryRaceResponse> RetryMilestone(Call& call, const EventRetryRequest& request) {
    const auto race = FindOpen(call, RaceKind::Milestone, request);
    const auto event = Running(RunningMilestones(call.GetTables(), call.Now()), request.eventId);
    const auto entry = EntryIn<MilestoneEventPlayerData>(call, kMilestoneEntry, event->id);
    PayFor(call, LiveEventUtil::CurrentLevel(*event, *entry), *event, kMilestoneEntry, *entry);
    const auto answer = Make<MilestoneEventRetryRaceResponse>();
    answer->milestoneEventPlayerData = entry;
    answer->raceToken = OpenRaceOfKind(call, RaceKind::Milestone, *race);
    answer->fuel = call.FuelRecord();
    return answer;
}

// ---------------------------------------------------------------- against a ghost

// The try that is broken off isn't a loss. Nothing of it is kept when the payment is then refused.
template <class Answer>
Shared<Answer> OpenAgainstSameGhost(Call& call, const PvGRetryRequest& request) {
    const auto race = FindOpen(call, RaceKind::PvG, request);
    call.Require(request.userCarId == race->userCarId, "Another try takes the same car");
    const auto answer = Make<Answer>();
    answer->pvgEvent = Running(RunningPvGEvents(call.GetTables(), call.Now()), request.eventId);
    answer->pvgEventPlayerData = EntryIn<PvGEventPlayerData>(call, kPvGEntry, request.eventId);
    answer->raceToken = OpenRaceOfKind(call, RaceKind::PvG, *race);
    return answer;
}

Shared<PvGRetryResponse> RetryForGold(Call& call, const PvGRetryRequest& request) {
    const auto answer = OpenAgainstSameGhost<PvGRetryResponse>(call, request);
    call.Pay(Currency::Gold, answer->pvgEvent->goldRetry, "ghost retry");
    return answer;
}

Shared<PvGRewardedAdRetryResponse> RetryForAd(Call& call, const PvGRetryRequest& request) {
    const auto answer = OpenAgainstSameGhost<PvGRewardedAdRetryResponse>(call, request);
    answer->rewardedAd = WatchAd(call, "PVGRematch");
    return answer;
}

// A loss, but for an event that has ended meanwhile: its standings are fixed.
Shared<PvGQuitRaceResponse> QuitPvG(Call& call, const PvGQuitRequest& request) {
    const auto race = ParseJson<OpenEventRace>(FindRaceOfKind(call, RaceKind::PvG).data);
    const auto entry = EntryIn<PvGEventPlayerData>(call, kPvGEntry, request.eventId);
    if (race->eventId != request.eventId || race->ghostId != request.opponentGhostId ||
        entry->bucketId != request.bucketId)
        RefuseRaceThatIsOver();
    CloseRaceOfKind(call, RaceKind::PvG);

    const auto answer = Make<PvGQuitRaceResponse>();
    answer->pvgEventPlayerData = entry;
    answer->pvgEvent = WithId(RunningPvGEvents(call.GetTables(), call.Now()), request.eventId);
    const int64_t least = -PvGConfigOf(call.GetTables())->maxLoseTrophiesPerEvent;
    if (answer->pvgEvent)
        entry->eventTrophies = std::max(entry->eventTrophies - race->trophiesForLoss, least);
    entry->challengeInProgress = false;
    call.SaveItem(kPvGEntry, request.eventId.ToString(), *entry);
    return answer;
}

// ---------------------------------------------------------------- for developers

struct DebugEventRaceRequest : Record {
    REGISTERED(DebugEventRaceRequest)
public:
    LiveEventType eventType = LiveEventType::None;
    Guid userCarId;
};
DESCRIBE(DebugEventRaceRequest, Record) { KEYS("eventType", eventType, "userCarId", userCarId); }

template <class Event>
Guid EnterFirst(Call& call, const List<Shared<Event>>& running, const char* kind,
                EventPlayerDataBase& entry) {
    call.Require(!running.IsEmpty(), "No such event runs");
    const Event& event = *running.First();
    entry.vantorId = call.player.id;
    entry.eventId = event.id;
    entry.entryDateTime = entry.lastTicketRefresh = call.Now();
    entry.numTickets = event.maxTickets;
    if constexpr (std::is_same_v<Event, LadderEvent>)
        static_cast<LadderEventPlayerData&>(entry).endDateTime = event.endDate;
    call.SaveItem(kind, event.id.ToString(), entry);
    return event.id;
}

// Enters the player in the first event of a kind, with all its tickets, and opens a race of it for nothing.
Shared<DebugEventRaceResponse> OpenForDeveloper(Call& call, const DebugEventRaceRequest& request) {
    const Tables& tables = call.GetTables();
    const auto race = Make<OpenEventRace>();
    race->userCarId = request.userCarId;
    RaceKind kind = RaceKind::Ladder;
    if (request.eventType == LiveEventType::Ladder) {
        race->eventId = EnterFirst(call, LaddersOf(call), kLadderEntry, *Make<LadderEventPlayerData>());
    } else if (request.eventType == LiveEventType::Milestone) {
        kind = RaceKind::Milestone;
        race->eventId = EnterFirst(call, RunningMilestones(tables, call.Now()), kMilestoneEntry,
                                   *Make<MilestoneEventPlayerData>());
    } else if (request.eventType == LiveEventType::PvG) {
        kind = RaceKind::PvG;
        const auto entry = Make<PvGEventPlayerData>();
        entry->bucketId = Guid::Random();
        entry->challengeInProgress = true;
        race->eventId = EnterFirst(call, RunningPvGEvents(tables, call.Now()), kPvGEntry, *entry);
        race->ghostId = Guid::Random();
        race->trophiesForLoss = PvGConfigOf(tables)->mediumOpponentLoseTrophies;
    } else {
        Refuse(400, "There is no such kind of event");
    }
    const auto answer = Make<DebugEventRaceResponse>();
    answer->eventId = race->eventId;
    answer->ghostId = race->ghostId;
    answer->raceToken = OpenRaceOfKind(call, kind, *race);
    return answer;
}

}  // namespace

void AddEventRaceRoutes(Routes& routes) {
    routes.Post("api/game/ladder/retryrace", &RetryLadder);
    routes.Post("api/game/milestone/retryrace", &RetryMilestone);
    routes.Post("api/game/pvg/retryrace", &RetryForGold);
    routes.Post("api/game/pvg/retryracerewardedad", &RetryForAd);
    routes.Post("api/game/pvg/quitrace", &QuitPvG);
    routes.Post("debug/backend/eventrace", &OpenForDeveloper);
}

}  // namespace torvex::backend
