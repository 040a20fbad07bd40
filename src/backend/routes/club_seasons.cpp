// The seasons of the clubs: standings and prizes.
#include "backend/player_club.h"
#include "backend/routes.h"
#include "game/data/api/clubs.h"
#include "game/data/api/live_events.h"

namespace torvex::backend {
namespace {

using namespace game;

// ---------------------------------------------------------------- standings

using Entries = List<Shared<TXGlobalLeaderboardClubEntry>>;

// Places from 1, the last one included.
Entries EntriesOf(const ClubBoard& board, const ClubSeasonDates& season, int32_t first, int32_t last) {
    const auto entries = Entries::New();
    // The end is cut to the length of the board, and a first place beyond it gives an empty list.
    // Places start at 1 and the vector at 0, hence the subtraction; first must therefore be at
    // least 1.
    for (int32_t place = first; place <= std::min(last, static_cast<int32_t>(board.clubs.size())); ++place) {
        const TXClub& club = *board.clubs[static_cast<size_t>(place) - 1].club;
        const auto entry = Make<TXGlobalLeaderboardClubEntry>();
        entry->seasonId = season.id;
        entry->clubId = club.clubId;
        entry->score = club.clubPointsTotal;
        entry->clubName = club.name;
        entry->backgroundName = club.backgroundName;
        entry->backgroundColor = club.backgroundColor;
        entry->iconName = club.iconName;
        entry->iconColor = club.iconColor;
        entry->hidden = club.hidden;
        entries.Add(entry);
    }
    return entries;
}

// The leading clubs, and those around one club. No club is in both: the game puts one behind the other.
struct BoardParts {
    Entries top, around;
    int32_t firstAround = 0;  // its place
};

BoardParts PartsOf(const ClubBoard& board, const ClubSeasonDates& season, const Guid& club, int32_t count) {
    const int32_t place = board.PlaceOf(club);
    BoardParts parts;
    parts.top = EntriesOf(board, season, 1, count);
    // With a count of 10, a club in place 25 gets the places 20 to 30 around it. In place 13 the
    // part would start at 8, inside the top, so it starts at 11 and runs to 18. In place 3 it
    // would run from 11 to 8 and stays empty, though firstAround is still 11.
    parts.firstAround = std::max(place - count / 2, count + 1);
    parts.around = EntriesOf(board, season, parts.firstAround, place + count / 2);
    return parts;
}

const ClubBoard& BoardOfRunningSeason(Call& call, const Guid& seasonId) {
    const ClubSeasonDates season = SeasonOfNow(call);
    // Any season but the current one is refused, so an old id can't be answered with the current
    // standings.
    call.Require(season.id == seasonId, "This season is over");
    // The board belongs to call.clubs and is handed on by reference, not copied.
    return call.clubs.BoardOf(season, call.Now());
}

Shared<GlobalClubLeaderboardsResponse> GetLeaderboard(Call& call, const ClubLeaderboardRequest& request) {
    const ClubBoard& board = BoardOfRunningSeason(call, request.seasonId);
    // The client chooses the range, so it is held between 1 and 100: 0 becomes 1 and 500 becomes
    // 100. This bounds the size of the answer.
    const BoardParts parts =
        PartsOf(board, SeasonOfNow(call), request.clubId, std::clamp(request.range, 1, 100));
    const auto response = Make<GlobalClubLeaderboardsResponse>();
    response->top = parts.top;
    response->entries = parts.around;
    response->firstEntryRank = parts.firstAround;
    return response;
}

Shared<GlobalClubLeaderboardsRankResponse> GetRank(Call& call, const ClubRankRequest& request) {
    const auto response = Make<GlobalClubLeaderboardsRankResponse>();
    response->rank = BoardOfRunningSeason(call, request.seasonId).PlaceOf(request.clubId);
    return response;
}

// ---------------------------------------------------------------- prizes

Shared<ClubSeasonClaimRewardsResponse> ClaimRewards(Call& call, const EventTransactionRequest& request) {
    constexpr int32_t kShownClubs = 10;
    const Tables& tables = call.GetTables();
    const std::vector<ClubScore> scores = ClubScoresWithPrize(call);
    // The list holds the player's seasons that have a prize, and the event's id in the request is
    // the season's id.
    const auto score =
        std::ranges::find(scores, request.eventId, [](const ClubScore& one) { return one.season.id; });
    call.Require(score != scores.end(), "You have earned no prize in this season");
    // The season's end isn't enough: its places are used from the moment of awarding on.
    call.Require(score->season.awarded <= call.Now(), "The season's prizes are being worked out");
    const ClubBoard& board = call.clubs.BoardOf(score->season, call.Now());
    const ClubResult result = call.clubs.ResultOf(score->club, score->season, call.Now());

    const auto response = Make<ClubSeasonClaimRewardsResponse>();
    response->finalScore = static_cast<int32_t>(result.points);
    // This position counts from 0 while places count from 1, so the winning club gets 0. The
    // player's rank below counts from 1.
    response->finalPosition = result.place - 1;
    response->seasonNumber = score->season.number;
    response->points = score->points;
    // One more than the number of better scores, so equal scores share a rank: with 900, 700, 700
    // and 400, both players with 700 are second and the last is fourth.
    response->rank =
        1 + std::ranges::count_if(result.scores, [&](int64_t others) { return others > score->points; });
    const BoardParts parts = PartsOf(board, score->season, score->club, kShownClubs);
    response->contextLeaderboard = Make<SeasonContextLeaderboard>();
    response->contextLeaderboard->top = parts.top;
    response->contextLeaderboard->playerZone = parts.around;
    response->contextLeaderboard->playerZoneStart = parts.firstAround;

    // A repeated claim still gets the complete standings, but it returns before anything is given.
    response->alreadyClaimed = score->prize == ClubPrize::Claimed;
    if (response->alreadyClaimed) return response;
    // From here on the prize counts as claimed, so the steps below run once for each of the
    // player's seasons.
    SetClubPrize(call, *score, ClubPrize::Claimed);
    Drawn drawn;
    // The prizes are looked up by the place that counts from 1, not by the finalPosition sent to
    // the game.
    for (const auto& reward :
         PrizesOfPlace(*ClubSeasonRecord(tables, score->season, call.Now()), result.place))
        drawn.Add(*reward);
    // The refunds are collected in the response, and the call for the levels below is handed the
    // same list.
    response->eventRewards =
        call.GiveDrawn(drawn, CarReceivedSource::Event, "club season", response->refunds);
    // Comes after the prizes, so that whatever they added to the player is already there.
    std::tie(response->levelUpRewards, response->levels) = call.GiveLevels(response->refunds);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<ClubUpdatePlayerPointsResponse> ChangePoints(Call& call, const ChangeClubPointsRequest& request) {
    const auto before = ClubPlayerDataOf(call);
    call.Require(before != nullptr, "You are in no club");
    // A loss is limited to the points the player has: with 300 points, a change of -500 becomes
    // -300 and leaves 0. A gain is limited to a million for each request.
    call.clubs.AddPoints(call.player.id, before->clubId,
                         std::clamp<int64_t>(request.points, -before->clubPoints, 1'000'000), call.Now(),
                         call.token->deviceId);
    const auto response = Make<ClubUpdatePlayerPointsResponse>();
    // Read again, since the data fetched above is from before the change.
    response->clubPlayerData = ClubPlayerDataOf(call);
    return response;
}

// As if somebody had scored the difference and left.
Shared<GlobalClubLeaderboardsUpdateResponse> SetScore(Call& call, const SetClubScoreRequest& request) {
    // Called for its check of the season; the board itself isn't needed.
    BoardOfRunningSeason(call, request.seasonId);
    const auto club = call.clubs.Find(request.clubId, call.Now());
    if (!club) Refuse(404, "There is no such club");
    const int64_t score = std::clamp<int64_t>(request.score, 0, 1'000'000'000);
    // Points are added, not set, so the difference is passed: from 1,200 to 1,000 it is -200. The
    // empty id means that no player is credited with it.
    call.clubs.AddPoints(Guid(), request.clubId, score - club->club->clubPointsTotal, call.Now());
    // Boards that were built before the change would go on showing the old score.
    call.clubs.ForgetBoards();
    return Make<GlobalClubLeaderboardsUpdateResponse>();
}

}  // namespace

void AddClubSeasonRoutes(Routes& routes) {
    routes.Add(Api::GetClubLeaderboard, &GetLeaderboard);
    routes.Add(Api::GetClubRank, &GetRank);
    routes.Add(Api::ClaimClubSeasonRewards, &ClaimRewards);
    routes.Add(Api::DebugChangeClubPoints, &ChangePoints);
    routes.Add(Api::DebugSetClubScore, &SetScore);
}

}  // namespace torvex::backend
