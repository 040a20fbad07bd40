#include "backend/ghost_standings.h"

#include "backend/player_club.h"
#include "backend/rules/live_events.h"
#include "backend/rules/schedule.h"
#include "backend/rules/simulated_players.h"

namespace torvex::backend {

using namespace game;

Shared<PvGEvent> RunningGhostEvent(Call& call, const Guid& id) {
    return Running(call, GhostEventsOf(call), id);
}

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
    const auto entries = GhostLeaderboard::New();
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

int32_t PositionIn(const GhostLeaderboard& entries, const Guid& player) {
    for (int i = 0; i < entries.Count(); ++i)
        if (entries[i]->vantorId == player) return i + 1;
    return entries.Count();
}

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

Shared<PvGEventPlayerData> GhostEntryOf(Call& call, const Guid& eventId) {
    const auto entry = EntryIn<PvGEventPlayerData>(call, eventId);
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

void ChangeScoreOfRival(Call& call, const PvGEvent& event, const Guid& bucket, const Guid& rival,
                        int32_t trophies) {
    call.store.Do("UPDATE entrant SET trophies = trophies + ? WHERE event = ? AND player = ?", trophies,
                  event.id, rival);
    if (call.store.Changes() > 0 || Player::Load(call.store, rival)) return;
    call.store.Do(
        "INSERT INTO entrant (event, player, bucket, trophies, wins, losses) VALUES (?, ?, ?, ?, 0, 0)",
        event.id, rival, bucket, trophies);
}

}  // namespace torvex::backend
