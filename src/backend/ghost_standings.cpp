/*
 * Keeps the trophies of a ghost event and ranks the players of a bucket by them. The entrant table
 * holds the scores that count, since races of others change them too, and the player's stored
 * entry carries a copy. GhostEntryOf therefore refreshes that copy before ChangeScore reckons from
 * it. For real players a row holds the whole score, for simulated ones just the difference that
 * LeaderboardOf adds to their simulated score.
 */
#include "backend/ghost_standings.h"

#include "backend/ghost_history.h"
#include "backend/player_club.h"
#include "backend/rules/live_events.h"
#include "backend/rules/schedule.h"
#include "backend/rules/simulated_players.h"

namespace torvex::backend {

using namespace game;

Shared<PvGEvent> RunningGhostEvent(Call& call, const Guid& id) {
    return Running(call, GhostEventsOf(call), id);
}

namespace {

// A negative number: with 50 as the most that can be lost, the floor is -50.
int64_t LeastTrophies(const Call& call) { return -PvGConfigOf(call.GetTables())->maxLoseTrophiesPerEvent; }

}  // namespace

// The real players come first in a bucket, and simulated ones take the places left. Of a simulated player the table only
// has what races against real ones have changed.
GhostLeaderboard LeaderboardOf(Call& call, const PvGEvent& event, const Guid& bucket) {
    const auto rows = GhostLeaderboard::New();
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
    // Accounts that only enter would push others down, and take the places of simulated players.
    std::erase_if(rows.All(), [&](const auto& row) {
        return row->numWins + row->numLosses == 0 && row->vantorId != call.player.id &&
               Player::Load(call.store, row->vantorId);
    });
    const int64_t least = LeastTrophies(call);
    const auto entries = GhostLeaderboard::New();
    std::unordered_map<Guid, int64_t> changes;
    std::set<std::string> names;
    for (const Shared<PvGLeaderboardEntry>& row : rows) {
        const auto player = Player::Load(call.store, row->vantorId);
        if (!player) {
            changes[row->vantorId] = row->eventScore;
            continue;
        }
        names.insert(player->Name());
        row->socialName = player->Name();
        row->socialId = player->SocialId(call.store);
        entries.Add(row);
    }
    // With a size of 50 and 12 real players, 38 simulated ones are asked for. FindBucket lets in
    // more accounts than the size, so the difference can fall below zero and is held at 0.
    for (const auto& simulated : SimulatedEntrants(
             event, bucket, std::max(event.bucketSize - entries.Count(), 0), call.Now(), names)) {
        // A simulated player without a row gets a difference of 0 from the map. The floor is
        // applied here because ChangeScoreOfRival stores the difference without one.
        simulated->eventScore = std::max(simulated->eventScore + changes[simulated->vantorId], least);
        entries.Add(simulated);
    }
    for (const Shared<PvGLeaderboardEntry>& entry : entries) AddClubBeside(call, *entry);
    // Entries with a score come before those without, even when the score is negative. The sort is
    // stable, so on a tie the real players, who were added first, stay ahead of simulated ones.
    std::ranges::stable_sort(entries, std::greater(), [](const Shared<PvGLeaderboardEntry>& entry) {
        return std::pair(entry->HasScore(), entry->eventScore);
    });
    return entries;
}

// A player who isn't in the list gets the last place, which is 0 in an empty one.
int32_t PositionIn(const GhostLeaderboard& entries, const Guid& player) {
    for (int i = 0; i < entries.Count(); ++i)
        if (entries[i]->vantorId == player) return i + 1;
    return entries.Count();
}

// Accounts that only entered count less than those that have raced. With a size of 50, a bucket of
// 30 racers among 70 entrants has room; one with 50 racers or with 100 entrants has none. If all
// are full, the id is made from their number, so after three buckets it is that of "bucket 3".
// Nothing is stored here.
Guid FindBucket(Call& call, const PvGEvent& event) {
    Guid bucket;
    int64_t buckets = 0;
    call.store.Each(
        "SELECT bucket, count(*), sum(wins + losses > 0) FROM entrant WHERE event = ? AND player IN (SELECT "
        "id "
        "FROM player) GROUP BY bucket",
        [&](const Row& row) {
            ++buckets;
            const bool hasRoom = row.Number(2) < event.bucketSize && row.Number(1) < 2 * event.bucketSize;
            if (hasRoom && !bucket.IsValid()) bucket = row.Id(0);
        },
        event.id);
    return bucket.IsValid()
               ? bucket
               : IdOf("bucket " + std::to_string(buckets) + event.id.ToString(), event.startDate);
}

Shared<PvGEventPlayerData> GhostEntryOf(Call& call, const Guid& eventId) {
    const auto entry = EntryIn<PvGEventPlayerData>(call, eventId);
    call.store.One(
        "SELECT trophies FROM entrant WHERE event = ? AND player = ?",
        [&](const Row& row) { entry->eventTrophies = row.Number(0); }, eventId, call.player.id);
    return entry;
}

int32_t ChangeScore(Call& call, const PvGEvent& event, PvGEventPlayerData& entry, int32_t trophies) {
    const int64_t before = entry.eventTrophies;
    // Starts from the entry's own trophies and writes the sum as a whole, so an entry that wasn't
    // refreshed would undo what others changed. With a floor of -50, a loss of 40 at -30 ends at
    // -50 and gives -20. Who is below the floor already isn't lifted to it by a loss.
    entry.eventTrophies = std::max(before + trophies, std::min(LeastTrophies(call), before));
    call.store.Do(
        "UPDATE entrant SET trophies = ?, wins = wins + ?, losses = losses + ? WHERE event = ? AND player = "
        "?",
        entry.eventTrophies, trophies > 0 ? 1 : 0, trophies < 0 ? 1 : 0, event.id, call.player.id);
    return static_cast<int32_t>(entry.eventTrophies - before);
}

int32_t ChangeScoreOfRival(Call& call, const PvGEvent& event, const Guid& bucket, const Guid& rival,
                           int32_t trophies) {
    const bool isPlayer = Player::Load(call.store, rival).has_value();
    int64_t before = 0;
    const bool isKnown = call.store.One(
        "SELECT trophies FROM entrant WHERE event = ? AND player = ?",
        [&](const Row& row) { before = row.Number(0); }, event.id, rival);
    // A simulated rival's number is a difference, for which the floor of a score has no meaning: a
    // first loss of 15 is stored as -15.
    const int64_t after =
        isPlayer ? std::max(before + trophies, std::min(LeastTrophies(call), before)) : before + trophies;
    if (isKnown)
        call.store.Do("UPDATE entrant SET trophies = ? WHERE event = ? AND player = ?", after, event.id,
                      rival);
    else if (!isPlayer)  // of a simulated one only the difference is stored
        call.store.Do(
            "INSERT INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, ?, 0, 0)",
            event.id, rival, bucket, after);
    return static_cast<int32_t>(after - before);
}

void GiveUpGhostRace(Call& call) {
    const std::optional<StoredRace> stored = TryFindRaceOfKind(call, RaceKind::PvG);
    if (!stored) return;
    // Closed before the checks below, so that no race stays open when the entry is missing or
    // settled.
    CloseRaceOfKind(call, RaceKind::PvG);
    const Shared<OpenEventRace> race = Read(*stored);
    const auto entry = call.Item<PvGEventPlayerData>(race->eventId);
    if (!entry || entry->eventVersion == kSettled) return;
    const Shared<PvGEventPlayerData> state = GhostEntryOf(call, race->eventId);
    state->challengeInProgress = false;
    const Shared<PvGEvent> event = WithId(GhostEventsOf(call), race->eventId);
    if (event && call.Now() <= event->endDate && !race->opponents.IsEmpty()) {
        // Losses are negative, so the greatest is the mildest: of -8, -12 and -20 it is -8. The
        // list mustn't be empty here, which the condition above sees to.
        const auto cheapest = std::ranges::max(
            race->opponents, {}, [](const auto& rival) { return rival->playerTrophiesForLose; });
        const int32_t lost = ChangeScore(call, *event, *state, cheapest->playerTrophiesForLose);
        AddToHistory(call, *event, *state, *cheapest, 0, lost);
    }
    // Saved last, as ChangeScore and AddToHistory both change the state. When the event is over,
    // only the cleared flag and the refreshed trophies are written.
    call.SaveItem(race->eventId, *state);
}

}  // namespace torvex::backend
