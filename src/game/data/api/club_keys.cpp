// The wire keys of everything about clubs.
#include "game/data/api/club_chat.h"
#include "game/data/api/club_socket.h"
#include "game/data/api/clubs.h"
#include "game/data/wire/prizes.h"

namespace torvex::game {

// ---------------------------------------------------------------- requests

DESCRIBE_VALUE(SearchClubsRequest) { MEMBER_KEYS(locale, fromIndex, maxResults, mustInclude, shouldInclude); }
DESCRIBE_VALUE(LockClubRequest) { MEMBER_KEYS(locked); }
// Used for looking up, joining and leaving a club. For the lookup, the key has the same name as
// {clubId} in the endpoint's path.
DESCRIBE_VALUE(ClubRequest) { MEMBER_KEYS(clubId); }
// Sent only inside other requests, under their key "club":
// {"currencyType":"hardCurrency1","club":{"name":"…"}}. A new club has no clubId yet.
DESCRIBE_VALUE(ClubDetails) {
    MEMBER_KEYS(clubId, name, description, locale, joinType, backgroundName, backgroundColor, iconName,
                iconColor, hidden, nameAndDescLocked);
}
DESCRIBE_VALUE(CreateClubRequest) { MEMBER_KEYS(currencyType, club); }
DESCRIBE_VALUE(UpdateClubRequest) { MEMBER_KEYS(club); }
DESCRIBE_VALUE(KickMemberRequest) { MEMBER_KEYS(clubId, vantorId); }
// The other player has a different key in each of these requests: vantorId, promoteeId, demoteeId
// or inviteeId. They can't be swapped.
DESCRIBE_VALUE(PromoteMemberRequest) { MEMBER_KEYS(clubId, promoteeId); }
DESCRIBE_VALUE(DemoteMemberRequest) { MEMBER_KEYS(clubId, demoteeId); }
DESCRIBE_VALUE(InvitePlayerRequest) { MEMBER_KEYS(clubId, inviteeId); }
DESCRIBE_VALUE(ReportClubRequest) { MEMBER_KEYS(clubId, reasonReported); }
// Uses the key reasonReported like the request above, but with the values of PlayerReportType
// instead of ClubReportType.
DESCRIBE_VALUE(ReportPlayerRequest) { MEMBER_KEYS(playerId, reasonReported); }
// These names also stand as placeholders in the path of GetClubLeaderboard, so a rename has to be
// made in both places.
DESCRIBE_VALUE(ClubLeaderboardRequest) { MEMBER_KEYS(seasonId, clubId, range); }
DESCRIBE_VALUE(ClubRankRequest) { MEMBER_KEYS(seasonId, clubId); }
DESCRIBE_VALUE(ChangeClubPointsRequest) { MEMBER_KEYS(points); }
DESCRIBE_VALUE(SetClubScoreRequest) { MEMBER_KEYS(seasonId, clubId, score, expiry); }

// ---------------------------------------------------------------- responses

DESCRIBE(SearchClubsResponse, PlainResponse) { MEMBER_KEYS(clubs); }
DESCRIBE(ClubResponse, PlainResponse) { MEMBER_KEYS(club); }
// Adds nothing to the club of its base, so there are no keys to list.
DESCRIBE(SearchClubByIdResponse, ClubResponse) {}
// The key "result" belongs to a different enum in each of the next three. 0 is success in all of
// them, but 1 means a profane name here and a full club in JoinClubResponse.
DESCRIBE(CreateClubResponse, ClubResponse) { MEMBER_KEYS(result); }
DESCRIBE(ClubUpdateResultResponse, ClubResponse) { MEMBER_KEYS(result); }
DESCRIBE(JoinClubResponse, ClubResponse) { MEMBER_KEYS(result); }
DESCRIBE(LeaveClubResponse, ClubResponse) {}
DESCRIBE(KickMemberResponse, ClubResponse) {}
DESCRIBE(ClubMemberResponse, PlainResponse) { MEMBER_KEYS(clubMember); }
DESCRIBE(PromoteMemberResponse, ClubMemberResponse) {}
DESCRIBE(DemoteMemberResponse, ClubMemberResponse) {}
DESCRIBE(InvitePlayerResponse, PlainResponse) { MEMBER_KEYS(status); }
DESCRIBE(ClubReportResponse, PlainResponse) { MEMBER_KEYS(clubReport, result, clubId, timesReported); }
DESCRIBE(PlayerReportResponse, PlainResponse) { MEMBER_KEYS(playerReport, result, playerId, timesReported); }
DESCRIBE(GlobalClubLeaderboardsResponse, BaseResponse) { MEMBER_KEYS(top, entries, firstEntryRank); }
DESCRIBE(GlobalClubLeaderboardsRankResponse, BaseResponse) { MEMBER_KEYS(rank); }
// finalPosition counts from 0, unlike firstEntryRank above, which counts from 1: the winning club
// has 0 here.
DESCRIBE(ClubSeasonClaimRewardsResponse, BaseResponse) {
    MEMBER_KEYS(finalScore, finalPosition, levels, levelUpRewards, eventRewards, refunds, contextLeaderboard,
                seasonNumber, rank, points, alreadyClaimed);
}
DESCRIBE(ClubUpdatePlayerPointsResponse, BaseResponse) { MEMBER_KEYS(clubPlayerData); }
DESCRIBE(GlobalClubLeaderboardsUpdateResponse, BaseResponse) {}

DESCRIBE(ChatAvailabilityResponse, BaseResponse) {
    MEMBER_KEYS(chatAvailable, clubChatPlayerData, termsAndConditionsLastUpdated, maxMessageLength);
}
DESCRIBE(ChatTermsAndConditionsResponse, BaseResponse) { MEMBER_KEYS(termsAndConditions); }
DESCRIBE(ClubChatPlayerDataResponse, BaseResponse) { MEMBER_KEYS(clubChatPlayerData); }

// ---------------------------------------------------------------- socket

DESCRIBE(MessagingContainer, Record) { MEMBER_KEYS(MessageId, LastControlMessageId, MessageType, Message); }
// The whole state at once. Later messages bring parts of it under the same keys and types, such as
// club and memberStatus.
DESCRIBE(TXClubSyncMessage, Record) {
    MEMBER_KEYS(clubsConfig, club, clubPlayerData, clubMembers, memberStatus, clubLeaderboard);
}
DESCRIBE(MemberStatusUpdateMessage, Record) { MEMBER_KEYS(memberStatus); }
DESCRIBE(MemberLeaveClubMessage, Record) { MEMBER_KEYS(vantorId); }
// A list in spite of its singular name, here and in the other channel messages.
DESCRIBE(ChannelJoinedMessage, Record) { MEMBER_KEYS(channelId); }
DESCRIBE(ChannelLeftMessage, Record) { MEMBER_KEYS(channelId); }
DESCRIBE(ClubUpdateMessage, Record) { MEMBER_KEYS(club); }
// vantorIds and scores run in parallel: with scores 120 and 80, the second player has 80. Both
// lists must stay in the same order.
DESCRIBE(ClubLeaderboardDeltasMessage, Record) { MEMBER_KEYS(clubId, vantorIds, scores, isFullLeaderboard); }
DESCRIBE(MemberJoinMessage, Record) { MEMBER_KEYS(clubMember); }
DESCRIBE(ReplayMessage, Record) { MEMBER_KEYS(id); }
// Needs as many args as channels: 10000 and 10001 go with two strings. As a channel 10001 is
// ClubLeaderboard, though the same number as a message type is ChannelSubscribe.
DESCRIBE(ChannelSubscribeMessage, Record) { MEMBER_KEYS(channelId, args); }
DESCRIBE(ChannelUnsubscribeMessage, Record) { MEMBER_KEYS(channelId); }

}  // namespace torvex::game
