// Smash runs: the first one is free, later ones are bought. Each may be begun again until its result is in. Each crate
// is won once.
#include <set>

#include "backend/live_races.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "backend/smash_entries.h"
#include "core/log.h"
#include "game/data/api/smash.h"
#include "game/data/race_seal.h"
#include "game/data/races/race_database.h"

namespace torvex::backend {
namespace {

using namespace game;
using Event = Shared<SmashEvent>;
using Entry = Shared<SmashEventPlayerData>;

// Only starting a run asks for a running event. EndRace looks the event up by id alone, so a run
// begun in time can still be handed in after the end date, as long as the event is listed.
Event RunningEvent(Call& call, const Guid& id) { return Running(call, SmashEventsOf(call), id); }

Shared<StartSmashRaceResponse> StartRun(Call& call, const EventRequest& request) {
    const Event event = RunningEvent(call, request.eventId);
    const auto response = Make<StartSmashRaceResponse>();
    // The first start creates the entry with its free run. The run is not used up here but in
    // EndRace, which is why a broken-off run can be begun again.
    response->smashPlayerData = EnterSmashEvent(call, *event);
    call.Require(response->smashPlayerData->HasRun(), "Only the first run is free");
    // Has to come before the new race is opened, or that one would be given up too.
    GiveUpRaces(call);
    response->raceToken = OpenSmashRace(call, event->id);
    return response;
}

// ---------------------------------------------------------------- the result

// Both lists rise; a number is in the result once.
List<int32_t> Merge(const List<int32_t>& known, const std::vector<int32_t>& more) {
    // The set sorts and drops repeats: 2, 5 merged with 5, 3 gives 2, 3, 5.
    std::set<int32_t> numbers(known.begin(), known.end());
    numbers.insert(more.begin(), more.end());
    return List<int32_t>(std::vector<int32_t>(numbers.begin(), numbers.end()));
}

Shared<EndSmashRaceResponse> EndRace(Call& call, const EndSmashRaceRequest& result) {
    const StoredRace stored = FindOpen(call, RaceKind::Smash, result.eventId, result.raceToken);
    const Event event = WithId(SmashEventsOf(call), result.eventId);
    const Entry entry = EntryIn<SmashEventPlayerData>(call, result.eventId);
    call.Require(event != nullptr, "This event is over");
    const Keys& keys = call.GetKeys();
    // The seal is worked out again from the body's values as they arrived, bound to this race's
    // token, and must equal the raceEndId sent along. If no seal can be made, the result is
    // refused as well.
    const auto seal = SealRaceEnd(call.body.values, stored.token.ToString(), keys.seal, keys.vector);
    call.Require(seal && result.raceEndId == seal, "The result was changed on its way");
    // Closed before the points are judged, so a token brings one judged result and can't be used
    // to try other points.
    CloseRaceOfKind(call, RaceKind::Smash);
    // The run's length comes from the server's own clock, not from the request.
    const std::string why =
        WhyImpossible(call.GetTables(), result, *event, stored.SecondsSinceStart(call.Now()));
    if (!why.empty()) {
        LogWarning("an impossible smash run of player " + call.player.id.ToString() + ": " + why);
        // Keeps the closing of the race in spite of the refusal. The entry is still untouched
        // here, so the player has the run left and can start it again.
        call.RefuseAndKeep(409, "The points don't fit the run");
    }

    (entry->hasFreeRun ? entry->hasFreeRun : entry->hasPaidRun) = false;
    entry->highestPoints = std::max(entry->highestPoints, result.points);
    // Hits add up over all runs of the event, while the points above keep only the best run.
    entry->lowValueObjectsHit = Merge(entry->lowValueObjectsHit, result.lowValueObjectsHit);
    entry->highValueObjectsHit = Merge(entry->highValueObjectsHit, result.highValueObjectsHit);

    const auto response = Make<EndSmashRaceResponse>();
    response->lootCratePrizes = List<Shared<LootCratePrizes>>::New();
    // The lists may differ in length, so the shorter one sets the end. With limits 100, 200 and
    // 300, a run of 250 points reaches stars 0 and 1.
    for (int32_t star = 0; star < std::min(event->prizePoints.Count(), event->prizes.Count()); ++star) {
        // Stopping at the first limit missed relies on the limits rising.
        if (result.points < event->prizePoints[star]) break;
        // Goes on instead of stopping, since a better run may reach new stars behind those already
        // won.
        if (entry->prizesWon.Contains(star)) continue;
        entry->prizesWon.Add(star);
        response->lootCratePrizes.Add(call.OpenCrate(event->prizes[star], response->refunds));
    }
    // Saves the used run, the hits and the won stars together, so it has to follow all changes to
    // the entry.
    call.SaveItem(event->id, *entry);

    const auto reward = RaceEventsDatabase::GetRewardByGUID(event->raceEventRewardId);
    if (!reward) throw ContentError("a smash event names no reward");
    // Won means that this run reached the first limit, even if its crate was won earlier. An event
    // without limits can't be won.
    const bool isWon = !event->prizePoints.IsEmpty() && result.points >= event->prizePoints.First();
    PayRace(call, *reward, RaceResult(), {RaceKind::Smash, event->id, {}, isWon}, response->refunds)
        .PutInto(*response);
    response->smashPlayerData = entry;
    return response;
}

// The player has seen the result of an event that is over.
Shared<SmashCompleteResponse> Complete(Call& call, const CompleteEventsRequest& request) {
    const auto response = Make<SmashCompleteResponse>();
    response->events = List<Event>::New();
    for (const Guid& id : request.eventIds) {
        // The result is dropped: the call is here for its check that the player has entered this
        // event.
        EntryIn<SmashEventPlayerData>(call, id);
        const Event event = WithId(SmashEventsOf(call), id);
        // At the very end date the event still counts as running, as it does in FindSmashEvent.
        call.Require(event && call.Now() > event->endDate, "The event still runs");
        response->events.Add(event);
        call.RemoveItem<SmashEventPlayerData>(id);
        // The stored event goes with the player's entry. The response holds its own pointer, so
        // the event can still be sent.
        call.RemoveItem<EventBase>(id);
    }
    return response;
}

// ---------------------------------------------------------------- for developers

// As if the run had been bought.
Shared<StartSmashRaceResponse> SkipPurchase(Call& call, const SmashSkipPurchaseRequest& request) {
    const Event event = FindSmashEvent(call, request.smashEventTier);
    const auto response = Make<StartSmashRaceResponse>();
    // Refuses if a paid run is waiting. A free run may still be there too; EndRace then uses up
    // the free one first.
    response->smashPlayerData = GivePaidRun(call, *event);
    response->raceToken = OpenSmashRace(call, event->id);
    return response;
}

Shared<SmashPlayerDataResponse> Unregister(Call& call, const EventRequest& request) {
    // Without an entry, the next EnterSmashEvent makes a new one, with a free run and no prizes
    // won.
    call.RemoveItem<SmashEventPlayerData>(request.eventId);
    return Make<SmashPlayerDataResponse>();
}

}  // namespace

Guid OpenSmashRace(Call& call, const Guid& eventId) {
    // The event id is stored with the race, so that FindSmashRace can tell later which event it
    // belongs to.
    const auto race = Make<OpenEventRace>();
    race->eventId = eventId;
    return OpenRaceOfKind(call, RaceKind::Smash, *race);
}

std::optional<Guid> FindSmashRace(Call& call, const Guid& eventId) {
    const std::optional<StoredRace> race = TryFindRaceOfKind(call, RaceKind::Smash);
    // An open race of another smash event doesn't count: its token would be refused at the end of
    // a run of this one.
    return race && Read(*race)->eventId == eventId ? std::optional(race->token) : std::nullopt;
}

Entry EnterSmashEvent(Call& call, const SmashEvent& event) {
    // A known entry comes back unchanged, so calling this again never brings a second free run.
    if (const Entry known = call.Item<SmashEventPlayerData>(event.id)) return known;
    const Entry entry = NewEntry<SmashEventPlayerData>(call, event);
    entry->prizesWon = List<int32_t>::New();
    entry->lowValueObjectsHit = List<int32_t>::New();
    entry->highValueObjectsHit = List<int32_t>::New();
    entry->hasFreeRun = true;
    call.SaveItem(event.id, *entry);
    return entry;
}

Entry GivePaidRun(Call& call, const SmashEvent& event) {
    const Entry entry = EnterSmashEvent(call, event);
    // The flag can hold one paid run only. A second purchase would vanish in it, so it is refused.
    call.Require(!entry->hasPaidRun, kRunWaits);
    entry->hasPaidRun = true;
    call.SaveItem(event.id, *entry);
    return entry;
}

// An event that has ended since is the right one all the same: that of today has a free run left.
Event SmashEventOfPurchase(Call& call, int32_t tier) {
    Event latest;
    // Looks only at events of this tier that the player has entered, and takes the one that
    // started last. FindSmashEvent serves when there is none.
    for (const Event& event : SmashEventsOf(call))
        if (event->tier == tier && call.Item<SmashEventPlayerData>(event->id) &&
            (!latest || event->startDate > latest->startDate))
            latest = event;
    return latest ? latest : FindSmashEvent(call, tier);
}

Event FindSmashEvent(Call& call, int32_t tier) {
    for (const Event& event : SmashEventsOf(call))
        if (event->tier == tier && event->startDate <= call.Now() && call.Now() <= event->endDate)
            return event;
    Refuse(409, "No such event runs");
}

void AddSmashRoutes(Routes& routes) {
    routes.Add(Api::SmashStartRace, &StartRun);
    routes.Add(Api::SmashEndRace, &EndRace);
    routes.Add(Api::SmashComplete, &Complete);
    routes.Add(Api::DebugSmashSkipPurchase, &SkipPurchase);
    routes.Add(Api::DebugSmashUnregister, &Unregister);
}

}  // namespace torvex::backend
