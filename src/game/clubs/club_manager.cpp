/*
 * Keeps the record of the club the player is in and tells the rest of the game when it changes.
 * Events from the network are unpacked in Subscribe and SubscribeToMembers, change m_userClub and
 * go out again as Club_ events. ReceiveClub makes the record and LeaveClub drops it; a sync fills
 * in members, statuses and points. A stored preference outlives the game and lets
 * OnReceivedUserClub notice a club that was lost in the meantime.
 */
#include "game/clubs/club_manager.h"

#include "engine/store/data_folder.h"
#include "game/base/analytics.h"
#include "game/base/game_live_config_manager.h"
#include "game/base/login_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

template <class T>
Shared<T> RecordIn(const Value& payload) {
    return payload.If<Shared<T>>().value_or(nullptr);
}

constexpr const char* kLastClubKey = "Clubs_MemberWithClub";  // the player's id

}  // namespace

DESCRIBE(TXClubManager, EventSubscriber) { FIELDS(m_clubSettings); }

Ref<TXClubManager> GameManagers::ClubManager() { return Game::Get()->Find<TXClubManager>(); }

TXClubManager::TXClubManager() : m_reporting(DataFolder()) {}

// Payloads of another kind count as none.
void TXClubManager::Subscribe() {
    using enum ClubEventCode;
    SubscribeTo(Network_ReceivedUserClubSync, [this](const Value& payload) {
        OnReceivedUserClubSync(RecordIn<TXClubSyncMessage>(payload));
    });
    // Null is passed on here, because it means that the player has no club; OnReceivedUserClub
    // then clears the record.
    SubscribeTo(Network_ReceivedUserClub,
                [this](const Value& payload) { OnReceivedUserClub(RecordIn<TXClub>(payload)); });
    // Null is held back, since ReceiveClub would store it as the club. An existing record is kept,
    // whatever the new club's id.
    SubscribeTo(Network_ReceivedFakeClub, [this](const Value& payload) {
        if (const auto club = RecordIn<TXClub>(payload)) ReceiveClub(club);
    });
    SubscribeTo(Network_ReceivedClubsConfig,
                [this](const Value& payload) { ReceiveClubsConfig(RecordIn<ClubsConfigObject>(payload)); });
    SubscribeTo(Network_ReceivedUserClubPointsPrize, &TXClubManager::OnReceivedUserClubPointsPrize);
    SubscribeToMembers();
}

void TXClubManager::SubscribeToMembers() {
    using enum ClubEventCode;
    SubscribeTo(Network_ReceivedMemberStatusUpdate, [this](const Value& payload) {
        const auto message = RecordIn<MemberStatusUpdateMessage>(payload);
        if (!message || !message->memberStatus.Exists() || !m_userClub) return;
        m_userClub->UpdateClubMembersStatus(message->memberStatus);
        EventRouter::Route(Club_MembersStatusReceived, m_userClub->ClubMembers);
    });
    SubscribeTo(Network_ReceivedMemberJoin, [this](const Value& payload) {
        const auto message = RecordIn<MemberJoinMessage>(payload);
        if (!message || !m_userClub) return;
        m_userClub->AddClubMember(message->clubMember);
        EventRouter::Route(Club_MembersReceived, m_userClub->ClubMembers);
    });
    SubscribeTo(Network_ReceivedMemberLeaveClub, [this](const Value& payload) {
        if (const auto message = RecordIn<MemberLeaveClubMessage>(payload))
            OnReceivedMemberLeaveClub(message->vantorId);
    });
    SubscribeTo(Network_ReceivedClubLeaderboardDeltas, [this](const Value& payload) {
        OnReceivedClubLeaderboardDeltas(RecordIn<ClubLeaderboardDeltasMessage>(payload));
    });
}

// ---------------------------------------------------------------- the player's club

bool TXClubManager::IsClubsActiveForPlayer() const {
    // The switch comes first and so hides clubs from members too. The level counts only without a
    // club: at a cohort level of 10, a player of level 9 gets false, but true once he is in one.
    const auto config = Game::LiveConfigVars();
    if (!config->ClubsEnabledBool()) return false;
    if (IsUserInClub()) return true;
    const auto& profile = Game::UserProfileManager()->UserProfile();
    return profile && profile->level >= config->ClubsCohortLevelInt();
}

