// The player's club: who is in it, what the player does with it, and the socket over which it stays fresh.
#pragma once

#include "game/clubs/club_reporting.h"
#include "game/clubs/club_search.h"
#include "game/clubs/club_season.h"
#include "game/clubs/club_socket_connection.h"
#include "game/clubs/user_club.h"

namespace torvex::game {

ENUM(ClubLeaveReason, int32_t, None = -1, Kicked, Disbanded)

// Routes these of ClubEventCode. Members are TXUserClub::Members.
//   Club_ConfigReceived                  ClubsConfigObject
//   Club_UserClubReceived                TXUserClub: the player is in it, or its record has changed
//   Club_UserWillLeaveClub               TXClub
//   Club_UserClubLeft                    ClubLeaveReason; nothing when the player left by choice
//   Club_MembersReceived, Club_MembersStatusReceived, Club_MembersLeaderboardUpdated  members
//   Club_MemberKicked, Club_MemberPromoted, Club_MemberDemoted  ClubMember
//   Club_UserClubPointsUpdated           TXUserClub
//   Club_SearchReceived                  List<Shared<TXClub>>
//   Club_UserClubJoined                  ClubJoinResult
//   Club_UserClubCreated                 ClubCreationResult
//   Club_UserClubEdited                  ClubUpdateResult
//   Network_InviteSendSuccess, Network_InviteSendFailed  nothing, ClubInviteStatus
// The socket's are at ClubSocketConnection, the season's at ClubManagerSeasonLeaderboard.
class TXClubManager : public EventSubscriber {
    REGISTERED(TXClubManager)
public:
    // ---- the player's club
    bool IsClubsActiveForPlayer() const;  // whether clubs are offered at all
    bool IsUserInClub() const { return m_userClub && m_userClub->Club; }
    const Shared<TXUserClub>& UserClub() const { return m_userClub; }  // none without a club
    Shared<ClubMember> UserClubMemberData() const;                     // the player himself; may be none
    bool UserClubSynced() const { return Socket()->IsSynced(); }       // the socket has brought the members

    // Why the player is in no club any more, until a screen has told him.
    bool HasPendingLeaveMessage() const { return m_pendingLeaveReason != ClubLeaveReason::None; }
    ClubLeaveReason PendingLeaveMessage() const { return m_pendingLeaveReason; }
    void AddPendingLeaveMessage(ClubLeaveReason reason) { m_pendingLeaveReason = reason; }
    void ClearPendingLeaveMessage() { m_pendingLeaveReason = ClubLeaveReason::None; }

    // ---- what applies to all clubs
    int32_t MaxClubMemberLimit() const { return m_clubsConfig->maxClubMembers; }
    int32_t ClubCreationCost() const { return m_clubsConfig->clubCreationCost; }  // gold
    int32_t SeasonEndKickDisableTime() const {
        return m_clubsConfig->seasonEndKickPreventionSeconds;
    }  // seconds
    Shared<game::ClubSettings> ClubSettings() const { return m_clubSettings.Get(); }
    Shared<TXClub> NewClub() const;  // for the editor: in the device's language, with a badge at random

    // ---- what the player does. Who may do it is the caller's and the backend's question.
    void NetworkSearchClubs(const ClubSearchBuilder& search);
    void NetworkSearchClubById(const Guid& clubId);
    void NetworkJoinClub(const Guid& clubId);
    void NetworkLeaveClub();
    void NetworkKickMember(const Shared<ClubMember>& member);
    void NetworkPromoteMember(const Shared<ClubMember>& member);
    void NetworkDemoteMember(const Shared<ClubMember>& member);
    void NetworkInvitePlayerToClub(const Guid& playerId);
    void NetworkEditClub(const Shared<TXClub>& club);
    void NetworkCreateClub(const Shared<TXClub>& club, const std::string& currencyName);
    void ShareClub(const Shared<TXClub>& club);

    // ---- neighbours
    Ref<ClubSocketConnection> Socket() const { return Find<ClubSocketConnection>(); }
    Ref<ClubManagerSeasonLeaderboard> SeasonLeaderboard() const {
        return Find<ClubManagerSeasonLeaderboard>();
    }
    ClubManagerReporting& Reporting() { return m_reporting; }

    TXClubManager();

    // The player's own points, as the backend has them.
    void ReceiveClubPlayerData(const Shared<ClubPlayerDataObject>& playerData);

    void DebugSetPlayerPoints(int64_t change);
    bool IsWaitingForDebugPoints() const { return m_debugPointsRequest.IsWaiting(); }

protected:
    void Subscribe() override;

private:
    void SubscribeToMembers();

    // ---- what the socket, the sync and the player's own requests bring
    void OnReceivedUserClub(const Shared<TXClub>& club);
    void OnReceivedUserClubSync(const Shared<TXClubSyncMessage>& sync);
    void OnReceivedMemberLeaveClub(const Guid& id);
    void OnReceivedClubLeaderboardDeltas(const Shared<ClubLeaderboardDeltasMessage>& deltas);
    void OnReceivedMemberRole(const Shared<ClubMember>& member, ClubEventCode event);
    void OnReceivedUserClubPointsPrize(const Value& payload);
    void ReceiveClub(const Shared<TXClub>& club);
    void ReceiveClubsConfig(const Shared<ClubsConfigObject>& config);
    void LeaveClub(ClubLeaveReason reason);
    void LeaveByChoice();
    static void RememberClub(const Shared<TXClub>& club);
    static bool HadClub();  // as far as this device has heard
    void RoutePoints() const;

    Shared<TXUserClub> m_userClub;
    bool m_performingLeaveClub = false;
    ClubLeaveReason m_pendingLeaveReason = ClubLeaveReason::None;
    Shared<ClubsConfigObject> m_clubsConfig = Make<ClubsConfigObject>();
    Asset<game::ClubSettings> m_clubSettings;
    ClubManagerReporting m_reporting;
    RequestHandle m_debugPointsRequest;
};

}  // namespace torvex::game
