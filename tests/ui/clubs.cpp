// Clubs on the screen.
#include <malloc.h>

#include "engine/object/template.h"
#include "game/base/login_manager.h"
#include "game/clubs/club_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/services/campaigns.h"
#include "ui/clubs/club_input_field.h"
#include "ui/clubs/club_list.h"
#include "ui/clubs/find_club_screen.h"
#include "ui/clubs/member_list.h"
#include "ui/sample_game.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

// Each row builds a field from YAML and compares its text right after SetText, so no game is
// booted. Refused characters drop out singly while the rest stays: in the first row the hyphen and
// the signs go, but letters of any script, spaces and digits remain.
TEST(ClubInputField, RefusesWhatNamesAndNumbersCantHave) {
    // With m_newLineLimit 2 the third line break is dropped and its neighbours join, so c and d
    // become cd. With clamping, 005-x0 loses the hyphen, the letter and the leading zeros, which
    // leaves 50. 99999999999 is beyond a 32-bit int, so the result has to stop at m_maxValue
    // instead of overflowing.
    const struct {
        const char *name, *settings, *typed, *expected;
    } cases[] = {
        {"any script, but no signs", "{}", "Müller 速 7-+$*!", "Müller 速 7"},
        {"hyphens", "{m_allowHyphens: true}", "a-b.c", "a-bc"},
        {"punctuation, but no wildcards", "{m_allowPunctuation: true}", "Wow! (a-b)? *+", "Wow! (a-b) "},
        {"some lines", "{m_allowNewLine: true, m_newLineLimit: 2}", "a\nb\nc\nd", "a\nb\ncd"},
        {"any lines", "{m_allowNewLine: true}", "\n\n\n\n", "\n\n\n\n"},
        {"a number without leading zeros", "{m_clampIntegerValue: true, m_maxValue: 99999999}", "005-x0",
         "50"},
        {"one zero", "{m_clampIntegerValue: true, m_maxValue: 99999999}", "00", "0"},
        {"a number that is too large", "{m_clampIntegerValue: true, m_maxValue: 99999999}", "100000000",
         "99999999"},
        {"beyond all numbers", "{m_clampIntegerValue: true, m_maxValue: 2147483647}", "99999999999",
         "2147483647"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const std::string text =
            std::string("{node: Field, components: [{ClubInputField: ") + c.settings + "}]}";
        const Ref<Node> node = Instantiate(*Template::FromYaml(ParseYaml(text, ""), "", LogContentError));
        const Ref<InputField> field = node->Find<InputField>();
        field->SetText(c.typed);
        EXPECT_EQ(field->GetText(), c.expected);
        DestroyNow(node);
    }
}

// ---------------------------------------------------------------- the screens

class ClubScreens : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
    }
    static TXClubManager& Clubs() { return *Game::ClubManager(); }
    static bool IsAt(ScreenNames name) {
        return ScreenManager::Get()->IsCurrentScreen(name) && ScreenManager::Get()->CurrentScreen()->IsOpen();
    }
    template <class T>
    static Ref<T> Part(const std::string& path) {
        // The path must name a node that exists at the time of the call, so show its screen first.
        return NodeAt(path)->Find<T>();
    }
    void LeaveClub() {
        // The answer comes later, so the wait lasts until the manager itself has dropped the club.
        // Tests that join or found a club start here, because the player booted by SetUp already
        // belongs to one.
        Clubs().NetworkLeaveClub();
        ASSERT_TRUE(RunUntil([] { return !Clubs().IsUserInClub(); }));
    }

    // As a member it is constructed before SetUp boots the game and destroyed after TearDown, so
    // it spans the whole test.
    const UsualDay m_day;  // a club season runs
};

TEST_F(ClubScreens, ShowTheMembersThatTheSocketBrings) {
    ASSERT_TRUE(Show("ClubScreen"));
    ASSERT_TRUE(RunUntil([] { return Clubs().UserClubSynced(); }));
    Run(1);
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::SocketRequestOverlay));
    EXPECT_EQ(Part<ClubMembersScrollRect>("ClubMembersOverlay/Members")->ItemCount(),
              Clubs().UserClub()->ClubMembers.Count());

    Tap("ClubScreen/Tabs/Season");
    ASSERT_TRUE(RunUntil([] { return IsShown("ClubSeasonLeaderboardOverlay/Board"); }));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::ClubMembersOverlay));
    EXPECT_TRUE(IsShown("ClubScreen/Standing"));
}

TEST_F(ClubScreens, HearOfPointsAgainAfterALostConnection) {
    ASSERT_TRUE(Show("ClubScreen.season"));
    const auto hearsOfPoints = [] {
        return Clubs().Socket()->IsChannelActive(ClubSocketChannel::ClubLeaderboard);
    };
    ASSERT_TRUE(RunUntil(hearsOfPoints));
    // Takes the place of a real loss of the socket. The channel must be seen to go quiet first;
    // otherwise the last wait would be met at once by the old state and prove no reconnection.
    EventRouter::Route(ClubEventCode::Network_ClubSocketConnectionFail);
    ASSERT_TRUE(RunUntil([&] { return !hearsOfPoints(); }));
    EXPECT_TRUE(RunUntil(hearsOfPoints));
}

