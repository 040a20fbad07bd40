// A player in a club, from the game's requests and socket to a real backend and back.
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/clubs/club_manager.h"
#include "game/data/api/sync.h"
#include "platform/fresh_device.h"

namespace torvex::game {
namespace {

// Takes one player from the sample club to a club of their own against a real backend. SetUp boots
// with a server login, then asks for the sample player, then syncs, and waits for each step to
// end, because the test expects the game to know that player's club. The stages share the game's
// club manager, so points, ranking, leaving and founding have to run in this order.
class ClubLife : public FreshDevice {
protected:
    void SetUp() override {
        Game::StartBoot(BootModeType::DoServerLogin);
        ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
        const auto sample = Request(Api::DebugMakeSamplePlayer, {"mid"}, kQuiet);
        ASSERT_TRUE(RunUntil([&] { return sample.HasSucceeded(); }));
        const RoutineHandle sync = Game::StartDelegateCoroutine(Game::DoDataUpdateAndSync(false));
        ASSERT_TRUE(RunUntil([&] { return !sync.IsRunning(); }));
    }
    static TXClubManager& Manager() { return *Game::ClubManager(); }
    static bool IsSynced() { return Manager().IsUserInClub() && Manager().UserClubSynced(); }
    // Gives -1 while there is no member data, so a missing member can't pass for one with zero
    // points.
    static int64_t OwnPoints() {
        const auto member = Manager().UserClubMemberData();
        return member ? member->clubPoints : -1;
    }
    // Real seconds pass on the way to the backend and back.
    bool Within(double seconds, const std::function<bool()>& isDone) {
        const double end = Clock::RealTime() + seconds;
        // The largest int lifts RunUntil's own limit, so that the deadline on the real clock ends
        // the wait. The condition is then asked once more, since RunUntil also stops when time is
        // up.
        RunUntil([&] { return isDone() || Clock::RealTime() > end; }, std::numeric_limits<int>::max());
        return isDone();
    }
};

TEST_F(ClubLife, MembersHearOfTheirClubUntilTheyLeaveAndFoundTheirOwn) {
    ASSERT_TRUE(Within(20, &IsSynced));
    const Shared<TXUserClub> club = Manager().UserClub();
    EXPECT_EQ(club->ClubMembers.Count(), club->Club->numMembers);
    const int64_t points = OwnPoints(), total = club->TotalClubPoints;
    EXPECT_GT(points, 0);
    EXPECT_GT(total, points);

    Manager().Socket()->JoinChannel({ClubSocketChannel::MemberStatus, ClubSocketChannel::ClubLeaderboard});
    EXPECT_TRUE(Within(20, [] { return Manager().Socket()->ActiveChannels().size() == 2; }));
    Manager().DebugSetPlayerPoints(25);
    // The amount is added to what the member had: 40 points would become 65.
    EXPECT_TRUE(Within(20, [&] { return OwnPoints() == points + 25; })) << OwnPoints();

    Manager().SeasonLeaderboard()->NetworkGetSeasonLeaderboard(club->Club->clubId);
    EXPECT_TRUE(Within(20, [] { return Manager().SeasonLeaderboard()->UserClubRank() > 0; }));
    // The socket's points reach the place at once.
    Manager().UserClub()->TotalClubPoints += 1000000000;
    // No new request is made: the raised local total and this event alone must move the club to
    // first place.
    EventRouter::Route(ClubEventCode::Club_UserClubPointsUpdated);
    EXPECT_EQ(Manager().SeasonLeaderboard()->UserClubRank(), 1);

    Manager().NetworkLeaveClub();
    EXPECT_TRUE(Within(20, [] { return !Manager().IsUserInClub(); }));
    EXPECT_FALSE(Manager().HasPendingLeaveMessage()) << "leaving isn't being removed";

    // While the old club's socket closes, only the club screen would open the next one.
    EXPECT_TRUE(Within(20, [] { return Manager().Socket()->ReadyToConnect(); }));
    const Shared<TXClub> own = Manager().NewClub();
    own->name = "The Night Shift";
    Manager().NetworkCreateClub(own, "hardCurrency1");
    ASSERT_TRUE(Within(20, &IsSynced));
    EXPECT_EQ(Manager().UserClub()->Role(), ClubMemberRole::Owner);
    EXPECT_EQ(Manager().UserClub()->ClubMembers.Count(), 1);
}

}  // namespace
}  // namespace torvex::game
