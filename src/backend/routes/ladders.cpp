// Ladders: each win leads to the next rung.
#include "game/data/api/ladders.h"
#include "backend/adverts.h"
#include "backend/live_races.h"
#include "backend/routes.h"

namespace torvex::backend {
namespace {

using namespace game;
using Ladder = Shared<LadderEvent>;
using Entry = Shared<LadderEventPlayerData>;

// Who has entered may go on until his own end.
Ladder LadderOf(Call& call, const Guid& id) {
    // The ladder comes with its current rung, so callers that move the player's rung look it up
    // again afterwards.
    const Ladder ladder = WithId(LaddersOf(call), id);
    call.Require(ladder != nullptr, "This event is over");
    return ladder;
}

Shared<LadderRegisterResponse> Register(Call& call, const EventRegisterRequest& request) {
    const Ladder ladder = LadderOf(call, request.eventId);
    const auto response = Make<LadderRegisterResponse>();
    response->ladderEvent = ladder;
    response->ladderPlayerData = call.Item<LadderEventPlayerData>(ladder->id);
    if (response->ladderPlayerData) return response;  // asked twice, entered once
    response->ladderPlayerData = Enter<LadderEventPlayerData>(call, *ladder, request.userCarId);
    // The player's own end is copied at entry. Starting a race, refilling and completing are
    // measured against this copy, not against the ladder's date.
    response->ladderPlayerData->endDateTime = ladder->endDate;
    // Sits behind the early return, so asking again doesn't count towards the goal twice.
    call.Happened(GoalTypeEnum::EnterLadderEvent);
    call.SaveItem(ladder->id, *response->ladderPlayerData);
    return response;
}

// ---------------------------------------------------------------- races

template <class Response>
Shared<Response> Open(Call& call, const Guid& eventId, const Guid& userCarId, bool isPaid) {
    const Ladder ladder = LadderOf(call, eventId);
    const Entry entry = EntryIn<LadderEventPlayerData>(call, eventId);
    // A race may still be opened at the exact end, but not after it.
    call.Require(call.Now() <= entry->endDateTime, "This event is over");
    // A ladder without a current rung has nothing left to race.
    call.Require(ladder->currentRung != nullptr, "This event has no more races");
    // RematchForAd is the one caller that passes true, because its advert takes the place of the
    // payment.
    if (!isPaid) PayForRace(call, *ladder->currentRung, *ladder, *entry);
    // Saved after PayForRace, which works on this entry, so that what was paid is kept.
    call.SaveItem(eventId, *entry);

    const auto race = Make<OpenEventRace>();
    race->eventId = eventId;
    race->userCarId = userCarId;
    // The race remembers its rung. If it was opened on rung 3 and the player has since moved to 4,
    // EndRace refuses the result.
    race->level = entry->rung;
    const auto response = Make<Response>();
    response->ladderPlayerData = entry;
    response->raceToken = OpenRaceOfKind(call, RaceKind::Ladder, *race);
    // Taken after the payment, so the game gets the fuel that is left.
    response->fuel = call.FuelRecord();
    return response;
}

Shared<LadderStartRaceResponse> StartRace(Call& call, const EventCarRequest& request) {
    CheckCar(call, LadderOf(call, request.eventId)->currentRung, request.userCarId);
    return Open<LadderStartRaceResponse>(call, request.eventId, request.userCarId, false);
}

Shared<LadderStartRaceResponse> RetryRace(Call& call, const LadderRetryRequest& request) {
    // The car comes from the open race and not from the request, so a retry can't change it. It is
    // paid for like a first start.
    const auto race = Read(FindOpen(call, RaceKind::Ladder, request.eventId, request.raceToken));
    return Open<LadderStartRaceResponse>(call, request.eventId, race->userCarId, false);
}

// An advert pays for the tickets of a rung that was just lost.
Shared<LiveLadderAdRematchResponse> RematchForAd(Call& call, const EventCarRequest& request) {
    // EndRace stores this race after a loss. It is found by kind alone, so the event has to be
    // compared with the request.
    const auto lost = Read(FindRaceOfKind(call, RaceKind::LostOnLadder));
    call.Require(lost->eventId == request.eventId, "Only a lost race has a rematch");
    // The loss is used up here, so one loss gives one rematch.
    CloseRaceOfKind(call, RaceKind::LostOnLadder);
    // The car may differ from the one that lost, so it is checked again. The rung is still the
    // same, because a loss doesn't move the player.
    CheckCar(call, LadderOf(call, request.eventId)->currentRung, request.userCarId);
    const auto response = Open<LiveLadderAdRematchResponse>(call, request.eventId, request.userCarId, true);
    response->rewardedAd = WatchAd(call, "Rematch");
    return response;
}

Shared<LadderEndRaceResponse> EndRace(Call& call, const LadderEndRaceRequest& result) {
    const auto race = Read(FindOpen(call, RaceKind::Ladder, result.eventId, result.raceToken));
    const Ladder ladder = LadderOf(call, result.eventId);
    const Entry entry = EntryIn<LadderEventPlayerData>(call, ladder->id);
    // The rung must exist and still be the one the race was opened for. Otherwise an old result
    // could move the player up from another rung.
    call.Require(ladder->currentRung && race->level == entry->rung, "This race is over");
    const LadderRung& rung = *ladder->currentRung;
    FinishEventRace(call, RaceKind::Ladder, rung, race->userCarId, rung.opponents.Count(), result);

    const bool isWon = IsWon(rung.winConditionType, rung.winConditionRequirement, result);
    // The reward has to be picked before the rung goes up: a win on rung 2 pays rewards[2],
    // although the entry then says 3.
    const Shared<LiveEventRaceReward> reward = ladder->rewards[entry->rung];
    if (isWon) {
        // The rung counts from 0 and is also the number of rungs climbed. With 10 rungs, a win on
        // rung 9 gives 10, which completes the ladder, and the cap keeps it from going further.
        entry->rung = std::min(entry->rung + 1, ladder->totalRungs);
        call.Happened(GoalTypeEnum::ReachLadderRung);
        // The last win counts for both goals, the rung and the whole ladder.
        if (entry->rung == ladder->totalRungs) call.Happened(GoalTypeEnum::CompleteLadder);
        // Saved on a win because the rung has changed. A loss leaves it where it was.
        call.SaveItem(ladder->id, *entry);
    } else {
        // The whole race is kept, with its event, car and rung, for RematchForAd.
        OpenRaceOfKind(call, RaceKind::LostOnLadder, *race);
    }
    const auto response = Make<LadderEndRaceResponse>();
    PayRace(call, reward, result, {RaceKind::Ladder, ladder->id, race->userCarId, isWon}).PutInto(*response);
    response->ladderPlayerData = entry;
    // The ladder read earlier still shows the rung just won. The new lookup has to come after the
    // save to find the next one.
    response->ladderEvent = isWon ? LadderOf(call, ladder->id) : ladder;  // with the next rung
    return response;
}

// ---------------------------------------------------------------- tickets and the end

Shared<LadderRefillTicketsResponse> Refill(Call& call, const EventTransactionRequest& request) {
    const auto response = Make<LadderRefillTicketsResponse>();
    // Entry and response are the same object, so the refilled tickets also reach the answer.
    const Entry entry = response->ladderPlayerData = EntryIn<LadderEventPlayerData>(call, request.eventId);
    // The player's own end decides, as it does for starting a race.
    call.Require(call.Now() <= entry->endDateTime, "This event is over");
    RefillTickets(call, *LadderOf(call, request.eventId), *entry);
    call.SaveItem(request.eventId, *entry);
    return response;
}

// Those that are climbed or over for the player. Their prizes came with each rung.
Shared<LadderCompleteResponse> Complete(Call& call, const CompleteEventsRequest& request) {
    const auto response = Make<LadderCompleteResponse>();
    response->events = List<Ladder>::New();
    // Each ladder is checked and settled in turn. An empty list gives an empty answer.
    for (const Guid& id : request.eventIds) {
        const Entry entry = EntryIn<LadderEventPlayerData>(call, id);
        const Ladder ladder = LadderOf(call, id);
        // Either reason is enough: every rung is climbed, or the player's own time has run out. At
        // the exact end an unfinished ladder still runs.
        call.Require(entry->rung >= ladder->totalRungs || call.Now() > entry->endDateTime,
                     "This ladder still runs");
        response->events.Add(ladder);
        // The entry stays, marked as settled, and only the event's item is removed. The ladder was
        // put into the response before that.
        entry->eventVersion = kSettled;
        call.SaveItem(id, *entry);
        call.RemoveItem<EventBase>(id);
    }
    return response;
}

// ---------------------------------------------------------------- for developers

template <int32_t change>
Shared<LadderChangeRungResponse> ChangeRung(Call& call, const EventRequest& request) {
    const auto response = Make<LadderChangeRungResponse>();
    const Entry entry = response->ladderPlayerData = EntryIn<LadderEventPlayerData>(call, request.eventId);
    // Held between 0 and the number of rungs: one down from 0 stays at 0, and one up from the top
    // stays there.
    entry->rung = std::clamp(entry->rung + change, 0, LadderOf(call, request.eventId)->totalRungs);
    call.SaveItem(request.eventId, *entry);
    // Looked up again after the save, so that the ladder's current rung fits the changed entry.
    response->ladderEvent = LadderOf(call, request.eventId);
    return response;
}

Shared<LadderRefillTicketsResponse> DebugRefill(Call& call, const EventRequest& request) {
    const auto response = Make<LadderRefillTicketsResponse>();
    const Entry entry = response->ladderPlayerData = EntryIn<LadderEventPlayerData>(call, request.eventId);
    entry->numTickets = LadderOf(call, request.eventId)->maxTickets;
    // The time goes with the count, so that the full tickets are dated to now.
    entry->lastTicketRefresh = call.Now();
    call.SaveItem(request.eventId, *entry);
    return response;
}

Shared<BaseResponse> Unregister(Call& call, const EventRequest& request) {
    // Without this entry, Register no longer returns early and the player can enter the ladder
    // anew.
    call.RemoveItem<LadderEventPlayerData>(request.eventId);
    return Make<BaseResponse>();
}

}  // namespace

void AddLadderRoutes(Routes& routes) {
    routes.Add(Api::LadderRegister, &Register);
    routes.Add(Api::LadderStartRace, &StartRace);
    routes.Add(Api::LadderRetryRace, &RetryRace);
    routes.Add(Api::LadderRematchForAd, &RematchForAd);
    routes.Add(Api::LadderEndRace, &EndRace);
    routes.Add(Api::LadderRefillTickets, &Refill);
    routes.Add(Api::LadderComplete, &Complete);
    // The step is a template argument, so both directions share one body and each still has the
    // plain signature of a handler.
    routes.Add(Api::DebugLadderIncreaseRung, &ChangeRung<1>);
    routes.Add(Api::DebugLadderDecreaseRung, &ChangeRung<-1>);
    routes.Add(Api::DebugLadderRefillTickets, &DebugRefill);
    routes.Add(Api::DebugLadderUnregister, &Unregister);
}

}  // namespace torvex::backend