TEST_F(ClubScreens, TellWhoWasRemovedWhileHisConnectionWasLost) {
    ASSERT_TRUE(RunUntil([] { return Clubs().UserClubSynced(); }));
    EventRouter::Route(ClubEventCode::Network_ClubSocketConnectionFail);
    ASSERT_TRUE(RunUntil([] { return !Clubs().UserClubSynced(); }));
    // Goes straight to the service and not through the club manager. The server then no longer has
    // the member, while the manager still believes in the club, which is how things stand for a
    // player removed by somebody else.
    const auto removal = Request(Api::LeaveClub, {Clubs().UserClub()->Club->clubId}, kQuiet);
    ASSERT_TRUE(RunUntil([&] { return removal.HasSucceeded(); }));
    ASSERT_TRUE(Clubs().IsUserInClub()) << "as far as the game knows";

    ASSERT_TRUE(Show("ClubScreen.season"));
    ASSERT_TRUE(RunUntil([] { return !Clubs().IsUserInClub(); }));
    Run(1);
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::CLUB_LEAVE_REASON_KICKED));
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::SocketRequestOverlay));
    Tap("MessagePopup/Confirm");
    EXPECT_TRUE(IsAt(ScreenNames::CarScreen));
}

TEST_F(ClubScreens, FindAClubAndJoinIt) {
    LeaveClub();
    ASSERT_TRUE(Show("FindClubScreen"));
    ASSERT_TRUE(RunUntil([] { return IsShown("FindClubScreen/Clubs"); }));
    const auto list = Part<ClubListScrollRect>("FindClubScreen/Clubs");
    EXPECT_EQ(list->ItemCount(), 25);
    EXPECT_EQ(TextAt("FindClubScreen/Chosen/Name"), list->ClubAt(0)->name) << "the first one is chosen";

    const auto search = Part<InputField>("FindClubScreen/Search");
    // Runs one search to its end: the results count once Fetching has gone. The lambda returns
    // nothing because ASSERT_TRUE leaves its function with a plain return.
    const auto find = [&](const std::string& term) {
        search->SetText(term);
        Tap("FindClubScreen/Find");
        ASSERT_TRUE(RunUntil([] { return !IsShown("FindClubScreen/Fetching"); }));
    };
    // Fetched before the searches replace the list. It is the fourth club and not the preselected
    // first, so joining it shows that the search result was used.
    const Shared<TXClub> wanted = list->ClubAt(3);
    // A random id matches no club. The next term puts a real id inside a sentence, and the search
    // has to pick it out and return that single club.
    find(Guid::Random().ToString());
    EXPECT_TRUE(IsShown("FindClubScreen/NotFound"));
    find("Come to us: " + wanted->clubId.ToString() + "!");
    ASSERT_EQ(list->ItemCount(), 1);

    Tap("FindClubScreen/Join");
    ASSERT_TRUE(RunUntil([] { return IsAt(ScreenNames::ClubScreen); }));
    EXPECT_EQ(Clubs().UserClub()->Club->clubId, wanted->clubId);
    ASSERT_TRUE(RunUntil([] { return Clubs().UserClubSynced(); }));
    Run(1);
    EXPECT_EQ(TextAt("ClubWelcomePopup/Name"), wanted->name);
    Tap("ClubWelcomePopup/Continue");
    PressBack();
    EXPECT_TRUE(IsAt(ScreenNames::CarScreen)) << "the search is done";
}

TEST_F(ClubScreens, TellWhoIsRefusedWhy) {
    LeaveClub();
    ASSERT_TRUE(Show("FindClubScreen"));
    ASSERT_TRUE(RunUntil([] { return IsShown("FindClubScreen/Clubs"); }));
    const auto list = Part<ClubListScrollRect>("FindClubScreen/Clubs");
    const auto screen = Part<FindClubScreen>("FindClubScreen");
    Shared<TXClub> club;
    // Walks the list until an invite-only club turns up; club is null at first, so the body runs
    // at least once. When i reaches the count, say 25 with 25 rows loaded, the screen is told that
    // the end was hit, and the wait lasts until the last row has its data. If the list hasn't
    // grown, ASSERT_LT ends the test and the loop with it.
    for (int i = 0; !club || club->joinType != ClubJoinType::InviteOnly; ++i) {
        if (i == list->ItemCount()) {
            screen->OnHitMaxHandlers();
            ASSERT_TRUE(RunUntil([&] { return list->ClubAt(list->ItemCount() - 1) != nullptr; }));
        }
        ASSERT_LT(i, list->ItemCount()) << "no club is for invited players";
        club = list->ClubAt(i);
    }
    // Chosen by event and not by a tap, so the club's row needn't be in view.
    EventRouter::Route(GameUIEventCode::FindClub_ClubSelected, club);
    Tap("FindClubScreen/Join");
    ASSERT_TRUE(RunUntil([] { return IsShown("MessagePopup/Body"); }));
    EXPECT_EQ(TextAt("MessagePopup/Body"), "Only invited players can join this club.");
    EXPECT_FALSE(Clubs().IsUserInClub());
}

