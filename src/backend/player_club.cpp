/*
 * Ties the asking player to his club: it checks whether he may act, books the points he earns and
 * fills the club parts of the sync responses. Points and prizes lie in the score table, looked up
 * by season, club and player. EarnClubPoints adds to them through call.clubs, and AddClubSeason
 * later turns the rows of finished seasons into rewards to claim. The current season is worked out
 * anew from the tables and call.Now() at each call.
 */
#include "backend/player_club.h"

#include "backend/rules/live_data.h"
#include "backend/translation.h"
#include "core/format.h"

namespace torvex::backend {

using namespace game;

ClubSeasonDates SeasonOfNow(Call& call) { return LatestClubSeason(call.GetTables(), call.Now()); }

void RequireOpenToPlayer(Call& call) {
    const Shared<LiveConfigVars> config = LiveConfigOf(call.GetTables());
    call.Require(config->ClubsEnabledBool(), "Clubs are closed");
    const int32_t level = config->ClubsCohortLevelInt();
    call.Require(call.player.level >= level, Format("Clubs open at level {0}", level));
}

// The id has to be valid as well as equal: a player without a club has an invalid club id, which
// an invalid id from the request could match. value() throws if the club can't be found, so
// membership must imply that the club exists.
ClubNow OwnClub(Call& call, const Guid& id) {
    call.Require(id.IsValid() && call.clubs.ClubOf(call.player.id) == id, "You aren't in this club");
    return call.clubs.Find(id, call.Now()).value();
}

void RequireOwner(Call& call, const ClubNow& club) {
    call.Require(club.club->ownerId == call.player.id, "Only the club's owner can do this");
}

// Claimed rows come back too, so a caller who wants open prizes has to filter them out. The
// numbers given to row follow the order of the SELECT's columns.
std::vector<ClubScore> ClubScoresWithPrize(Call& call) {
    std::vector<ClubScore> scores;
    call.store.Each(
        "SELECT season, club, points, prize FROM score WHERE player = ? AND prize <> 0 AND points >= ? ORDER "
        "BY season",
        [&](const Row& row) {
            scores.push_back({ClubSeasonNumbered(call.GetTables(), static_cast<int32_t>(row.Number(0))),
                              row.Id(1), row.Number(2), static_cast<ClubPrize>(row.Number(3))});
        },
        call.player.id, call.GetTables().Number("Clubs", "pointsForPrize"));
    return scores;
}

void SetClubPrize(Call& call, const ClubScore& score, ClubPrize prize) {
    call.store.Do("UPDATE score SET prize = ? WHERE season = ? AND club = ? AND player = ?",
                  static_cast<int32_t>(prize), score.season.number, score.club, call.player.id);
}

// Callers show the returned number, not the one they passed in: 30 points between two seasons give
// 0, and no row is touched.
int32_t EarnClubPoints(Call& call, int32_t points) {
    if (points <= 0 || !SeasonOfNow(call).IsRunning(call.Now())) return 0;
    const Guid club = call.clubs.ClubOf(call.player.id);
    if (!club.IsValid()) return 0;
    call.clubs.AddPoints(call.player.id, club, points, call.Now(), call.token->deviceId);
    return points;
}

Shared<ClubPlayerDataObject> ClubPlayerDataOf(Call& call) {
    const Guid club = call.clubs.ClubOf(call.player.id);
    if (!club.IsValid()) return nullptr;
    const auto data = Make<ClubPlayerDataObject>();
    data->vantorId = call.player.id;
    data->clubId = club;
    // Before his first points of a season there may be no row, and clubPoints then keeps its
    // initial value.
    call.store.One(
        "SELECT points FROM score WHERE season = ? AND club = ? AND player = ?",
        [&](const Row& row) { data->clubPoints = static_cast<int32_t>(row.Number(0)); },
        SeasonOfNow(call).number, club, call.player.id);
    return data;
}

void AddClub(Call& call, SyncResponse& response) {
    response.clubPlayerData = ClubPlayerDataOf(call);
    if (!response.clubPlayerData) return;
    if (const auto club = call.clubs.Find(response.clubPlayerData->clubId, call.Now()))
        response.club = club->club;
}

void AddClubSeason(Call& call, SyncEventsResponse& response) {
    const Tables& tables = call.GetTables();
    response.clubSeason = ClubSeasonRecord(tables, LatestClubSeason(tables, call.Now()), call.Now());
    Translate(call, "ClubSeasonNames", response.clubSeason->name);

    response.clubSeasonRewards = List<Shared<ClubSeasonReward>>::New();
    for (const auto& [season, club, points, prize] : ClubScoresWithPrize(call)) {
        // A prize can be claimed from the moment of awarding on, not from the season's end.
        if (prize == ClubPrize::Claimed || call.Now() < season.awarded) continue;
        const ClubResult result = call.clubs.ResultOf(club, season, call.Now());
        const auto reward = Make<ClubSeasonReward>();
        reward->eventId = season.id;
        reward->clubId = club;
        reward->score = result.points;
        // The response counts from one lower than ResultOf: place 3 is sent as position 2, while
        // PrizesOfPlace below gets the 3.
        reward->position = result.place - 1;
        reward->rewards = List<Shared<LiveEventReward>>::New();
        for (const auto& one : PrizesOfPlace(*ClubSeasonRecord(tables, season, call.Now()), result.place))
            reward->rewards.Add(one);
        response.clubSeasonRewards.Add(reward);
    }
}

}  // namespace torvex::backend
