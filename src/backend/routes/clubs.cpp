// Clubs: finding, founding, joining and running one, and the standings and prizes of their seasons.
#include "backend/economy.h"
#include "backend/player_club.h"
#include "backend/routes.h"
#include "backend/rules/club_search.h"
#include "backend/rules/live_data.h"
#include "core/format.h"
#include "core/text.h"

namespace torvex::backend {
namespace {

using namespace game;
using backend::Currency;

ClubSeasonDates SeasonOfNow(Call& call) { return LatestClubSeason(call.GetTables(), call.Now()); }

void RequireOpenToPlayer(Call& call) {
    const Shared<LiveConfigVars> config = LiveConfigOf(call.GetTables());
    call.Require(config->ClubsEnabledBool(), "Clubs are closed");
    const int32_t level = config->ClubsCohortLevelInt();
    call.Require(call.player.level >= level, Format("Clubs open at level {0}", level));
}

ClubNow OwnClub(Call& call, const Guid& id) {
    call.Require(id.IsValid() && call.clubs.ClubOf(call.player.id) == id, "You aren't in this club");
    return call.clubs.Find(id, call.Now()).value();
}

void RequireOwner(Call& call, const ClubNow& club) {
    call.Require(club.club->ownerId == call.player.id, "Only the club's owner can do this");
}

void RequireCountedPrizes(Call& call) {
    call.Require(!SeasonOfNow(call).IsAwarding(call.Now()), "The season's prizes are being worked out");
}

// ---------------------------------------------------------------- finding one

Shared<SearchClubsResponse> Search(Call& call, const SearchClubsRequest& request) {
    const auto response = Make<SearchClubsResponse>();
    try {
        response->clubs = List<Shared<TXClub>>(
            FindClubs(call.clubs.BoardOf(SeasonOfNow(call), call.Now()), request, call.clubs.MostMembers()));
    } catch (const Error& error) {
        Refuse(400, error.what());
    }
    return response;
}

Shared<SearchClubByIdResponse> GetClub(Call& call, const ClubRequest& request) {
    const auto response = Make<SearchClubByIdResponse>();
    if (const auto found = call.clubs.Find(request.clubId, call.Now())) response->club = found->club;
    return response;
}

// ---------------------------------------------------------------- founding and changing one

// Others see these texts in labels that know tags.
void CheckText(const std::string& text, size_t longest, bool allowsLines) {
    size_t length = 0;
    try {
        for (std::string_view rest = text; !rest.empty(); ++length) {
            const char32_t character = TakeCharacter(rest);
            const bool isControl = character < ' ' || (character >= 0x7f && character < 0xa0);
            if ((isControl && !(allowsLines && character == '\n')) || character == '<' || character == '>')
                Refuse(400, "The text has a character that nobody can read");
        }
    } catch (const FormatError&) {
        Refuse(400, "The text can't be read");
    }
    if (length > longest) Refuse(400, Format("The text is longer than {0} characters", longest));
}

std::string CheckPicture(const std::string& name) {
    constexpr size_t kLongest = 64;
    const bool isName =
        std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
    if (name.empty() || name.size() > kLongest || !isName) Refuse(400, "There is no such badge");
    return name;
}

Shared<ColorDto> CheckColour(const Shared<ColorDto>& colour) {
    if (!colour) Refuse(400, "The badge has no colour");
    const auto within = [](float value) { return value > 0 ? std::min(value, 1.0f) : 0; };
    return Make<ColorDto>(Colour{within(colour->r), within(colour->g), within(colour->b), 1});
}

// What its owner decides. The rest of the request is the server's own business.
void Fill(TXClub& club, const ClubDetails& details) {
    constexpr size_t kLongestName = 40, kLongestDescription = 300;
    if (!club.nameAndDescLocked) {
        CheckText(details.name, kLongestName, false);
        CheckText(details.description, kLongestDescription, true);
        if (details.name.find_first_not_of(' ') == std::string::npos) Refuse(400, "A club needs a name");
        club.name = details.name;
        club.description = details.description;
    }
    CheckText(details.locale, 8, false);
    club.locale = details.locale;
    club.joinType = details.joinType == ClubJoinType::None ? ClubJoinType::Open : details.joinType;
    club.backgroundName = CheckPicture(details.backgroundName);
    club.backgroundColor = CheckColour(details.backgroundColor);
    club.iconName = CheckPicture(details.iconName);
    club.iconColor = CheckColour(details.iconColor);
}

// Both results have the same members for bad words.
template <class Result>
Result CheckWords(Call& call, const TXClub& club) {
    if (call.GetTables().HasBadWords(club.name.value_or(""))) return Result::ProfanityFailName;
    if (call.GetTables().HasBadWords(club.description.value_or(""))) return Result::ProfanityFailDesc;
    return Result::Success;
}

Shared<CreateClubResponse> Create(Call& call, const CreateClubRequest& request) {
    RequireOpenToPlayer(call);
    call.Require(!call.clubs.ClubOf(call.player.id).IsValid(), "You are in a club already");
    call.Require(CurrencyOfKey(request.currencyType) == Currency::Gold, "A club costs gold");

    const auto club = Make<TXClub>();
    Fill(*club, request.club);
    club->clubId = Guid::Random();
    club->ownerId = call.player.id;
    const auto response = Make<CreateClubResponse>();
    response->result = CheckWords<ClubCreationResult>(call, *club);
    if (response->result != ClubCreationResult::Success) return response;

    call.Pay(Currency::Gold, ClubsConfigOf(call.GetTables())->clubCreationCost, "club");
    call.clubs.Found(club, call.Now());
    response->club = OwnClub(call, club->clubId).club;
    return response;
}

Shared<ClubUpdateResultResponse> Update(Call& call, const UpdateClubRequest& request) {
    const ClubNow now = OwnClub(call, request.club.clubId.value_or(Guid()));
    RequireOwner(call, now);
    const auto response = Make<ClubUpdateResultResponse>();
    response->club = now.club.Clone();
    Fill(*now.club, request.club);
    response->result = CheckWords<ClubUpdateResult>(call, *now.club);
    if (response->result != ClubUpdateResult::Success) return response;
    call.clubs.Edit(now.club);
    response->club = now.club;
    return response;
}

// ---------------------------------------------------------------- members

ClubJoinResult TryToJoin(Call& call, const std::optional<ClubNow>& club) {
    const Guid own = call.clubs.ClubOf(call.player.id);
    if (!club) return ClubJoinResult::Fail;
    if (own == club->club->clubId) return ClubJoinResult::Success;
    if (own.IsValid()) return ClubJoinResult::AlreadyJoinedAnother;
    if (club->club->joinType == ClubJoinType::InviteOnly) return ClubJoinResult::CriteriaFail;
    if (std::ssize(club->members) >= call.clubs.MostMembers()) return ClubJoinResult::Full;
    call.clubs.Join(call.player.id, club->club->clubId, call.Now());
    return ClubJoinResult::Success;
}

Shared<JoinClubResponse> Join(Call& call, const ClubRequest& request) {
    RequireOpenToPlayer(call);
    const auto response = Make<JoinClubResponse>();
    response->result = TryToJoin(call, call.clubs.Find(request.clubId, call.Now()));
    if (const auto club = call.clubs.Find(request.clubId, call.Now())) response->club = club->club;
    return response;
}

Shared<LeaveClubResponse> Leave(Call& call, const ClubRequest& request) {
    const auto response = Make<LeaveClubResponse>();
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
    call.Require(!season.IsRunning(call.Now()) || call.Now() < season.end.AddSeconds(-closed),
                 "Nobody can be removed so shortly before a season's end");
    const ClubMemberNow* member = club.Find(request.vantorId);
    call.Require(member && member->id != call.player.id, "This driver isn't in your club");

    if (member->isSimulated)
        call.clubs.RemoveSimulated(club, member->id, call.Now());
    else
        call.clubs.Leave(member->id, call.Now());
    const auto response = Make<KickMemberResponse>();
    response->club = OwnClub(call, request.clubId).club;
    return response;
}

// No button asks for these three: clubs are open, and the longest-serving member inherits.
constexpr const char* kNoRanks = "A club has no other ranks than its owner";

Shared<PromoteMemberResponse> Promote(Call&, const PromoteMemberRequest&) { Refuse(409, kNoRanks); }
Shared<DemoteMemberResponse> Demote(Call&, const DemoteMemberRequest&) { Refuse(409, kNoRanks); }
Shared<InvitePlayerResponse> Invite(Call&, const InvitePlayerRequest&) {
    Refuse(409, "Clubs need no invitations");
}

// Every player counts once. Nothing follows by itself: whoever looks after the game reads the reports.
Shared<ClubReportResponse> Report(Call& call, const ReportClubRequest& request) {
    if (!call.clubs.Find(request.clubId, call.Now())) Refuse(404, "There is no such club");
    call.store.Do(
        "INSERT INTO clubReport (club, player, reason, time) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET "
        "reason = excluded.reason, time = excluded.time",
        request.clubId, call.player.id, static_cast<int32_t>(request.reasonReported), call.Now().Ticks());

    const auto response = Make<ClubReportResponse>();
    response->clubId = request.clubId;
    response->clubReport = Make<ClubReport>();
    response->clubReport->reporter = call.player.id;
    response->clubReport->ReasonReported = request.reasonReported;
    call.store.One(
        "SELECT count(*) FROM clubReport WHERE club = ?",
        [&](const Row& row) { response->timesReported = static_cast<int32_t>(row.Number(0)); },
        request.clubId);
    return response;
}

Shared<PlayerReportResponse> ReportMember(Call& call, const ReportPlayerRequest& request) {
    const auto self = ClubPlayerDataOf(call);
    call.Require(
        self && request.playerId != call.player.id && OwnClub(call, self->clubId).Find(request.playerId),
        "This driver isn't in your club");
    call.store.Do(
        "INSERT INTO playerReport (reported, player, reason, time) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE "
        "SET "
        "reason = excluded.reason, time = excluded.time",
        request.playerId, call.player.id, static_cast<int32_t>(request.reasonReported), call.Now().Ticks());

    const auto response = Make<PlayerReportResponse>();
    response->playerId = request.playerId;
    response->playerReport = Make<PlayerReport>();
    response->playerReport->reporter = call.player.id;
    response->playerReport->ReasonReported = request.reasonReported;
    call.store.One(
        "SELECT count(*) FROM playerReport WHERE reported = ?",
        [&](const Row& row) { response->timesReported = static_cast<int32_t>(row.Number(0)); },
        request.playerId);
    return response;
}

// ---------------------------------------------------------------- standings

using Entries = List<Shared<TXGlobalLeaderboardClubEntry>>;

// Places from 1, the last one included.
Entries EntriesOf(const ClubBoard& board, const ClubSeasonDates& season, int32_t first, int32_t last) {
    const auto entries = Entries::New();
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
    parts.firstAround = std::max(place - count / 2, count + 1);
    parts.around = EntriesOf(board, season, parts.firstAround, place + count / 2);
    return parts;
}

const ClubBoard& BoardOfRunningSeason(Call& call, const Guid& seasonId) {
    const ClubSeasonDates season = SeasonOfNow(call);
    call.Require(season.id == seasonId, "This season is over");
    return call.clubs.BoardOf(season, call.Now());
}

Shared<GlobalClubLeaderboardsResponse> GetLeaderboard(Call& call, const ClubLeaderboardRequest& request) {
    const ClubBoard& board = BoardOfRunningSeason(call, request.seasonId);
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

int64_t PlaceInClub(const ClubNow& club, int64_t points) {
    const auto isBetter = [&](int64_t others) { return others > points; };
    return 1 + std::ranges::count_if(club.members, isBetter, &ClubMemberNow::points) +
           std::ranges::count_if(club.formerPoints, isBetter, &std::pair<Guid, int64_t>::second);
}

Shared<ClubSeasonClaimRewardsResponse> ClaimRewards(Call& call, const EventTransactionRequest& request) {
    constexpr int32_t kShownClubs = 10;
    const Tables& tables = call.GetTables();
    const std::vector<ClubScore> scores = ClubScoresWithPrize(call);
    const auto score =
        std::ranges::find(scores, request.eventId, [](const ClubScore& one) { return one.season.id; });
    call.Require(score != scores.end(), "You have earned no prize in this season");
    call.Require(score->season.awarded <= call.Now(), "The season's prizes are being worked out");
    const ClubBoard& board = call.clubs.BoardOf(score->season, call.Now());
    const int32_t place = board.PlaceOf(score->club);
    call.Require(place > 0, "This club has ended");

    const auto response = Make<ClubSeasonClaimRewardsResponse>();
    response->finalScore =
        static_cast<int32_t>(board.clubs[static_cast<size_t>(place) - 1].club->clubPointsTotal);
    response->finalPosition = place - 1;
    response->seasonNumber = score->season.number;
    response->points = score->points;
    response->rank = PlaceInClub(call.clubs.Find(score->club, score->season.end).value(), score->points);
    const BoardParts parts = PartsOf(board, score->season, score->club, kShownClubs);
    response->contextLeaderboard = Make<SeasonContextLeaderboard>();
    response->contextLeaderboard->top = parts.top;
    response->contextLeaderboard->playerZone = parts.around;
    response->contextLeaderboard->playerZoneStart = parts.firstAround;

    response->alreadyClaimed = score->prize == ClubPrize::Claimed;
    if (response->alreadyClaimed) return response;
    SetClubPrize(call, *score, ClubPrize::Claimed);
    Drawn drawn;
    for (const auto& reward : PrizesOfPlace(*ClubSeasonRecord(tables, score->season, call.Now()), place))
        drawn.Add(*reward);
    response->eventRewards =
        call.GiveDrawn(drawn, CarReceivedSource::Event, "club season", response->refunds);
    const int64_t levelBefore = call.player.level;
    response->levelUpRewards = call.GiveLevels(response->refunds);
    response->levels = static_cast<int32_t>(call.player.level - levelBefore);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<ClubUpdatePlayerPointsResponse> ChangePoints(Call& call, const ChangeClubPointsRequest& request) {
    const auto before = ClubPlayerDataOf(call);
    call.Require(before != nullptr, "You are in no club");
    call.clubs.AddPoints(call.player.id, before->clubId,
                         std::clamp<int64_t>(request.points, -before->clubPoints, 1'000'000), call.Now());
    const auto response = Make<ClubUpdatePlayerPointsResponse>();
    response->clubPlayerData = ClubPlayerDataOf(call);
    return response;
}

// As if somebody had scored the difference and left.
Shared<GlobalClubLeaderboardsUpdateResponse> SetScore(Call& call, const SetClubScoreRequest& request) {
    BoardOfRunningSeason(call, request.seasonId);
    const auto club = call.clubs.Find(request.clubId, call.Now());
    if (!club) Refuse(404, "There is no such club");
    const int64_t score = std::clamp<int64_t>(request.score, 0, 1'000'000'000);
    call.clubs.AddPoints(Guid(), request.clubId, score - club->club->clubPointsTotal, call.Now());
    call.clubs.ForgetBoards();
    return Make<GlobalClubLeaderboardsUpdateResponse>();
}

}  // namespace

void AddClubRoutes(Routes& routes) {
    routes.Add(Api::SearchClubs, &Search).effect = Effect::Reads;
    routes.Add(Api::SearchClubById, &GetClub);
    routes.Add(Api::CreateClub, &Create);
    routes.Add(Api::UpdateClub, &Update);
    routes.Add(Api::JoinClub, &Join);
    routes.Add(Api::LeaveClub, &Leave);
    routes.Add(Api::KickMember, &Kick);
    routes.Add(Api::PromoteMember, &Promote);
    routes.Add(Api::DemoteMember, &Demote);
    routes.Add(Api::InvitePlayer, &Invite);
    routes.Add(Api::ReportClub, &Report);
    routes.Add(Api::ReportPlayer, &ReportMember);
    routes.Add(Api::GetClubLeaderboard, &GetLeaderboard);
    routes.Add(Api::GetClubRank, &GetRank);
    routes.Add(Api::ClaimClubSeasonRewards, &ClaimRewards);
    routes.Add(Api::DebugChangeClubPoints, &ChangePoints);
    routes.Add(Api::DebugSetClubScore, &SetScore);
}

}  // namespace torvex::backend
