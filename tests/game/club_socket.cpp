// A club in the running game against the real backend, over its socket.
#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"
#include "game/player/user_profile_manager.h"
#include "platform/fresh_device.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

// Runs a club that the player has just founded against the backend, and follows it through its
// socket and its season. SetUp logs in and gives the player a level and currency, and each test
// then calls FoundClub before it touches the socket or the leaderboard. Requests are waited for
// with Await, while effects that come back as events or socket messages are polled for with
// HappensSoon.
class ClubOverItsSocket : public FreshDevice {
protected:
    void SetUp() override {
        Game::StartBoot(BootModeType::DoServerLogin);
        ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
        Request(Api::DebugChangeValue, {"level", 10}, kQuiet);
        // FoundClub names this currency when it creates the club, so the player gets some before a
        // test starts.
        Await(Request(Api::DebugChangeValue, {"hardCurrency1", 500}, kQuiet));
    }
    // Waits until the request is no longer waiting, which doesn't tell whether it succeeded.
    void Await(const RequestHandle& request) {
        EXPECT_TRUE(RunUntil([&] { return !request.IsWaiting(); }));
    }
    bool HappensSoon(const std::function<bool()>& what) { return RunUntil(what, 150); }
    static TXClubManager& Manager() { return *Game::ClubManager(); }
    static ClubSocketConnection& Socket() { return *Manager().Socket(); }
    static int64_t OwnPoints() {
        const auto self = Manager().UserClubMemberData();
        return self ? self->clubPoints : -1;
    }
    void FoundClub() {
        const auto club = Manager().NewClub();
        club->name = "Red Kites";
        Manager().NetworkCreateClub(club, "hardCurrency1");
        // Being in the club isn't enough: the tests go on to use the socket, so the club must be
        // synced as well.
        ASSERT_TRUE(HappensSoon([] { return Manager().IsUserInClub() && Manager().UserClubSynced(); }));
    }

    // As members, this and the hold below are in place before SetUp boots the game, and they last
    // until the test is over.
    const UsualDay m_day;      // a club season runs
    const Clock::Hold m_hold;  // the socket answers in real time
};

TEST_F(ClubOverItsSocket, MembersAndPointsStayFresh) {
    FoundClub();
    EXPECT_EQ(Manager().UserClub()->Club->name, "Red Kites");
    EXPECT_EQ(Manager().UserClub()->Role(), ClubMemberRole::Owner);
    EXPECT_EQ(OwnPoints(), 0);

    using enum ClubSocketChannel;
    Socket().JoinChannel({MemberStatus, ClubLeaderboard});
    ASSERT_TRUE(HappensSoon(
        [] { return Socket().IsChannelActive(MemberStatus) && Socket().IsChannelActive(ClubLeaderboard); }));
    EXPECT_FALSE(Socket().IsJoiningChannel(MemberStatus));

    Manager().DebugSetPlayerPoints(150);
    EXPECT_TRUE(HappensSoon([] { return OwnPoints() == 150; }));

    Socket().LeaveChannel({MemberStatus});
    EXPECT_TRUE(HappensSoon([] { return !Socket().IsChannelActive(MemberStatus); }));
}

TEST_F(ClubOverItsSocket, LeavingIsToldOnceAndClosesTheSocket) {
    FoundClub();
    int left = 0;
    const auto listening = EventRouter::Global().Subscribe(
        [&] { ++left; }, std::vector<EventCode>{ClubEventCode::Club_UserClubLeft});
    Manager().NetworkLeaveClub();
    ASSERT_TRUE(HappensSoon([] { return !Manager().IsUserInClub() && Socket().SocketClosed(); }));
    // One more round trip to the backend gives a second leave event time to arrive before the
    // count is checked.
    Await(Request(Api::TimeSync, kQuiet));
    EXPECT_EQ(left, 1);
    EXPECT_FALSE(Manager().HasPendingLeaveMessage());
    EXPECT_FALSE(Socket().IsSynced());
}

TEST_F(ClubOverItsSocket, ALostConnectionIsMadeAnewWhileAScreenWantsIt) {
    FoundClub();
    // The wanted case has to come first, as it ends with the club synced again. The other way
    // round, the second pass would have no connection to lose.
    for (const bool isWanted : {true, false}) {
        SCOPED_TRACE(isWanted);
        Socket().AutoReconnect = isWanted;
        EventRouter::Route(ClubEventCode::Network_ClubSocketConnectionFail);  // nobody has answered a ping
        // The loss must be seen first, or the next wait would be content with the sync from
        // before. In the unwanted case that next wait runs to its limit and has to give false.
        ASSERT_TRUE(HappensSoon([] { return !Manager().UserClubSynced(); }));
        EXPECT_EQ(HappensSoon([] { return Manager().UserClubSynced(); }), isWanted);
    }
}

TEST_F(ClubOverItsSocket, ASeasonIsRankedAndItsPrizesAreClaimed) {
    FoundClub();
    ClubManagerSeasonLeaderboard& season = *Manager().SeasonLeaderboard();
    ASSERT_TRUE(season.SeasonInProgress());
    Await(Request(Api::DebugChangeClubPoints, {5000}, kQuiet));
    ASSERT_TRUE(season.CanRefreshLeaderboard());
    season.NetworkGetSeasonLeaderboard(Manager().UserClub()->Club->clubId);
    ASSERT_TRUE(HappensSoon([&] { return season.UserClubRank() > 0; }));
    EXPECT_GE(season.UserClubPoints(), 5000);
    EXPECT_FALSE(season.CanRefreshLeaderboard());

    // Moves the clock by request, then syncs and routes the season and its rewards as events,
    // which is how the season leaderboard gets to know of them.
    const auto later = [this](double seconds) {
        Await(Request(Api::DebugMoveClock, {seconds}, kQuiet));
        const auto sync = Request(Api::Sync, kQuiet).OnSuccess([](SyncResponse& state) {
            using enum ClubSeasonLeaderboardEventCode;
            EventRouter::Route(Network_ReceivedClubSeason, state.clubSeason);
            EventRouter::Route(Network_ReceivedClubSeasonReward, state.clubSeasonRewards);
        });
        Await(sync);
    };
    // Lands one minute past the end: with 3600 seconds left, the clock moves by 3660. The season
    // is over by then, but its prizes aren't there yet.
    later((season.ClubSeason()->endDate - Game::ServerUtcDateTime()).TotalSeconds() + 60);
    EXPECT_TRUE(season.WaitingForSeasonRewards());
    EXPECT_FALSE(season.HasSeasonRewards());
    later(86'400);
    ASSERT_TRUE(season.HasSeasonRewards());
    EXPECT_EQ(season.UserClubPoints(), 0) << "those of the season before";
    EXPECT_TRUE(season.CanRefreshLeaderboard());

    Shared<ClubSeasonClaimRewardsResponse> claim;
    // The answer to the claim comes as an event, so it is kept here for the checks after the wait.
    const auto listening = EventRouter::Global().Subscribe(
        [&](const Value& payload) { claim = payload.As<Shared<ClubSeasonClaimRewardsResponse>>(); },
        std::vector<EventCode>{ClubSeasonLeaderboardEventCode::Club_SeasonClaimReward});
    season.NetworkClaimReward(season.GetFirstSeasonReward()->eventId);
    ASSERT_TRUE(HappensSoon([&] { return claim != nullptr; }));
    EXPECT_EQ(claim->points, 5000);
    EXPECT_FALSE(claim->alreadyClaimed);
    EXPECT_TRUE(claim->eventRewards);
    EXPECT_FALSE(season.HasSeasonRewards());
}

}  // namespace
}  // namespace torvex::game
