// Ghost events: rivals, trophies, standings and prizes. Each player is ranked in a bucket; simulated players fill it up.
#include "backend/adverts.h"
#include "backend/ghosts.h"
#include "backend/live_races.h"
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/rules/live_events.h"
#include "backend/rules/schedule.h"
#include "backend/rules/simulated_players.h"
#include "core/format.h"
#include "core/log.h"
#include "game/data/api/pvg.h"

namespace torvex::backend {
namespace {

using namespace game;
using Event = Shared<PvGEvent>;
using Entry = Shared<PvGEventPlayerData>;
using Leaderboard = List<Shared<PvGLeaderboardEntry>>;

Event RunningEvent(Call& call, const Guid& id) { return Running(call, GhostEventsOf(call), id); }

// ---------------------------------------------------------------- standings

// Best first. The real players come first in a bucket, and simulated ones take the places left. Of a simulated player the
// table only has what races against real ones have changed.
Leaderboard LeaderboardOf(Call& call, const PvGEvent& event, const Guid& bucket) {
    const auto rows = Leaderboard::New();
    call.store.Each(
        "SELECT player, trophies, wins, losses FROM entrant WHERE bucket = ?",
        [&](const Row& row) {
            const auto entry = Make<PvGLeaderboardEntry>();
            entry->vantorId = row.Id(0);
            entry->eventScore = row.Number(1);
            entry->numWins = static_cast<int32_t>(row.Number(2));
            entry->numLosses = static_cast<int32_t>(row.Number(3));
            rows.Add(entry);
        },
        bucket);
    const auto entries = Leaderboard::New();
    std::unordered_map<Guid, int64_t> changes;
    for (const Shared<PvGLeaderboardEntry>& row : rows) {
        const auto player = Player::Load(call.store, row->vantorId);
        if (!player) {
            changes[row->vantorId] = row->eventScore;
            continue;
        }
        row->socialName = player->Name();
        row->socialId = "";
        entries.Add(row);
    }
    for (const auto& simulated :
         SimulatedEntrants(event, bucket, std::max(event.bucketSize - entries.Count(), 0), call.Now())) {
        simulated->eventScore += changes[simulated->vantorId];
        entries.Add(simulated);
    }
    for (const Shared<PvGLeaderboardEntry>& entry : entries) AddClubBeside(call, *entry);
    std::ranges::stable_sort(entries, std::greater(),
                             [](const Shared<PvGLeaderboardEntry>& entry) { return entry->eventScore; });
    return entries;
}

int32_t PositionIn(const Leaderboard& entries, const Guid& player) {
    for (int i = 0; i < entries.Count(); ++i)
        if (entries[i]->vantorId == player) return i + 1;
    return entries.Count();
}

// The first bucket of the event with a place left.
Guid FindBucket(Call& call, const PvGEvent& event) {
    Guid bucket;
    int64_t buckets = 0;
    call.store.Each(
        "SELECT bucket, count(*) FROM entrant WHERE event = ? AND player IN (SELECT id FROM player) GROUP BY "
        "bucket",
        [&](const Row& row) {
            ++buckets;
            if (row.Number(1) < event.bucketSize && !bucket.IsValid()) bucket = row.Id(0);
        },
        event.id);
    return bucket.IsValid()
               ? bucket
               : IdOf("bucket " + std::to_string(buckets) + event.id.ToString(), event.startDate);
}

// The player's state, with the trophies that others may have changed.
Entry EntryOf(Call& call, const Guid& eventId) {
    const Entry entry = EntryIn<PvGEventPlayerData>(call, eventId);
    call.store.One(
        "SELECT trophies FROM entrant WHERE event = ? AND player = ?",
        [&](const Row& row) { entry->eventTrophies = row.Number(0); }, eventId, call.player.id);
    return entry;
}

void ChangeScore(Call& call, const PvGEvent& event, PvGEventPlayerData& entry, int32_t trophies) {
    const int64_t least = -PvGConfigOf(call.GetTables())->maxLoseTrophiesPerEvent;
    entry.eventTrophies = std::max(entry.eventTrophies + trophies, least);
    call.store.Do(
        "UPDATE entrant SET trophies = ?, wins = wins + ?, losses = losses + ? WHERE event = ? AND player = "
        "?",
        entry.eventTrophies, trophies > 0 ? 1 : 0, trophies < 0 ? 1 : 0, event.id, call.player.id);
}

// A rival of the same bucket wins or loses trophies, too.
void ChangeScoreOfRival(Call& call, const PvGEvent& event, const Guid& bucket, const Guid& rival,
                        int32_t trophies) {
    call.store.Do("UPDATE entrant SET trophies = trophies + ? WHERE event = ? AND player = ?", trophies,
                  event.id, rival);
    if (call.store.Changes() > 0 || Player::Load(call.store, rival)) return;
    call.store.Do(
        "INSERT INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, ?, 0, 0)",
        event.id, rival, bucket, trophies);
}

// Newest first.
List<Shared<PvGRaceHistoryEntry>> HistoryOf(Call& call, const Guid& bucket) {
    auto races = call.Items<PvGRaceHistoryEntry>();
    std::erase_if(races.All(), [&](const auto& race) { return race->bucketId != bucket; });
    std::ranges::reverse(races);
    return races;
}

ItemId HistoryId(int32_t number) { return Format("{0:D8}", number); }

// Seconds: 0 for who gave up, whose history names no rival.
void AddToHistory(Call& call, const PvGEvent& event, PvGEventPlayerData& entry,
                  const PvGMatchmakeOpponent& rival, float seconds, int32_t trophies, bool wasAway = false) {
    const auto races = call.Items<PvGRaceHistoryEntry>();
    const auto race = Make<PvGRaceHistoryEntry>();
    race->numberId = races.IsEmpty() ? 1 : races.Last()->numberId + 1;
    race->bucketId = entry.bucketId;
    race->playerFinishTime = seconds;
    race->opponentFinishTime = rival.finishTime;
    race->opponentName = seconds > 0 ? rival.socialName : "";
    race->opponentSocialId = rival.socialId;
    race->opponentId = rival.vantorId;
    race->raceTrack = event.challenge->raceTrack;
    race->timestamp = call.Now();
    race->trophiesEarned = trophies;
    race->win = trophies > 0;
    race->wasAway = wasAway;
    call.SaveItem(HistoryId(race->numberId), *race);
    entry.historyKey = HistoryId(race->numberId).text;
}

// He reads in his own history who has raced his ghost.
void TellRival(Call& call, const PvGEvent& event, const PvGMatchmakeOpponent& rival, float seconds,
               int32_t trophies) {
    const std::optional<Player> owner = Player::Load(call.store, rival.vantorId);
    PvGEventPlayerData entry;
    const bool hasEntered =
        owner && call.store.One(
                     "SELECT bucket FROM entrant WHERE event = ? AND player = ?",
                     [&](const Row& row) { entry.bucketId = row.Id(0); }, event.id, rival.vantorId);
    if (!hasEntered) return;
    PvGMatchmakeOpponent challenger;
    challenger.vantorId = call.player.id;
    challenger.socialName = call.player.Name();
    challenger.socialId = "";
    challenger.finishTime = seconds;
    const Player player = std::exchange(call.player, *owner);
    AddToHistory(call, event, entry, challenger, rival.finishTime, trophies, true);
    call.player = player;
}

// ---------------------------------------------------------------- entering

Shared<PvGRegisterResponse> Register(Call& call, const EventRegisterRequest& request) {
    const auto response = Make<PvGRegisterResponse>();
    response->pvgEvent = RunningEvent(call, request.eventId);
    response->pvgEventPlayerData = call.Item<PvGEventPlayerData>(request.eventId);
    if (response->pvgEventPlayerData) return response;  // asked twice, entered once
    const Entry entry = Enter<PvGEventPlayerData>(call, *response->pvgEvent, request.userCarId);
    entry->bucketId = FindBucket(call, *response->pvgEvent);
    call.Happened(GoalTypeEnum::EnterPvGEvent);
    call.store.Do(
        "INSERT INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, 0, 0, 0)",
        entry->eventId, call.player.id, entry->bucketId);
    entry->position = PositionIn(LeaderboardOf(call, *response->pvgEvent, entry->bucketId), call.player.id);
    call.SaveItem(entry->eventId, *entry);
    response->pvgEventPlayerData = entry;
    return response;
}

// ---------------------------------------------------------------- rivals

// A simulated player of the bucket, in a car of that power, with the drive that comes nearest to it. Without one a
// computer drives for him.
Shared<PvGMatchmakeOpponent> Simulate(Call& call, const PvGEvent& event, const PvGLeaderboardEntry& player,
                                      float pp, const RecordedDrive* drive) {
    const auto rival = Make<PvGMatchmakeOpponent>();
    torvex::Random dice = DiceOf(player.vantorId);
    rival->vantorId = player.vantorId;
    rival->ghostId = Guid::Random();
    rival->socialName = player.socialName;
    rival->socialId = "";
    const Shared<CarData> car = SimulatedCar(event.carClass, event.tier, pp, dice);
    rival->carId = car->Guid;
    rival->pp = pp;
    rival->ghostURL = "";
    if (drive) {
        rival->ghostId = drive->id;
        rival->carId = drive->carId;
        rival->pp = drive->pp;
        rival->finishTime = drive->seconds;
        rival->ghostURL = GhostUrl(call, drive->id);
    }
    return rival;
}

Shared<PvGMatchmakeResponse> Matchmake(Call& call, const PvGMatchmakeRequest& request) {
    constexpr float kPowers[] = {0.95f, 1, 1.06f};  // of the player's car: easy, medium, hard
    const Event event = RunningEvent(call, request.eventId);
    const Entry entry = EntryOf(call, event->id);
    CheckCar(call, event->challenge, request.userCarId);
    PayForRace(call, *event->challenge, *event, *entry);

    const Shared<PvGConfig> config = PvGConfigOf(call.GetTables());
    const float power = PowerOf(call.OwnedCar(request.userCarId));
    const Leaderboard standings = LeaderboardOf(call, *event, entry->bucketId);
    const std::string track = event->challenge->raceTrack.value_or("");
    const auto ghosts = FindGhosts(call, track, power, std::ssize(kPowers));
    torvex::Random dice = call.Random("ghost rivals");
    const auto race = Make<OpenEventRace>();
    race->eventId = event->id;
    race->userCarId = request.userCarId;
    race->opponents = List<Shared<PvGMatchmakeOpponent>>::New();
    const float recordedPower = power * RecordedDrives::kMatchingPower;
    std::vector<Guid> drives;
    for (size_t i = 0; i < std::size(kPowers); ++i) {
        Shared<PvGMatchmakeOpponent> rival = i < ghosts.size() ? ghosts[i] : nullptr;
        // One of them has no recording, as when a player was put back on the way.
        const RecordedDrive* drive =
            i > 0 ? call.GetTables().Drives().Nearest(track, event->tier, recordedPower * kPowers[i], drives)
                  : nullptr;
        if (drive) drives.push_back(drive->id);
        while (!rival) {
            const auto& player = standings[dice.Index(standings.Count())];
            const bool isTaken = player->vantorId == call.player.id ||
                                 std::ranges::any_of(race->opponents, [&](const auto& other) {
                                     return other->vantorId == player->vantorId;
                                 });
            if (!isTaken || standings.Count() < 5)
                rival = Simulate(call, *event, *player, power * kPowers[i], drive);
        }
        race->opponents.Add(rival);
    }
    // The stronger one is worth more.
    std::ranges::stable_sort(race->opponents, {}, [](const auto& rival) { return rival->pp; });
    const int32_t stakes[][2] = {{config->easyOpponentWinTrophies, config->easyOpponentLoseTrophies},
                                 {config->mediumOpponentWinTrophies, config->mediumOpponentLoseTrophies},
                                 {config->hardOpponentWinTrophies, config->hardOpponentLoseTrophies}};
    for (int i = 0; i < race->opponents.Count(); ++i) {
        PvGMatchmakeOpponent& rival = *race->opponents[i];
        AddClubBeside(call, rival);
        rival.difficulty = static_cast<PvGOpponentDifficulty>(i);
        rival.playerTrophiesForWin = stakes[i][0];
        rival.playerTrophiesForLose = -stakes[i][1];
        rival.opponentTrophiesForWin = stakes[i][1];
        rival.opponentTrophiesForLose = -stakes[i][1];
        rival.position = PositionIn(standings, rival.vantorId);
        rival.trophies = static_cast<int32_t>(standings[rival.position - 1]->eventScore);
    }

    entry->challengeInProgress = true;
    entry->rematchToken = {};
    call.SaveItem(event->id, *entry);
    const auto response = Make<PvGMatchmakeResponse>();
    response->raceToken = OpenRaceOfKind(call, RaceKind::PvG, *race);
    response->opponents = race->opponents;
    response->fuel = call.FuelRecord();
    response->pvgEventPlayerData = entry;
    response->playerScore = power;
    return response;
}

// ---------------------------------------------------------------- the result

Shared<PvGMatchmakeOpponent> RivalOf(const OpenEventRace& race, const Guid& ghostId) {
    const auto rival =
        std::ranges::find_if(race.opponents, [&](const auto& one) { return one->ghostId == ghostId; });
    if (rival == race.opponents.end()) RefuseRaceThatIsOver();
    return *rival;
}

Shared<PvGEndRaceResponse> EndRace(Call& call, const PvGEndRaceRequest& result) {
    constexpr int32_t kPlaces = 10;  // that a goal of the season pass asks for
    const Shared<OpenEventRace> race = Read(FindOpen(call, RaceKind::PvG, result.eventId, result.raceToken));
    const Event event = RunningEvent(call, result.eventId);
    const Entry entry = EntryOf(call, event->id);
    const Shared<PvGMatchmakeOpponent> rival = RivalOf(*race, result.opponentGhostId);
    call.Require(result.userCarId == race->userCarId && result.bucketId == entry->bucketId,
                 "The result is of another race");
    FinishEventRace(call, RaceKind::PvG, *event->challenge, race->userCarId, 1, result);
    if (result.failedToDownloadGhost)
        LogWarning("a ghost couldn't be fetched by player " + call.player.id.ToString());

    const bool isWon =
        IsWon(event->challenge->winConditionType, event->challenge->winConditionRequirement, result);
    const int32_t trophies = isWon ? rival->playerTrophiesForWin : rival->playerTrophiesForLose;
    ChangeScore(call, *event, *entry, trophies);
    const int32_t rivalsTrophies = isWon ? rival->opponentTrophiesForLose : rival->opponentTrophiesForWin;
    ChangeScoreOfRival(call, *event, entry->bucketId, rival->vantorId, rivalsTrophies);
    TellRival(call, *event, *rival, result.finishTime, rivalsTrophies);
    AddToHistory(call, *event, *entry, *rival, result.finishTime, trophies);
    entry->challengeInProgress = false;
    entry->challengeTime = result.finishTime;
    if (!isWon) {
        race->ghostId = rival->ghostId;
        entry->rematchToken = OpenRaceOfKind(call, RaceKind::LostToGhost, *race);
    }
    StoreGhost(call, result);

    const auto response = Make<PvGEndRaceResponse>();
    const RacePay pay = PayRace(call, event->reward, result, isWon, race->userCarId);
    pay.PutInto(*response);
    response->lootCratePrizes = pay.crate;
    response->leaderboard = LeaderboardOf(call, *event, entry->bucketId);
    response->raceHistory = HistoryOf(call, entry->bucketId);
    entry->position = PositionIn(response->leaderboard, call.player.id);
    if (entry->position <= kPlaces) call.Happened(GoalTypeEnum::PlaceInPvGEvent);
    call.SaveItem(event->id, *entry);
    response->pvgEventPlayerData = entry;
    response->pvgEvent = event;
    return response;
}

// A loss, but for an event that has ended meanwhile: its standings are fixed. Who never chose a rival loses as little as
// he could have.
Shared<PvGQuitRaceResponse> QuitRace(Call& call, const PvGQuitRaceRequest& request) {
    const Shared<OpenEventRace> race = Read(FindRaceOfKind(call, RaceKind::PvG));
    const Entry entry = EntryOf(call, request.eventId);
    if (race->eventId != request.eventId || entry->bucketId != request.bucketId) RefuseRaceThatIsOver();
    const Shared<PvGMatchmakeOpponent> rival =
        request.opponentGhostId.IsValid() ? RivalOf(*race, request.opponentGhostId)
                                          : std::ranges::max(race->opponents, {}, [](const auto& one) {
                                                return one->playerTrophiesForLose;
                                            });
    CloseRaceOfKind(call, RaceKind::PvG);
    entry->challengeInProgress = false;

    const auto response = Make<PvGQuitRaceResponse>();
    response->pvgEvent = WithId(GhostEventsOf(call), request.eventId);
    if (response->pvgEvent && call.Now() <= response->pvgEvent->endDate) {
        ChangeScore(call, *response->pvgEvent, *entry, rival->playerTrophiesForLose);
        AddToHistory(call, *response->pvgEvent, *entry, *rival, 0, rival->playerTrophiesForLose);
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
    entry->rematchToken = {};
    call.SaveItem(event->id, *entry);
    const auto response = Make<Response>();
    response->pvgEvent = event;
    response->pvgEventPlayerData = entry;
    response->raceToken = OpenRaceOfKind(call, RaceKind::PvG, race);
    return response;
}

// The try that is broken off isn't a loss. Nothing of it is kept when the payment is then refused.
template <class Response>
Shared<Response> Retry(Call& call, const PvGRetryRequest& request) {
    const auto race = Read(FindOpen(call, RaceKind::PvG, request.eventId, request.raceToken));
    call.Require(request.userCarId == race->userCarId, "Another try takes the same car");
    return Reopen<Response>(call, RunningEvent(call, request.eventId), EntryOf(call, request.eventId), *race);
}

Shared<PvGRetryResponse> RetryForGold(Call& call, const PvGRetryRequest& request) {
    const auto response = Retry<PvGRetryResponse>(call, request);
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
    const auto race = Read(FindOpen(call, RaceKind::LostToGhost, request.eventId, request.rematchToken));
    const Event event = RunningEvent(call, request.eventId);
    const Entry entry = EntryOf(call, event->id);
    call.Require(race->ghostId == request.opponentGhostId && entry->historyKey == request.historyKey,
                 "This rematch is of another race");
    if (const auto lost = call.Item<PvGRaceHistoryEntry>(request.historyKey)) {
        entry->eventTrophies -= lost->trophiesEarned;
        call.store.Do("UPDATE entrant SET trophies = ?, losses = losses - 1 WHERE event = ? AND player = ?",
                      entry->eventTrophies, event->id, call.player.id);
        call.RemoveItem<PvGRaceHistoryEntry>(request.historyKey);
    }
    race->userCarId = request.userCarId;
    CheckCar(call, event->challenge, request.userCarId);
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

// ---------------------------------------------------------------- tickets

Shared<PvGRefillTicketsResponse> Refill(Call& call, const EventTransactionRequest& request) {
    const auto response = Make<PvGRefillTicketsResponse>();
    response->pvgEventPlayerData = EntryOf(call, request.eventId);
    RefillTickets(call, *RunningEvent(call, request.eventId), *response->pvgEventPlayerData);
    call.SaveItem(request.eventId, *response->pvgEventPlayerData);
    return response;
}

Shared<AdPvGTicketResponse> TicketForAd(Call& call, const EventRequest& request) {
    const Event event = RunningEvent(call, request.eventId);
    const Entry entry = EntryOf(call, request.eventId);
    const int32_t held = LiveEventUtil::NumTicketsForEvent(*event, *entry, call.Now());
    call.Require(held < event->maxTickets, "You have all tickets");
    const auto response = Make<AdPvGTicketResponse>();
    response->rewardedAd = WatchAd(call, "PVGTicket");
    LiveEventUtil::SpendTickets(*event, *entry, -1, call.Now());
    call.SaveItem(request.eventId, *entry);
    response->eventPlayerData = entry;
    return response;
}

// ---------------------------------------------------------------- standings and prizes

Shared<PvGLeaderboardResponse> GetLeaderboard(Call& call, const PvGBucketRequest& request) {
    const Entry entry = EntryOf(call, request.eventId);
    call.Require(entry->bucketId == request.bucketId, "You aren't on this leaderboard");
    const Event event = WithId(GhostEventsOf(call), request.eventId);
    call.Require(event != nullptr, "This event is over");
    const auto response = Make<PvGLeaderboardResponse>();
    response->leaderboard = LeaderboardOf(call, *event, entry->bucketId);
    return response;
}

Shared<RaceHistoryResponse> GetRaceHistory(Call& call, const PvGBucketRequest& request) {
    const Entry entry = EntryOf(call, request.eventId);
    call.Require(entry->bucketId == request.bucketId, "You weren't in these races");
    const auto response = Make<RaceHistoryResponse>();
    response->raceHistory = HistoryOf(call, request.bucketId);
    return response;
}

// The first places, and those around the player.
Shared<ContextLeaderboard> ContextOf(const Leaderboard& entries, int32_t position) {
    constexpr int32_t kTop = 3, kAround = 2;
    const auto context = Make<ContextLeaderboard>();
    context->top = Leaderboard::New();
    context->playerZone = Leaderboard::New();
    for (int32_t i = 0; i < std::min(kTop, entries.Count()); ++i) context->top.Add(entries[i]);
    const int32_t first = std::max(position - 1 - kAround, 0);
    for (int32_t i = first; i < std::min(position + kAround, entries.Count()); ++i)
        context->playerZone.Add(entries[i]);
    context->playerZoneStart = first + 1;
    return context;
}

// By the place and by the band of trophies that the player had before the event.
Shared<PvGClaimPrizesResponse> ClaimPrizes(Call& call, const EventTransactionRequest& request) {
    const Entry entry = EntryOf(call, request.eventId);
    const Event event = WithId(GhostEventsOf(call), request.eventId);
    call.Require(event && call.Now() > event->endDate, "The event still runs");
    const Leaderboard standings = LeaderboardOf(call, *event, entry->bucketId);

    const auto response = Make<PvGClaimPrizesResponse>();
    response->eventName = event->name;
    response->finalScore = static_cast<int32_t>(entry->eventTrophies);
    response->finalPosition = PositionIn(standings, call.player.id);
    response->numEntrants = standings.Count();
    response->contextLeaderboard = ContextOf(standings, response->finalPosition);

    const int32_t band = LiveEventUtil::TrophyBandIndex(PvGConfigOf(call.GetTables()),
                                                        static_cast<int32_t>(call.player.trophies));
    Drawn drawn;
    if (band < event->rewardTrophyGroups.Count())
        if (const auto tier =
                LiveEventUtil::RewardTier(event->rewardTrophyGroups[band], response->finalPosition))
            for (const auto& reward : tier->rewards) drawn.Add(*reward);
    response->eventPrizes = call.GiveDrawn(drawn, CarReceivedSource::Event, "ghost event", response->refunds);
    const int64_t levelBefore = call.player.level;
    response->levelUpPrizes = call.GiveLevels(response->refunds);
    response->levels = static_cast<int32_t>(call.player.level - levelBefore);

    call.player.trophies = std::max<int64_t>(call.player.trophies + entry->eventTrophies, 0);
    for (const auto& race : HistoryOf(call, entry->bucketId))
        call.RemoveItem<PvGRaceHistoryEntry>(HistoryId(race->numberId));
    call.RemoveItem<PvGEventPlayerData>(event->id);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<PvGRefillTicketsResponse> DebugRefill(Call& call, const EventRequest& request) {
    const auto response = Make<PvGRefillTicketsResponse>();
    const Entry entry = response->pvgEventPlayerData = EntryOf(call, request.eventId);
    entry->numTickets = RunningEvent(call, request.eventId)->maxTickets;
    entry->lastTicketRefresh = call.Now();
    call.SaveItem(request.eventId, *entry);
    return response;
}

Shared<PvGLeaderboardUpdateResponse> DebugScore(Call& call, const PvGLeaderboardUpdateRequest& request) {
    const Event event = RunningEvent(call, request.eventId);
    const Entry entry = EntryOf(call, request.eventId);
    ChangeScore(call, *event, *entry, request.trophiesDelta);
    call.SaveItem(event->id, *entry);
    const Leaderboard standings = LeaderboardOf(call, *event, entry->bucketId);
    const auto response = Make<PvGLeaderboardUpdateResponse>();
    response->playerLeaderboardEntry = standings[PositionIn(standings, call.player.id) - 1];
    return response;
}

}  // namespace

void AddGhostEventRoutes(Routes& routes) {
    routes.Add(Api::PvGRegister, &Register);
    routes.Add(Api::PvGMatchmake, &Matchmake);
    routes.Add(Api::PvGEndRace, &EndRace);
    routes.Add(Api::PvGQuitRace, &QuitRace);
    routes.Add(Api::PvGRetryForGold, &RetryForGold);
    routes.Add(Api::PvGRetryForAd, &RetryForAd);
    routes.Add(Api::PvGRematchForGold, &RematchForGold);
    routes.Add(Api::PvGRematchForAd, &RematchForAd);
    routes.Add(Api::PvGRefillTickets, &Refill);
    routes.Add(Api::PvGTicketForAd, &TicketForAd);
    routes.Add(Api::PvGClaimPrizes, &ClaimPrizes);
    routes.Add(Api::PvGLeaderboard, &GetLeaderboard);
    routes.Add(Api::PvGRaceHistory, &GetRaceHistory);
    routes.Add(Api::DebugPvGRefillTickets, &DebugRefill);
    routes.Add(Api::DebugPvGLeaderboardUpdate, &DebugScore);
}

}  // namespace torvex::backend
