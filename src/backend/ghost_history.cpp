/*
 * Keeps a player's ghost races as numbered items, in one rising series for all his buckets, and
 * picks those of a bucket when they are read. AddToHistory writes for whoever is the call's
 * player, so TellRival puts the rival in that place for a moment to write the same race from his
 * side.
 */
#include "backend/ghost_history.h"

#include "core/format.h"
#include "game/data/events/pvg_event.h"

namespace torvex::backend {

using namespace game;

namespace {

// Padded with zeros, 9 becomes 00000009 and 10 becomes 00000010, so the order of the texts is that
// of the numbers. AddToHistory relies on it when it takes the last item as the newest.
ItemId HistoryId(int32_t number) { return Format("{0:D8}", number); }

}  // namespace

List<Shared<PvGRaceHistoryEntry>> HistoryOf(Call& call, const Guid& bucket) {
    auto races = call.Items<PvGRaceHistoryEntry>();
    std::erase_if(races.All(), [&](const auto& race) { return race->bucketId != bucket; });
    std::ranges::reverse(races);
    return races;
}

void AddToHistory(Call& call, const PvGEvent& event, PvGEventPlayerData& entry,
                  const PvGMatchmakeOpponent& rival, float seconds, int32_t trophies, bool wasAway) {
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
    // Only set in memory: the caller has to save the entry afterwards.
    entry.historyKey = HistoryId(race->numberId).text;
}

void TellRival(Call& call, const PvGEvent& event, const PvGMatchmakeOpponent& rival, float seconds,
               int32_t trophies) {
    const std::optional<Player> owner = Player::Load(call.store, rival.vantorId);
    PvGEventPlayerData entry;
    const bool hasEntered =
        owner && call.store.One(
                     "SELECT bucket FROM entrant WHERE event = ? AND player = ?",
                     [&](const Row& row) { entry.bucketId = row.Id(0); }, event.id, rival.vantorId);
    if (!hasEntered) return;
    // Filled before the exchange below, while call.player is still the one who raced. The sides
    // are swapped: his time becomes the opponent's, and the ghost's time the rival's own.
    PvGMatchmakeOpponent challenger;
    challenger.vantorId = call.player.id;
    challenger.socialName = call.player.Name();
    challenger.socialId = call.player.SocialId(call.store);
    challenger.finishTime = seconds;
    const Player player = std::exchange(call.player, *owner);
    try {
        AddToHistory(call, event, entry, challenger, rival.finishTime, trophies, true);
    } catch (const JsonError&) {  // one of the rival's own records; his next request sees to it
    }
    call.player = player;
}

void ForgetHistory(Call& call, const Guid& bucket) {
    for (const auto& race : HistoryOf(call, bucket))
        call.RemoveItem<PvGRaceHistoryEntry>(HistoryId(race->numberId));
}

}  // namespace torvex::backend
