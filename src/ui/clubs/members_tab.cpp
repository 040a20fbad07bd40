/*
 * Keeps the members tab in step with the club and its season. Club events just set a flag, and
 * OnLateUpdate turns it into one rebuild of the sorted list. A routine sleeps until the season
 * ends, then asks for another rebuild and updates the bar for the ended season. Leaving the tab
 * stops that routine.
 */
#include "ui/clubs/members_tab.h"

#include "game/base/game.h"
#include "ui/clubs/club_screen.h"
#include "ui/clubs/member_list.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

TXClubManager& Clubs() { return *Game::ClubManager(); }
ClubManagerSeasonLeaderboard& Season() { return *Clubs().SeasonLeaderboard(); }

void JoinChannels() {
    ClubScreen::JoinChannels({ClubSocketChannel::MemberStatus, ClubSocketChannel::ClubLeaderboard});
}

}  // namespace

DESCRIBE(ClubMembersOverlay, VantorScreenBase) {
    FIELDS(m_headerClubPointsLabelContainer, m_clubMembersScrollRect, m_seasonEndedBar);
}

void ClubMembersOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // Lets the next list that has members snap to the player's row once.
    m_firstRefresh = true;
    RefreshMembers();
    RefreshSeasonEnd();
}

void ClubMembersOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    using enum ClubEventCode;
    for (const ClubEventCode code :
         {Club_MembersReceived, Club_MembersStatusReceived, Club_MembersLeaderboardReceived,
          Club_MembersLeaderboardUpdated, Club_MemberRemoved})
        SubscribeTo(code, [this] { m_refreshClubMembersList = true; });
    SubscribeTo(ClubSeasonLeaderboardEventCode::Club_SeasonUpdated, [this] {
        m_refreshClubMembersList = true;
        // Done at once, as an update may change the end date or the state that the waiting routine
        // was started with.
        RefreshSeasonEnd();
    });
    // Joins again whenever the socket opens while the tab is subscribed; OnHasTransitionedIn makes
    // the first request.
    SubscribeTo(Network_ClubSocketOpen, [] { JoinChannels(); });
}

void ClubMembersOverlay::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    JoinChannels();
}

void ClubMembersOverlay::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    Stop(m_seasonEndRoutine);
}

void ClubMembersOverlay::OnLateUpdate() {
    // The flag is cleared before the rebuild, so five events in one frame cost one rebuild.
    if (std::exchange(m_refreshClubMembersList, false)) RefreshMembers();
}

void ClubMembersOverlay::RefreshMembers() {
    const bool isInProgress = Season().SeasonInProgress();
    SetActive(m_headerClubPointsLabelContainer, isInProgress);
    if (!m_clubMembersScrollRect || !Clubs().IsUserInClub()) return;

    std::vector<Shared<ClubMember>> members;
    if (const auto known = Clubs().UserClub()->ClubMembersList(); known.Exists()) members = known.All();
    Sort(members, [](const auto& a, const auto& b) { return a->clubPoints > b->clubPoints; });
    // The order matters: an empty list must not use up the first refresh. If the members arrive
    // after the tab opens, the snap waits for them, and later rebuilds don't ask for one.
    const bool snapsToPlayer = !members.empty() && std::exchange(m_firstRefresh, false);
    m_clubMembersScrollRect->Init(Clubs().UserClub()->Club, std::move(members), snapsToPlayer, isInProgress);
}

void ClubMembersOverlay::RefreshSeasonEnd() {
    const bool isWaiting = Season().WaitingForSeasonRewards();
    SetActive(m_seasonEndedBar, isWaiting);
    // The old routine goes first, so that repeated calls don't leave several waiting for the same
    // end.
    Stop(m_seasonEndRoutine);
    if (Season().SeasonActive() && !isWaiting) m_seasonEndRoutine = Start(WaitForSeasonEnd());
}

Routine ClubMembersOverlay::WaitForSeasonEnd() {
    // The condition is tested again after each sleep. If 90 seconds were left and the end has
    // moved 30 seconds later meanwhile, it sleeps for the remaining 30 before going on.
    while (Season().SeasonInProgress())
        co_await RealSeconds((Season().ClubSeason()->endDate - Game::ServerUtcDateTime()).TotalSeconds());
    m_refreshClubMembersList = true;
    RefreshSeasonEnd();
}

}  // namespace torvex::game