Shared<ClubMember> TXClubManager::UserClubMemberData() const {
    const auto& profile = Game::UserProfileManager()->UserProfile();
    return m_userClub && profile ? m_userClub->FindMember(profile->vantorId) : nullptr;
}

// The user's id is stored instead of a flag, so that on a shared device HadClub answers no for
// another account.
void TXClubManager::RememberClub(const Shared<TXClub>& club) {
    if (club)
        VantorPlayerPrefs::SetString(kLastClubKey, LoginManager::UserId());
    else
        VantorPlayerPrefs::DeleteKey(kLastClubKey);
}

bool TXClubManager::HadClub() { return VantorPlayerPrefs::GetString(kLastClubKey) == LoginManager::UserId(); }

// HadClub reads the preference that LeaveClub deletes, so the kick has to be noted first;
// LeaveClub then gets None, which leaves that reason in place. A club with another id also goes
// through LeaveClub, so that ReceiveClub starts a new record without the old club's members.
void TXClubManager::OnReceivedUserClub(const Shared<TXClub>& club) {
    // Somebody removed the player while his game was closed, or had lost its connection.
    if (!club && HadClub() && !m_performingLeaveClub) AddPendingLeaveMessage(ClubLeaveReason::Kicked);
    if (!club || (IsUserInClub() && m_userClub->Club->clubId != club->clubId))
        LeaveClub(ClubLeaveReason::None);
    if (club) ReceiveClub(club);
}

// An existing record is kept and only its Club exchanged, so an update of the same club doesn't
// lose the members. A null club leaves a record without one, hence the double check in
// IsUserInClub.
void TXClubManager::ReceiveClub(const Shared<TXClub>& club) {
    if (!m_userClub) m_userClub = Make<TXUserClub>();
    m_userClub->Club = club;
    RememberClub(club);
    EventRouter::Route(ClubEventCode::Club_UserClubReceived, m_userClub);
    if (IsUserInClub() && Socket()->ReadyToConnect()) Socket()->OpenSocketConnection();
}

void TXClubManager::OnReceivedUserClubSync(const Shared<TXClubSyncMessage>& sync) {
    using enum ClubEventCode;
    if (!sync) return;
    // First, because it makes the record that the lines below use without a check. Lists that the
    // sync doesn't bring are skipped.
    ReceiveClub(sync->club);
    ReceiveClubsConfig(sync->clubsConfig);
    if (sync->clubMembers.Exists()) {
        m_userClub->UpdateClubMembers(sync->clubMembers);
        EventRouter::Route(Club_MembersReceived, m_userClub->ClubMembers);
    }
    if (sync->memberStatus.Exists()) {
        m_userClub->UpdateClubMembersStatus(sync->memberStatus);
        EventRouter::Route(Club_MembersStatusReceived, m_userClub->ClubMembers);
    }
    if (sync->clubLeaderboard.Exists()) {
        m_userClub->UpdateClubMembersLeaderboard(sync->clubLeaderboard);
        RoutePoints();
    }
    // Last, so that the mark isn't set before the members are in place.
    Socket()->SetSynced();
}

// Null keeps the present config; the getters in the header read it without a check, so it must not
// become null.
void TXClubManager::ReceiveClubsConfig(const Shared<ClubsConfigObject>& config) {
    if (!config) return;
    m_clubsConfig = config;
    EventRouter::Route(ClubEventCode::Club_ConfigReceived, config);
}

// The player's name on the list of those who left can mean three things.
void TXClubManager::OnReceivedMemberLeaveClub(const Guid& id) {
    if (!m_userClub) return;
    const auto& profile = Game::UserProfileManager()->UserProfile();
    if (!profile || profile->vantorId != id) {
        m_userClub->RemoveClubMember(id);
        EventRouter::Route(ClubEventCode::Club_MembersReceived, m_userClub->ClubMembers);
    } else if (m_performingLeaveClub) {
        LeaveByChoice();
    } else {
        LeaveClub(ClubLeaveReason::Kicked);
    }
}

