// Clubs: finding, founding, joining and running one, its season's board and prizes. What a member hears without
// asking is in club_socket.h.
#pragma once

#include "game/data/api/live_events.h"
#include "game/data/wire/clubs.h"

namespace torvex::game {

ENUM(ClubJoinResult, int32_t, Fail = -1, Success, Full, AlreadyJoinedAnother, CriteriaFail)
ENUM(ClubCreationResult, int32_t, Success, ProfanityFailName, ProfanityFailDesc)
ENUM(ClubUpdateResult, int32_t, Fail = -1, Success, ProfanityFailName, ProfanityFailDesc)
ENUM(ClubInviteStatus, int32_t, Fail = -1, Success, Full, InsufficientRights,
     CandidateIsAlreadyInDifferentClub, MessageNoLongerExists)

// ---- finding a club

// A clause has one key, its kind; in it the fields of TXClub that it is about:
//   {"match": {"name": {"query": "red kites"}}}          the words, in any order
//   {"wildcard": {"name": {"value": "red*"}}}            the beginning
//   {"term": {"locale": {"value": "de"}}}                exactly this text or number
//   {"range": {"clubPointsTotal": {"gte": 10, "lt": 20}}}  gt, gte, lt, lte
struct SearchClubsRequest {
    REGISTERED_VALUE(SearchClubsRequest)
    std::string locale;  // "de"
    int32_t fromIndex = 0, maxResults = 0;
    std::vector<JsonObject> mustInclude;    // a club that fails one of these is left out
    std::vector<JsonObject> shouldInclude;  // the more of these fit, the earlier a club comes
};

struct SearchClubsResponse : PlainResponse {
    REGISTERED(SearchClubsResponse)
public:
    List<Shared<TXClub>> clubs;
};

struct ClubRequest {
    REGISTERED_VALUE(ClubRequest)
    Guid clubId;
};

// Base of the responses that carry one club.
struct ClubResponse : PlainResponse {
    REGISTERED(ClubResponse)
public:
    Shared<TXClub> club;
};

struct SearchClubByIdResponse : ClubResponse {
    REGISTERED(SearchClubByIdResponse)
};

// ---- founding and changing one

// What its owner may decide.
struct ClubDetails {
    REGISTERED_VALUE(ClubDetails)
    std::optional<Guid> clubId;  // none for a new one
    std::string name, description, locale;
    ClubJoinType joinType = ClubJoinType::Open;
    std::string backgroundName;
    Shared<ColorDto> backgroundColor;
    std::string iconName;
    Shared<ColorDto> iconColor;
    bool hidden = false, nameAndDescLocked = false;
};

struct CreateClubRequest {
    REGISTERED_VALUE(CreateClubRequest)
    std::string currencyType;  // "hardCurrency1" for gold
    ClubDetails club;
};

struct CreateClubResponse : ClubResponse {
    REGISTERED(CreateClubResponse)
public:
    ClubCreationResult result = ClubCreationResult::Success;
};

struct UpdateClubRequest {
    REGISTERED_VALUE(UpdateClubRequest)
    ClubDetails club;
};

struct ClubUpdateResultResponse : ClubResponse {
    REGISTERED(ClubUpdateResultResponse)
public:
    ClubUpdateResult result = ClubUpdateResult::Success;
};

// ---- members

struct JoinClubResponse : ClubResponse {
    REGISTERED(JoinClubResponse)
public:
    ClubJoinResult result = ClubJoinResult::Success;
};

struct LeaveClubResponse : ClubResponse {
    REGISTERED(LeaveClubResponse)
};

struct KickMemberRequest {
    REGISTERED_VALUE(KickMemberRequest)
    Guid clubId, vantorId;
};

struct KickMemberResponse : ClubResponse {
    REGISTERED(KickMemberResponse)
};

struct PromoteMemberRequest {
    REGISTERED_VALUE(PromoteMemberRequest)
    Guid clubId, promoteeId;
};

struct DemoteMemberRequest {
    REGISTERED_VALUE(DemoteMemberRequest)
    Guid clubId, demoteeId;
};

// Base of the responses that carry one member, with the new role.
struct ClubMemberResponse : PlainResponse {
    REGISTERED(ClubMemberResponse)
public:
    Shared<ClubMember> clubMember;
};

struct PromoteMemberResponse : ClubMemberResponse {
    REGISTERED(PromoteMemberResponse)
};

struct DemoteMemberResponse : ClubMemberResponse {
    REGISTERED(DemoteMemberResponse)
};

struct InvitePlayerRequest {
    REGISTERED_VALUE(InvitePlayerRequest)
    Guid clubId, inviteeId;
};

struct InvitePlayerResponse : PlainResponse {
    REGISTERED(InvitePlayerResponse)
public:
    ClubInviteStatus status = ClubInviteStatus::Success;
};

struct ReportClubRequest {
    REGISTERED_VALUE(ReportClubRequest)
    Guid clubId;
    ClubReportType reasonReported = ClubReportType::None;
};

struct ClubReportResponse : PlainResponse {
    REGISTERED(ClubReportResponse)
public:
    Shared<ClubReport> clubReport;
    int32_t result = 0;  // 0 when the report was accepted
    Guid clubId;
    int32_t timesReported = 0;
};

struct ReportPlayerRequest {
    REGISTERED_VALUE(ReportPlayerRequest)
    Guid playerId;
    PlayerReportType reasonReported = PlayerReportType::Name;
};

struct PlayerReportResponse : PlainResponse {
    REGISTERED(PlayerReportResponse)
public:
    Shared<PlayerReport> playerReport;
    int32_t result = 0;  // 0 when the report was accepted
    Guid playerId;
    int32_t timesReported = 0;
};

// ---- the season

struct ClubLeaderboardRequest {
    REGISTERED_VALUE(ClubLeaderboardRequest)
    Guid seasonId, clubId;
    int32_t range = 0;  // clubs around the player's own
};

struct GlobalClubLeaderboardsResponse : BaseResponse {
    REGISTERED(GlobalClubLeaderboardsResponse)
public:
    List<Shared<TXGlobalLeaderboardClubEntry>> top;      // from place 1 on
    List<Shared<TXGlobalLeaderboardClubEntry>> entries;  // around the player's club
    int32_t firstEntryRank = 0;                          // place of the first of these, from 1
};

struct ClubRankRequest {
    REGISTERED_VALUE(ClubRankRequest)
    Guid seasonId, clubId;
};

struct GlobalClubLeaderboardsRankResponse : BaseResponse {
    REGISTERED(GlobalClubLeaderboardsRankResponse)
public:
    int32_t rank = 0;
};

struct ClubSeasonClaimRewardsResponse : BaseResponse {
    REGISTERED(ClubSeasonClaimRewardsResponse)
public:
    int32_t finalScore = 0;
    int32_t finalPosition = 0;  // of the club, from 0
    int32_t levels = 0;         // gained by the player
    Shared<Prizes> levelUpRewards, eventRewards;
    Shared<Refunds> refunds;
    Shared<SeasonContextLeaderboard> contextLeaderboard;
    int32_t seasonNumber = 0;
    int64_t rank = 0, points = 0;  // the player's own in the club
    bool alreadyClaimed = false;   // then nothing is given
};

// ---- for developers

// A locked club keeps its name and description.
struct LockClubRequest {
    REGISTERED_VALUE(LockClubRequest)
    bool locked = false;  // the player's own
};

struct ChangeClubPointsRequest {
    REGISTERED_VALUE(ChangeClubPointsRequest)
    int64_t points = 0;  // added to the player's own
};

struct ClubUpdatePlayerPointsResponse : BaseResponse {
    REGISTERED(ClubUpdatePlayerPointsResponse)
public:
    Shared<ClubPlayerDataObject> clubPlayerData;
};

struct SetClubScoreRequest {
    REGISTERED_VALUE(SetClubScoreRequest)
    Guid seasonId, clubId;
    int64_t score = 0;
    DateTime expiry;
};

struct GlobalClubLeaderboardsUpdateResponse : BaseResponse {
    REGISTERED(GlobalClubLeaderboardsUpdateResponse)
};

namespace Api {

inline const Endpoint<SearchClubsRequest, SearchClubsResponse> SearchClubs{Method::Post,
                                                                           "api/game/clubs/search"};
inline const Endpoint<ClubRequest, SearchClubByIdResponse> SearchClubById{Method::Get,
                                                                          "api/game/club/{clubId}"};
inline const Endpoint<CreateClubRequest, CreateClubResponse> CreateClub{Method::Post,
                                                                        "api/game/clubs/create"};
inline const Endpoint<UpdateClubRequest, ClubUpdateResultResponse> UpdateClub{Method::Post,
                                                                              "api/game/clubs/update"};
inline const Endpoint<ClubRequest, JoinClubResponse> JoinClub{Method::Post, "api/game/clubs/joinclub"};
inline const Endpoint<ClubRequest, LeaveClubResponse> LeaveClub{Method::Post, "api/game/clubs/leaveclub"};
inline const Endpoint<KickMemberRequest, KickMemberResponse> KickMember{Method::Post,
                                                                        "api/game/clubs/kickmember"};
inline const Endpoint<PromoteMemberRequest, PromoteMemberResponse> PromoteMember{
    Method::Post, "api/game/clubs/promotemember"};
inline const Endpoint<DemoteMemberRequest, DemoteMemberResponse> DemoteMember{Method::Post,
                                                                              "api/game/clubs/demotemember"};
inline const Endpoint<InvitePlayerRequest, InvitePlayerResponse> InvitePlayer{Method::Post,
                                                                              "api/game/clubs/invite"};
inline const Endpoint<ReportClubRequest, ClubReportResponse> ReportClub{Method::Post,
                                                                        "api/game/clubs/report"};
inline const Endpoint<ReportPlayerRequest, PlayerReportResponse> ReportPlayer{Method::Post,
                                                                              "api/game/clubs/reportplayer"};
inline const Endpoint<ClubLeaderboardRequest, GlobalClubLeaderboardsResponse> GetClubLeaderboard{
    Method::Get, "api/game/globalleaderboards/rangearoundwithtop/{seasonId}/{clubId}/{range}"};
inline const Endpoint<ClubRankRequest, GlobalClubLeaderboardsRankResponse> GetClubRank{
    Method::Get, "api/game/globalleaderboards/rank/{seasonId}/{clubId}"};
inline const Endpoint<EventTransactionRequest, ClubSeasonClaimRewardsResponse> ClaimClubSeasonRewards{
    Method::Post, "api/game/clubseason/claimrewardv2"};

inline const Endpoint<LockClubRequest, ClubUpdateResultResponse> DebugLockClub{Method::Post,
                                                                               "debug/api/game/club/lock"};
inline const Endpoint<ChangeClubPointsRequest, ClubUpdatePlayerPointsResponse> DebugChangeClubPoints{
    Method::Post, "debug/api/game/club/updateplayerpoints"};
inline const Endpoint<SetClubScoreRequest, GlobalClubLeaderboardsUpdateResponse> DebugSetClubScore{
    Method::Post, "debug/api/globalleaderboards/update"};

}  // namespace Api
}  // namespace torvex::game
