// Joining and leaving a club, removing a member, and reports of clubs and members.
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/rules/live_data.h"
#include "game/data/api/clubs.h"

namespace torvex::backend {
namespace {

using namespace game;

void RequireCountedPrizes(Call& call) {
    // Leave and Kick ask for this, so nobody departs through them while the prizes are being
    // worked out. Joining isn't held up by it.
    call.Require(!SeasonOfNow(call).IsAwarding(call.Now()), "The season's prizes are being worked out");
}

ClubJoinResult TryToJoin(Call& call, const std::optional<ClubNow>& club) {
    const Guid own = call.clubs.ClubOf(call.player.id);
    if (!club) return ClubJoinResult::Fail;
    // Comes before the test for another club, so asking again to join one's own club succeeds and
    // doesn't join a second time.
    if (own == club->club->clubId) return ClubJoinResult::Success;
    if (own.IsValid()) return ClubJoinResult::AlreadyJoinedAnother;
    if (club->club->joinType == ClubJoinType::InviteOnly) return ClubJoinResult::CriteriaFail;
    // Counts the members whose isSimulated is false, that is, the real players.
    const auto players = std::ranges::count(club->members, false, &ClubMemberNow::isSimulated);
    const bool isSimulated = club->isSimulated;  // newcomers make room, the members of simulated clubs don't
    // With a limit of 20, a club of 15 players and 5 simulated members still has room, because
    // only the 15 count. A simulated club with 20 members is full, whoever they are.
    if ((isSimulated ? std::ssize(club->members) : players) >= call.clubs.MostMembers())
        return ClubJoinResult::Full;
    call.clubs.Join(call.player.id, club->club->clubId, call.Now());
    return ClubJoinResult::Success;
}

Shared<JoinClubResponse> Join(Call& call, const ClubRequest& request) {
    RequireOpenToPlayer(call);
    const auto response = Make<JoinClubResponse>();
    response->result = TryToJoin(call, call.clubs.Find(request.clubId, call.Now()));
    // Looked up again after the attempt, so that a newcomer is counted in. For an unknown club the
    // response carries the failed result and no club.
    if (const auto club = call.clubs.Find(request.clubId, call.Now())) response->club = club->club;
    return response;
}

Shared<LeaveClubResponse> Leave(Call& call, const ClubRequest& request) {
    const auto response = Make<LeaveClubResponse>();
    // Looked up while the player is still a member, since after Leave it is no longer their own
    // club.
    response->club = OwnClub(call, request.clubId).club;
    RequireCountedPrizes(call);
    call.clubs.Leave(call.player.id, call.Now());
    return response;
}

Shared<KickMemberResponse> Kick(Call& call, const KickMemberRequest& request) {
    const ClubNow club = OwnClub(call, request.clubId);
    RequireOwner(call, club);
    RequireCountedPrizes(call);
    const ClubSeasonDates season = SeasonOfNow(call);
    const double closed = ClubsConfigOf(call.GetTables())->seasonEndKickPreventionSeconds;
    // Applies while a season is running. If it ends at 12:00 and the setting is 3600 seconds,
    // members can be removed until just before 11:00. The time of the awarding is covered by
    // RequireCountedPrizes above.
    call.Require(!season.IsRunning(call.Now()) || call.Now() < season.end.AddSeconds(-closed),
                 "Nobody can be removed so shortly before a season's end");
    const ClubMemberNow* member = club.Find(request.vantorId);
    // The owner can't be removed this way either, even though they are found among the members.
    call.Require(member && member->id != call.player.id, "This driver isn't in your club");

    // A simulated member is taken out of the given club by its own call. A player leaves through
    // the same call as in Leave, but with the member's id and not the caller's.
    if (member->isSimulated)
        call.clubs.RemoveSimulated(club, member->id, call.Now());
    else
        call.clubs.Leave(member->id, call.Now());
    const auto response = Make<KickMemberResponse>();
    // Read afresh, because the club above was fetched before the removal.
    response->club = OwnClub(call, request.clubId).club;
    return response;
}

// No button asks for these three: clubs are open, and the longest-serving member inherits.
constexpr const char* kNoRanks = "A club has no other ranks than its owner";

// Refuse doesn't return, which is why these functions have no return statement.
Shared<PromoteMemberResponse> Promote(Call&, const PromoteMemberRequest&) { Refuse(409, kNoRanks); }
Shared<DemoteMemberResponse> Demote(Call&, const DemoteMemberRequest&) { Refuse(409, kNoRanks); }
Shared<InvitePlayerResponse> Invite(Call&, const InvitePlayerRequest&) {
    Refuse(409, "Clubs need no invitations");
}

// Every player counts once. Nothing follows by itself: whoever looks after the game reads the reports.
template <class Report, class Reason>
Shared<Report> StoreReport(Call& call, const char* insert, const char* count, const Guid& reported,
                           Reason reason, int32_t& timesReported) {
    // The values are bound in the order of the columns: what is reported, the reporter, the
    // reason, the time. Counting each player once rests on a unique key over the first two, as OR
    // REPLACE overwrites a row only where a key clashes.
    call.store.Do(insert, reported, call.player.id, static_cast<int32_t>(reason), call.Now().Ticks());
    // Counted after the insert, so this report is included and the first one gives 1.
    call.store.One(
        count, [&](const Row& row) { timesReported = static_cast<int32_t>(row.Number(0)); }, reported);
    const auto report = Make<Report>();
    report->reporter = call.player.id;
    report->ReasonReported = reason;
    return report;
}

Shared<ClubReportResponse> Report(Call& call, const ReportClubRequest& request) {
    // Checked before anything is stored, so no report is kept for a club that doesn't exist.
    if (!call.clubs.Find(request.clubId, call.Now())) Refuse(404, "There is no such club");
    const auto response = Make<ClubReportResponse>();
    response->clubId = request.clubId;
    response->clubReport = StoreReport<ClubReport>(
        call, "INSERT OR REPLACE INTO clubReport (club, player, reason, time) VALUES (?, ?, ?, ?)",
        "SELECT count(*) FROM clubReport WHERE club = ?", request.clubId, request.reasonReported,
        response->timesReported);
    return response;
}

Shared<PlayerReportResponse> ReportMember(Call& call, const ReportPlayerRequest& request) {
    const auto self = ClubPlayerDataOf(call);
    // The order matters: a player without a club has no data to read the club's id from, so that
    // is tested first. Reporting oneself is refused with the same message.
    call.Require(
        self && request.playerId != call.player.id && OwnClub(call, self->clubId).Find(request.playerId),
        "This driver isn't in your club");
    const auto response = Make<PlayerReportResponse>();
    response->playerId = request.playerId;
    response->playerReport = StoreReport<PlayerReport>(
        call, "INSERT OR REPLACE INTO playerReport (reported, player, reason, time) VALUES (?, ?, ?, ?)",
        "SELECT count(*) FROM playerReport WHERE reported = ?", request.playerId, request.reasonReported,
        response->timesReported);
    return response;
}

}  // namespace

void AddClubMemberRoutes(Routes& routes) {
    routes.Add(Api::JoinClub, &Join);
    routes.Add(Api::LeaveClub, &Leave);
    routes.Add(Api::KickMember, &Kick);
    routes.Add(Api::PromoteMember, &Promote);
    routes.Add(Api::DemoteMember, &Demote);
    routes.Add(Api::InvitePlayer, &Invite);
    routes.Add(Api::ReportClub, &Report);
    routes.Add(Api::ReportPlayer, &ReportMember);
}

}  // namespace torvex::backend