TEST_F(ClubScreens, FoundAClubForGold) {
    LeaveClub();
    ASSERT_TRUE(Show("ClubEditorScreen"));
    const auto name = Part<InputField>("ClubEditorScreen/Content/Name/Field");
    name->SetText("  ");
    EXPECT_FALSE(Part<Control>("ClubEditorScreen/Confirm")->IsInteractable());
    name->SetText("Night Shift");
    const int gold = Game::UserProfileManager()->Balance(Currency::Type::Gold);
    Tap("ClubEditorScreen/Confirm");
    Tap("ConfirmationPopup/Confirm");
    ASSERT_TRUE(RunUntil([] { return IsAt(ScreenNames::ClubScreen); }));
    EXPECT_EQ(TextAt("ClubScreen/Title"), "Night Shift");
    EXPECT_EQ(Clubs().UserClub()->Role(), ClubMemberRole::Owner);
    EXPECT_EQ(Game::UserProfileManager()->Balance(Currency::Type::Gold), gold - Clubs().ClubCreationCost());
}

// Prints figures instead of checking limits. The order matters: the sync and the board need the
// player in his club, the list of clubs needs him out of it.
TEST_F(ClubScreens, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    ASSERT_TRUE(Show("ClubScreen"));
    ASSERT_TRUE(RunUntil([] { return Clubs().UserClubSynced(); }));
    // Held here because the list further down is filled with this club after the player has left
    // it.
    const Shared<TXClub> own = Clubs().UserClub()->Club;
    const auto print = [](const char* what, int times, const std::function<void()>& work) {
        const Stopwatch watch;
        for (int i = 0; i < times; ++i) work();
        // The mean of one run: 100 runs in 0.5 seconds print as 5.000 ms.
        std::printf("%-42s %8.3f ms\n", what, watch.Seconds() / times * 1e3);
    };

    const auto sync = Make<TXClubSyncMessage>();
    sync->club = own;
    sync->clubMembers = List<Shared<ClubMember>>::New();
    for (int i = 0; i < 30; ++i) {
        const auto member = Make<ClubMember>();
        // The first member is the player himself, so the sync describes a club he still belongs
        // to.
        member->vantorId = i == 0 ? *Guid::Parse(LoginManager::UserId()) : Guid::Random();
        sync->clubMembers.Add(member);
    }
    print("a sync with 30 members", 100,
          [&] { EventRouter::Route(ClubEventCode::Network_ReceivedUserClubSync, sync); });

    const auto season = Clubs().SeasonLeaderboard();
    season->NetworkGetSeasonLeaderboard(own->clubId);
    ASSERT_TRUE(RunUntil([&] { return season->GetSeasonLeaderboard() != nullptr; }));
    const auto board = season->GetSeasonLeaderboard();
    // Replaces the fetched board with 150 made-up clubs whose scores fall from 150,000 to 1,000.
    // The player's club is the last, so a search from the top has to pass all the others.
    board->top = List<Shared<TXGlobalLeaderboardClubEntry>>::New();
    for (int i = 0; i < 150; ++i) {
        const auto entry = Make<TXGlobalLeaderboardClubEntry>();
        entry->clubId = i == 149 ? own->clubId : Guid::Random();
        entry->score = 1000 * (150 - i);
        board->top.Add(entry);
    }
    print("a board of 150 clubs corrected and searched", 100, [&] {
        Clubs().UserClub()->TotalClubPoints += 1500;
        EventRouter::Route(ClubEventCode::Club_UserClubPointsUpdated);
    });

    LeaveClub();
    ASSERT_TRUE(Show("FindClubScreen"));
    ASSERT_TRUE(RunUntil([] { return IsShown("FindClubScreen/Clubs"); }));
    const auto list = Part<ClubListScrollRect>("FindClubScreen/Clubs");
    const std::vector<Shared<TXClub>> clubs(200, own);
    print("a list of 200 clubs refreshed", 100, [&] { list->Init(clubs); });

    const size_t before = mallinfo2().uordblks;
    for (int i = 0; i < 50; ++i) {
        bool hasCome = false;
        const auto token = VantorCampaigns::Get()->CampaignsUpdated.Add([&](const auto&) { hasCome = true; });
        VantorCampaigns::Get()->ForceRefresh();
        ASSERT_TRUE(RunUntil([&] { return hasCome; }));
        // The handler refers to this round's hasCome, so it must not outlive the round.
        VantorCampaigns::Get()->CampaignsUpdated.Remove(token);
    }
    // Both counts are unsigned. Converted before the subtraction, a drop in memory prints as a
    // negative number instead of wrapping round.
    std::printf("memory after 50 refreshes of the news      %+8.1f KB\n",
                (static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before)) / 1024);
}

}  // namespace
}  // namespace torvex::game
