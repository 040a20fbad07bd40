// Ghost events: entering one, its tickets, standings and prizes.
#include "backend/adverts.h"
#include "backend/ghost_history.h"
#include "backend/ghost_standings.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "game/data/events/live_event_util.h"

namespace torvex::backend {
namespace {

using namespace game;
using Event = Shared<PvGEvent>;
using Entry = Shared<PvGEventPlayerData>;

// ---------------------------------------------------------------- entering

Shared<PvGRegisterResponse> Register(Call& call, const EventRegisterRequest& request) {
    const auto response = Make<PvGRegisterResponse>();
    response->pvgEvent = RunningGhostEvent(call, request.eventId);
    response->pvgEventPlayerData = call.Item<PvGEventPlayerData>(request.eventId);
    // The early return also keeps a repeated request from reaching the goal, the entrant row and
    // the save below.
    if (response->pvgEventPlayerData) return response;  // asked twice, entered once
    const Entry entry = Enter<PvGEventPlayerData>(call, *response->pvgEvent, request.userCarId);
    call.Happened(GoalTypeEnum::EnterPvGEvent);
    // Who entered before his clock was set back still has his place.
    call.store.Do(
        "INSERT OR IGNORE INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, 0, "
        "0, 0)",
        entry->eventId, call.player.id, FindBucket(call, *response->pvgEvent));
    // The bucket is read back instead of taking the one FindBucket just chose. An entrant row that
    // was already there survives the INSERT OR IGNORE, and its bucket may be another one.
    call.store.One(
        "SELECT bucket FROM entrant WHERE event = ? AND player = ?",
        [&](const Row& row) { entry->bucketId = row.Id(0); }, entry->eventId, call.player.id);
    // The standings are read after the insert, so that the new entrant can be found among them.
    // The entry is saved once both bucket and place are filled in.
    entry->position = PositionIn(LeaderboardOf(call, *response->pvgEvent, entry->bucketId), call.player.id);
    call.SaveItem(entry->eventId, *entry);
    response->pvgEventPlayerData = entry;
    return response;
}

// ---------------------------------------------------------------- tickets

Shared<PvGRefillTicketsResponse> Refill(Call& call, const EventTransactionRequest& request) {
    const auto response = Make<PvGRefillTicketsResponse>();
    response->pvgEventPlayerData = GhostEntryOf(call, request.eventId);
    // The tickets are changed in the very entry the response holds, so the save and the answer
    // show the same state.
    RefillTickets(call, *RunningGhostEvent(call, request.eventId), *response->pvgEventPlayerData);
    call.SaveItem(request.eventId, *response->pvgEventPlayerData);
    return response;
}

Shared<AdPvGTicketResponse> TicketForAd(Call& call, const EventRequest& request) {
    const Event event = RunningGhostEvent(call, request.eventId);
    const Entry entry = GhostEntryOf(call, request.eventId);
    const int32_t held = LiveEventUtil::NumTicketsForEvent(*event, *entry, call.Now());
    // The check stands before WatchAd, so a player with full tickets is refused before an advert
    // is involved. With a maximum of 5, holding 4 passes and holding 5 doesn't.
    call.Require(held < event->maxTickets, "You have all tickets");
    const auto response = Make<AdPvGTicketResponse>();
    response->rewardedAd = WatchAd(call, "PVGTicket");
    // Spending minus one ticket is how one is given: it goes through the same function, with the
    // same event and clock, as taking one.
    LiveEventUtil::SpendTickets(*event, *entry, -1, call.Now());
    call.SaveItem(request.eventId, *entry);
    response->eventPlayerData = entry;
    return response;
}

// ---------------------------------------------------------------- standings and prizes

Shared<PvGLeaderboardResponse> GetLeaderboard(Call& call, const PvGBucketRequest& request) {
    const Entry entry = GhostEntryOf(call, request.eventId);
    // The bucket in the request is compared with the one stored at entry, so a player reads the
    // standings of his own bucket and no other.
    call.Require(entry->bucketId == request.bucketId, "You aren't on this leaderboard");
    // This looks in GhostEventsOf instead of asking for a running event. That list can hold events
    // past their end date, as ClaimPrizes relies on, so final standings can still be shown.
    const Event event = WithId(GhostEventsOf(call), request.eventId);
    call.Require(event != nullptr, "This event is over");
    const auto response = Make<PvGLeaderboardResponse>();
    response->leaderboard = LeaderboardOf(call, *event, entry->bucketId);
    return response;
}

Shared<RaceHistoryResponse> GetRaceHistory(Call& call, const PvGBucketRequest& request) {
    const Entry entry = GhostEntryOf(call, request.eventId);
    call.Require(entry->bucketId == request.bucketId, "You weren't in these races");
    const auto response = Make<RaceHistoryResponse>();
    // The event itself isn't looked up here. The player's entry and its bucket are enough to find
    // the races.
    response->raceHistory = HistoryOf(call, request.bucketId);
    return response;
}

// The first places, and those of the others who are around the player.
Shared<ContextLeaderboard> ContextOf(const GhostLeaderboard& entries, int32_t position) {
    // Position counts from 1 and the list from 0. For place 10 of 50, first is max(10 - 1 - 2, 3)
    // = 7 and the loop stops before 12, which gives places 8 to 12 with the player in the middle.
    constexpr int32_t kTop = 3, kAround = 2;
    const auto context = Make<ContextLeaderboard>();
    context->top = GhostLeaderboard::New();
    context->playerZone = GhostLeaderboard::New();
    for (int32_t i = 0; i < std::min(kTop, entries.Count()); ++i) context->top.Add(entries[i]);
    // The lower bound of kTop keeps the first three from being listed twice. For place 2 the zone
    // is place 4 alone, and for place 1 it is empty.
    const int32_t first = std::max(position - 1 - kAround, kTop);
    for (int32_t i = first; i < std::min(position + kAround, entries.Count()); ++i)
        context->playerZone.Add(entries[i]);
    // This is a place counted from 1, not an index. It is set even when the zone is empty, and is
    // then 4.
    context->playerZoneStart = first + 1;
    return context;
}

// By the place and by the band of the player's trophies, as the screens show it. Who never raced gets nothing.
Shared<PvGClaimPrizesResponse> ClaimPrizes(Call& call, const EventTransactionRequest& request) {
    const Entry entry = GhostEntryOf(call, request.eventId);
    const Event event = WithId(GhostEventsOf(call), request.eventId);
    // Prizes need an event that is still known and whose end has passed. At the exact end date it
    // still counts as running.
    call.Require(event && call.Now() > event->endDate, "The event still runs");
    const GhostLeaderboard standings = LeaderboardOf(call, *event, entry->bucketId);

    const auto response = Make<PvGClaimPrizesResponse>();
    response->eventName = event->name;
    response->finalScore = static_cast<int32_t>(entry->eventTrophies);
    response->finalPosition = PositionIn(standings, call.player.id);
    response->numEntrants = standings.Count();
    response->contextLeaderboard = ContextOf(standings, response->finalPosition);

    // Stays 0 when there is no entrant row, which counts as never having raced.
    int64_t races = 0;
    call.store.One(
        "SELECT wins + losses FROM entrant WHERE event = ? AND player = ?",
        [&](const Row& row) { races = row.Number(0); }, event->id, call.player.id);
    // The band comes from the trophies the player had before this event's are added further down.
    // Moving that addition up could put him in another band and change his prizes.
    const int32_t band = LiveEventUtil::TrophyBandIndex(PvGConfigOf(call.GetTables()),
                                                        static_cast<int32_t>(call.player.trophies));
    Drawn drawn;
    // A band beyond the reward groups, or a place without a tier, leaves drawn empty. The claim
    // still goes through and settles the event.
    if (races > 0 && band < event->rewardTrophyGroups.Count())
        if (const auto tier =
                LiveEventUtil::RewardTier(event->rewardTrophyGroups[band], response->finalPosition))
            for (const auto& reward : tier->rewards) drawn.Add(*reward);
    response->eventPrizes = call.GiveDrawn(drawn, CarReceivedSource::Event, "ghost event", response->refunds);
    // Levels come after the prizes, and both calls work on the same refunds of the response.
    std::tie(response->levelUpPrizes, response->levels) = call.GiveLevels(response->refunds);

    // An event can end below zero, so the sum is held at 0: with 30 trophies and an event score of
    // -50 the player is left with 0, not -20.
    call.player.trophies = std::max<int64_t>(call.player.trophies + entry->eventTrophies, 0);
    ForgetHistory(call, entry->bucketId);
    // The entry is kept and marked as settled, while the event's own item is removed. Standings,
    // place and prizes have all been worked out by now.
    entry->eventVersion = kSettled;
    call.SaveItem(event->id, *entry);
    call.RemoveItem<EventBase>(event->id);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<PvGRefillTicketsResponse> DebugRefill(Call& call, const EventRequest& request) {
    const auto response = Make<PvGRefillTicketsResponse>();
    // Response and entry share one object, so the changes below show in the answer too.
    const Entry entry = response->pvgEventPlayerData = GhostEntryOf(call, request.eventId);
    entry->numTickets = RunningGhostEvent(call, request.eventId)->maxTickets;
    // The time is set along with the count, so that the full tickets are dated to now and not to
    // an older refresh.
    entry->lastTicketRefresh = call.Now();
    call.SaveItem(request.eventId, *entry);
    return response;
}

Shared<PvGLeaderboardUpdateResponse> DebugScore(Call& call, const PvGLeaderboardUpdateRequest& request) {
    const Event event = RunningGhostEvent(call, request.eventId);
    const Entry entry = GhostEntryOf(call, request.eventId);
    // The score changes before the standings are read, so the returned row already has the new
    // trophies and place.
    ChangeScore(call, *event, *entry, request.trophiesDelta);
    call.SaveItem(event->id, *entry);
    const GhostLeaderboard standings = LeaderboardOf(call, *event, entry->bucketId);
    const auto response = Make<PvGLeaderboardUpdateResponse>();
    // Places count from 1, so place 1 is index 0.
    response->playerLeaderboardEntry = standings[PositionIn(standings, call.player.id) - 1];
    return response;
}

}  // namespace

void AddGhostEventRoutes(Routes& routes) {
    routes.Add(Api::PvGRegister, &Register);
    routes.Add(Api::PvGRefillTickets, &Refill);
    routes.Add(Api::PvGTicketForAd, &TicketForAd);
    routes.Add(Api::PvGClaimPrizes, &ClaimPrizes);
    routes.Add(Api::PvGLeaderboard, &GetLeaderboard);
    routes.Add(Api::PvGRaceHistory, &GetRaceHistory);
    routes.Add(Api::DebugPvGRefillTickets, &DebugRefill);
    routes.Add(Api::DebugPvGLeaderboardUpdate, &DebugScore);
}

}  // namespace torvex::backend
