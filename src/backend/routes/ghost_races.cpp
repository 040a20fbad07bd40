// The result of a ghost race, and racing the same rival again.
#include "backend/adverts.h"
#include "backend/ghost_history.h"
#include "backend/ghost_standings.h"
#include "backend/ghosts.h"
#include "backend/routes.h"
#include "core/log.h"

namespace torvex::backend {
namespace {

using namespace game;
using Event = Shared<PvGEvent>;
using Entry = Shared<PvGEventPlayerData>;

// ---------------------------------------------------------------- the result

Shared<PvGMatchmakeOpponent> RivalOf(const OpenEventRace& race, const Guid& ghostId) {
    // The request merely names a ghost. The rival and his stakes come from the race stored at
    // matchmaking, so a result can't bring in a rival who wasn't offered.
    const auto rival =
        std::ranges::find_if(race.opponents, [&](const auto& one) { return one->ghostId == ghostId; });
    // This call must not return, because the next line dereferences the iterator.
    if (rival == race.opponents.end()) RefuseRaceThatIsOver();
    return *rival;
}

// Everything is checked against the stored race first. Then both scores change, the loss is kept
// for a rematch, the race is paid, and the standings are read last so that they include all of it.
Shared<PvGEndRaceResponse> EndRace(Call& call, const PvGEndRaceRequest& result) {
    constexpr int32_t kPlaces = 10;  // that a goal of the season pass asks for
    const StoredRace stored = FindOpen(call, RaceKind::PvG, result.eventId, result.raceToken);
    const Shared<OpenEventRace> race = Read(stored);
    const Event event = EventOf(call, GhostEventsOf(call), stored);
    const Entry entry = GhostEntryOf(call, event->id);
    const Shared<PvGMatchmakeOpponent> rival = RivalOf(*race, result.opponentGhostId);
    // The car must be the one the race was opened with, and the bucket the one in the player's
    // entry. A result for another car or bucket is refused before anything is scored.
    call.Require(result.userCarId == race->userCarId && result.bucketId == entry->bucketId,
                 "The result is of another race");
    // The 1 is the number of opponents: a ghost race has a single rival, where a ladder passes the
    // count of its rung.
    FinishEventRace(call, RaceKind::PvG, *event->challenge, race->userCarId, 1, result);
    // A ghost that couldn't be fetched is logged, and the result is scored like any other.
    if (result.failedToDownloadGhost)
        LogWarning("a ghost couldn't be fetched by player " + call.player.id.ToString());

    const PvGChallenge& challenge = *event->challenge;
    // Two things make a win: the challenge's own condition is met, and the comparison with the
    // rival's drive doesn't go against the player.
    const bool isWon = IsWon(challenge.winConditionType, challenge.winConditionRequirement, result) &&
                       !IsSlowerThan(*rival, result);
    const int32_t trophies =
        ChangeScore(call, *event, *entry, isWon ? rival->playerTrophiesForWin : rival->playerTrophiesForLose);
    // The rival's stake mirrors the player's: when the player wins, the rival gets his amount for
    // losing, which Matchmake stores as a negative number.
    const int32_t rivalsTrophies =
        ChangeScoreOfRival(call, *event, entry->bucketId, rival->vantorId,
                           isWon ? rival->opponentTrophiesForLose : rival->opponentTrophiesForWin);
    TellRival(call, *event, *rival, result.finishTime, rivalsTrophies);
    AddToHistory(call, *event, *entry, *rival, result.finishTime, trophies);
    entry->challengeInProgress = false;
    entry->challengeTime = result.finishTime;
    // A loss is stored again under its own kind, with its rivals and stakes, so that Rematch can
    // open the same race. The ghost's id has to be set before storing, because Rematch compares it
    // with the request.
    if (!isWon) {
        race->ghostId = rival->ghostId;
        entry->rematchToken = OpenRaceOfKind(call, RaceKind::LostToGhost, *race);
    }
    // The drive is handed over whether it was won or lost.
    StoreGhost(call, result, event->challenge->raceTrack.value_or(""));

    const auto response = Make<PvGEndRaceResponse>();
    PayRace(call, event->reward, result, {RaceKind::PvG, event->id, race->userCarId, isWon})
        .PutInto(*response);
    // Read after both score changes, because the player's place is taken from this list.
    response->leaderboard = LeaderboardOf(call, *event, entry->bucketId);
    response->raceHistory = HistoryOf(call, entry->bucketId);
    entry->position = PositionIn(response->leaderboard, call.player.id);
    // Place 10 still counts for the goal, place 11 doesn't.
    if (entry->position <= kPlaces) call.Happened(GoalTypeEnum::PlaceInPvGEvent);
    // A single save covers the score, the finished challenge, its time, the rematch token and the
    // new place, so it has to come after all of them.
    call.SaveItem(event->id, *entry);
    response->pvgEventPlayerData = entry;
    response->pvgEvent = event;
    return response;
}

// A loss, but for an event that has ended meanwhile: its standings are fixed. Who never chose a rival loses as little as
// he could have.
Shared<PvGQuitRaceResponse> QuitRace(Call& call, const PvGQuitRaceRequest& request) {
    // The race is found by its kind alone, without a token. That is why event and bucket are
    // compared with the request below.
    const Shared<OpenEventRace> race = Read(FindRaceOfKind(call, RaceKind::PvG));
    const Entry entry = GhostEntryOf(call, request.eventId);
    if (race->eventId != request.eventId || entry->bucketId != request.bucketId) RefuseRaceThatIsOver();
    // A game that starts gives up what it broke off itself, not what the player's other device is driving.
    call.Require(
        request.opponentGhostId.IsValid() || race->device.empty() || race->device == call.token->deviceId,
        "Your other device is in this race");
    // The amounts for losing are negative, so the largest is the mildest: of -4, -8 and -12 this
    // picks -4.
    const Shared<PvGMatchmakeOpponent> rival =
        request.opponentGhostId.IsValid() ? RivalOf(*race, request.opponentGhostId)
                                          : std::ranges::max(race->opponents, {}, [](const auto& one) {
                                                return one->playerTrophiesForLose;
                                            });
    // The race is closed and the challenge ended even if the event is over or no longer known, so
    // the player isn't left in a race he can't finish.
    CloseRaceOfKind(call, RaceKind::PvG);
    entry->challengeInProgress = false;

    const auto response = Make<PvGQuitRaceResponse>();
    // May be null once the event is gone. The score and the standings are then skipped, while the
    // history and the entry are still returned.
    response->pvgEvent = WithId(GhostEventsOf(call), request.eventId);
    if (response->pvgEvent && call.Now() <= response->pvgEvent->endDate) {
        // Quitting costs the player trophies but leaves the rival's score alone. No race is kept
        // for a rematch either, unlike a loss in EndRace.
        const int32_t lost = ChangeScore(call, *response->pvgEvent, *entry, rival->playerTrophiesForLose);
        // The finish time is 0 because the race wasn't finished.
        AddToHistory(call, *response->pvgEvent, *entry, *rival, 0, lost);
    }
    if (response->pvgEvent) {
        response->leaderboard = LeaderboardOf(call, *response->pvgEvent, entry->bucketId);
        entry->position = PositionIn(response->leaderboard, call.player.id);
    }
    response->raceHistory = HistoryOf(call, entry->bucketId);
    call.SaveItem(request.eventId, *entry);
    response->pvgEventPlayerData = entry;
    return response;
}

// ---------------------------------------------------------------- once more

template <class Response>
Shared<Response> Reopen(Call& call, const Event& event, const Entry& entry, const OpenEventRace& race) {
    entry->challengeInProgress = true;
    // A new start ends the offer of a rematch for an earlier loss.
    entry->rematchToken = {};
    call.SaveItem(event->id, *entry);
    const auto response = Make<Response>();
    response->pvgEvent = event;
    response->pvgEventPlayerData = entry;
    // Closing comes before opening. CloseRaceOfKind goes by the kind alone, so the other way round
    // it would close the new race.
    CloseRaceOfKind(call, RaceKind::PvG);  // not given up
    // The same rivals and stakes go into the new race, and the player goes on with its new token.
    response->raceToken = OpenRaceOfKind(call, RaceKind::PvG, race);
    return response;
}

// The try that is broken off isn't a loss. Nothing of it is kept when the payment is then refused.
template <class Response>
Shared<Response> Retry(Call& call, const PvGRetryRequest& request) {
    // The race is read into an object of its own before Reopen closes the stored one. No
    // matchmaking and no PayForRace follow: the price of a retry is the gold or the advert.
    const auto race = Read(FindOpen(call, RaceKind::PvG, request.eventId, request.raceToken));
    call.Require(request.userCarId == race->userCarId, "Another try takes the same car");
    return Reopen<Response>(call, RunningGhostEvent(call, request.eventId),
                            GhostEntryOf(call, request.eventId), *race);
}

Shared<PvGRetryResponse> RetryForGold(Call& call, const PvGRetryRequest& request) {
    const auto response = Retry<PvGRetryResponse>(call, request);
    // The price is taken from the event that Retry has already looked up.
    call.Pay(Currency::Gold, response->pvgEvent->goldRetry, "ghost retry");
    return response;
}

Shared<PvGRewardedAdRetryResponse> RetryForAd(Call& call, const PvGRetryRequest& request) {
    const auto response = Retry<PvGRewardedAdRetryResponse>(call, request);
    response->rewardedAd = WatchAd(call, "PVGRematch");
    return response;
}

// The lost race is forgotten, and its trophies come back.
template <class Response>
Shared<Response> Rematch(Call& call, const PvGRematchRequest& request) {
    GiveUpGhostRace(call);  // another one that is under way
    const auto race = Read(FindOpen(call, RaceKind::LostToGhost, request.eventId, request.rematchToken));
    const Event event = RunningGhostEvent(call, request.eventId);
    const Entry entry = GhostEntryOf(call, event->id);
    // The ghost must be the one EndRace stored with the loss, and the history key must be the one
    // the player's entry now holds, so an older loss can't be taken back.
    call.Require(race->ghostId == request.opponentGhostId && entry->historyKey == request.historyKey,
                 "This rematch is of another race");
    // If the history no longer has the race, no trophies are returned, but the rematch goes on.
    if (const auto lost = call.Item<PvGRaceHistoryEntry>(request.historyKey)) {
        // A loss is stored as a negative number, so subtracting it gives the trophies back: 40 -
        // (-8) = 48.
        entry->eventTrophies -= lost->trophiesEarned;
        // The entrant row has to follow the entry, since the standings and the count of races in
        // ClaimPrizes depend on it. Only the player's own row is corrected.
        call.store.Do("UPDATE entrant SET trophies = ?, losses = losses - 1 WHERE event = ? AND player = ?",
                      entry->eventTrophies, event->id, call.player.id);
        call.RemoveItem<PvGRaceHistoryEntry>(request.historyKey);
    }
    // Unlike a retry, a rematch may take another car. It is set before Reopen stores the race and
    // is checked against the challenge first.
    race->userCarId = request.userCarId;
    CheckCar(call, event->challenge, request.userCarId);
    // Uses up the loss, so it allows one rematch. Reopen closes only races of the PvG kind and
    // would leave this one.
    CloseRaceOfKind(call, RaceKind::LostToGhost);
    return Reopen<Response>(call, event, entry, *race);
}

Shared<PvGRematchResponse> RematchForGold(Call& call, const PvGRematchRequest& request) {
    const auto response = Rematch<PvGRematchResponse>(call, request);
    call.Pay(Currency::Gold, response->pvgEvent->goldRetry, "ghost rematch");
    return response;
}

Shared<PvGRewardedAdRematchResponse> RematchForAd(Call& call, const PvGRematchRequest& request) {
    const auto response = Rematch<PvGRewardedAdRematchResponse>(call, request);
    response->rewardedAd = WatchAd(call, "PVGRematch");
    return response;
}

}  // namespace

void AddGhostRaceRoutes(Routes& routes) {
    routes.Add(Api::PvGEndRace, &EndRace);
    routes.Add(Api::PvGQuitRace, &QuitRace);
    routes.Add(Api::PvGRetryForGold, &RetryForGold);
    routes.Add(Api::PvGRetryForAd, &RetryForAd);
    routes.Add(Api::PvGRematchForGold, &RematchForGold);
    routes.Add(Api::PvGRematchForAd, &RematchForAd);
}

}  // namespace torvex::backend