// What is needed of the club is taken before LeaveClub drops the record: the event's listeners can
// still read it, and the analytics need points and rank. An inactive season counts as rank 0.
void TXClubManager::LeaveByChoice() {
    const Shared<TXClub> club = m_userClub->Club;
    const auto self = UserClubMemberData();
    const auto season = SeasonLeaderboard();
    EventRouter::Route(ClubEventCode::Club_UserWillLeaveClub, club);
    Analytics::Clubs::Leave(false, club, m_userClub->TotalClubPoints, self ? self->clubPoints : 0,
                            season->SeasonActive() ? season->UserClubRank() : 0);
    LeaveClub(ClubLeaveReason::None);
}

// Record, preference and reason are settled before the event, so listeners already find no club
// and can read the pending message. Without a record it still routes the event and closes the
// socket.
void TXClubManager::LeaveClub(ClubLeaveReason reason) {
    m_userClub = nullptr;
    RememberClub(nullptr);
    if (reason != ClubLeaveReason::None) AddPendingLeaveMessage(reason);
    EventRouter::Route(ClubEventCode::Club_UserClubLeft,
                       reason == ClubLeaveReason::None ? Value() : Value(reason));
    Socket()->CloseSocketConnection();
}

// ---------------------------------------------------------------- points

void TXClubManager::RoutePoints() const {
    EventRouter::Route(ClubEventCode::Club_UserClubPointsUpdated, m_userClub);
    EventRouter::Route(ClubEventCode::Club_MembersLeaderboardUpdated, m_userClub->ClubMembers);
}

void TXClubManager::OnReceivedClubLeaderboardDeltas(const Shared<ClubLeaderboardDeltasMessage>& deltas) {
    if (!deltas || !IsUserInClub()) return;
    if (deltas->clubId != m_userClub->Club->clubId)
        return Debug::LogError(
            "ClubManager:OnReceivedClubLeaderboardDeltas - Something went wrong. Club ID ({0}) in "
            "ClubLeaderboardDeltasMessage does not correspond to current club id ({1})",
            deltas->clubId, m_userClub->Club->clubId);
    m_userClub->UpdateClubMembersLeaderboardDeltas(*deltas);
    RoutePoints();
}

void TXClubManager::OnReceivedUserClubPointsPrize(const Value& payload) {
    const int64_t points = payload.If<int64_t>().value_or(payload.If<int32_t>().value_or(0));
    if (points > 0 && m_userClub) {
        // Both totals grow at once: a prize of 50 takes a player from 200 to 250 and his club from
        // 1000 to 1050. If he isn't on the member list, only the club's total grows.
        if (const auto self = UserClubMemberData()) self->clubPoints += points;
        m_userClub->TotalClubPoints += points;
        RoutePoints();
    }
    if (IsUserInClub())
        Analytics::Clubs::ClubPointsReceived(m_userClub->Club, points, SeasonLeaderboard()->ClubSeason());
}

// Points are set, not added, so the same answer twice changes nothing more. Another player's data,
// or data that arrives after he left, is ignored.
void TXClubManager::ReceiveClubPlayerData(const Shared<ClubPlayerDataObject>& playerData) {
    const auto self = UserClubMemberData();
    if (!playerData || !IsUserInClub() || !self || playerData->vantorId != self->vantorId) return;
    self->clubPoints = playerData->clubPoints;
    RoutePoints();
}

// Takes a change and not a total. Nothing moves here until the answer brings the player's record;
// the kept handle lets IsWaitingForDebugPoints tell whether it is still due.
void TXClubManager::DebugSetPlayerPoints(int64_t change) {
    m_debugPointsRequest = Request(Api::DebugChangeClubPoints, {change}, kQuiet)
                               .OnSuccess(this, [this](ClubUpdatePlayerPointsResponse& response) {
                                   ReceiveClubPlayerData(response.clubPlayerData);
                               });
}

}  // namespace torvex::game
