/*
 * Opens the club popups with made-up or booted club data, works them by touch and checks the
 * buttons shown, the messages and the data that comes out. ClubPopups boots the game before each
 * test, and its OpenPopup lets a second pass so that the popup's nodes can be looked up.
 * ClubSeasonResults covers the end of a season: one test collects the prizes, and the other
 * calculates the rows of the board without opening a popup.
 */
#include "game/clubs/club_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/clubs/badge_editor.h"
#include "ui/clubs/member_popup.h"
#include "ui/clubs/report_popups.h"
#include "ui/clubs/season_results.h"
#include "ui/sample_game.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

class ClubPopups : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
    }
    void OpenPopup(PopupNames name, const Value& data) {
        Navigation::OpenPopup(name, data);
        Run(1);
    }
    // All these clubs have the same name, so the owner and the random id are what tells them
    // apart.
    static Shared<TXClub> ClubOf(const Guid& owner) {
        const auto club = Game::ClubManager()->NewClub();
        club->clubId = Guid::Random();
        club->ownerId = owner;
        club->name = "Night Shift";
        return club;
    }
    static Guid Player() { return Game::UserProfileManager()->UserProfile()->vantorId; }
};

TEST_F(ClubPopups, ABadgeIsEditedOnACopy) {
    const auto icon = Make<ClubIcon>();
    icon->backgroundName = "Club_Icon_Background_01";
    icon->iconName = "Club_Icon_Foreground_01";
    // Only the callback fills this, so it stays null until the editor hands over a result.
    Shared<ClubIcon> edited;
    const auto open = [&] {
        OpenPopup(
            PopupNames::ClubIconEditorPopup,
            Make<ClubIconEditorPopupData>(icon, [&](const Shared<ClubIcon>& result) { edited = result; }));
    };

    open();
    const auto list = NodeAt("ClubIconEditorPopup/Front/List")->Find<ClubIconComponentScrollRect>();
    const auto chooseSecond = [&] {
        // The first row holds symbols 0 and 1, so button 1 of Items()[0] is the second symbol,
        // Club_Icon_Foreground_02.
        list->Items()[0].As<ClubIconComponentScrollRectItem>()->OnButtonPress(1);
    };
    EXPECT_EQ(list->Rows().size(), 12u) << "twenty-four symbols, two in each row";
    chooseSecond();
    // The colours of the background appear only once its closed part has been tapped open.
    Tap("ClubIconEditorPopup/Back/Closed");
    EXPECT_TRUE(IsShown("ClubIconEditorPopup/Back/Colours"));
    const auto colours = Game::ClubManager()->ClubSettings()->AvailableIconBackgroundColorPalete();
    NodeAt("ClubIconEditorPopup/Back")->Find<ClubIconColorPicker>()->OnSelect(2);
    PressBack();
    EXPECT_FALSE(edited) << "closing it throws the copy away";

    // The same choices again, but saved. The symbol and the colour change, the background's name
    // is carried over from the source, and the source itself keeps its first symbol even after
    // saving.
    open();
    chooseSecond();
    NodeAt("ClubIconEditorPopup/Back")->Find<ClubIconColorPicker>()->OnSelect(2);
    Tap("ClubIconEditorPopup/Save");
    Run(1);
    ASSERT_TRUE(edited);
    EXPECT_EQ(edited->iconName, "Club_Icon_Foreground_02");
    EXPECT_EQ(edited->backgroundName, "Club_Icon_Background_01");
    EXPECT_EQ(edited->backgroundColor, colours[2]);
    EXPECT_EQ(icon->iconName, "Club_Icon_Foreground_01");
    EXPECT_FALSE(NodeAt("ClubIconEditorPopup")->Find<VantorScreenBase>()->IsOpen());
}

// Edit needs the player to own the club, Invite and Leave need the player to be in it, and Report
// is there for any club that someone else owns, including the player's own club when only joined.
TEST_F(ClubPopups, WhatCanBeDoneWithAClubDependsOnWhoseItIs) {
    struct Case {
        const char* name;
        Shared<TXClub> own, shown;
        std::vector<std::string> actions;
    };
    const auto owned = ClubOf(Player()), joined = ClubOf(Guid::Random()), other = ClubOf(Guid::Random());
    const Case cases[] = {
        {"the player's own", owned, owned, {"Edit", "Invite", "Leave"}},
        {"one that the player is in", joined, joined, {"Invite", "Leave", "Report"}},
        {"another one", owned, other, {"Report"}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // This makes c.own the player's club. It has to come before the popup opens, which
        // compares it with the club shown.
        EventRouter::Route(ClubEventCode::Network_ReceivedUserClub, c.own);
        OpenPopup(PopupNames::ClubOptionsPopup, Make<ClubPopupData>(c.shown));
        std::vector<std::string> actions;
        // The names are tried in the order in which the cases list them, as the vectors are
        // compared element by element.
        for (const char* action : {"Edit", "Invite", "Leave", "Report"})
            if (IsShown(std::string("ClubOptionsPopup/Actions/") + action)) actions.push_back(action);
        EXPECT_EQ(actions, c.actions);
        PressBack();
    }
}

TEST_F(ClubPopups, AnInvitationIsCopied) {
    OpenPopup(PopupNames::ClubOptionsPopup, Make<ClubPopupData>(Game::ClubManager()->UserClub()->Club));
    Tap("ClubOptionsPopup/Actions/Invite");
    Run(1);
    // The invitation uses the text for a copied user id, and the options popup gives way to the
    // message.
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::OPTIONS_USER_ID_COPIED));
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::ClubOptionsPopup));
}

TEST_F(ClubPopups, AReportNeedsAReason) {
    const auto club = ClubOf(Guid::Random());
    club->description = "";
    OpenPopup(PopupNames::ClubReportPopup, Make<ClubPopupData>(club));
    EXPECT_FALSE(IsShown("ClubReportPopup/Reasons/Description")) << "it has none";
    const auto report = NodeAt("ClubReportPopup/Buttons/Confirm")->Find<Control>();
    EXPECT_FALSE(report->IsInteractable());
    // The box is a toggle: the second tap takes away the only reason, and the button has to go
    // grey again.
    Tap("ClubReportPopup/Reasons/Name/Box");
    EXPECT_TRUE(report->IsInteractable());
    Tap("ClubReportPopup/Reasons/Name/Box");
    EXPECT_FALSE(report->IsInteractable());
}

TEST_F(ClubPopups, AClubCanBeReportedOnce) {
    const auto club = Make<ClubPopupData>(Game::ClubManager()->UserClub()->Club);
    OpenPopup(PopupNames::ClubReportPopup, club);
    Tap("ClubReportPopup/Reasons/Other/Box");
    Tap("ClubReportPopup/Buttons/Confirm");
    Tap("ConfirmationPopup/Confirm");
    Run(1);
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::CLUB_REPORT_SUCCESSFUL));
    EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::ClubReportPopup));
    // The first message must be closed, or the text read at the end could still be that of the
    // first report.
    Tap("MessagePopup/Confirm");
    // OpenFor is the way in that knows about earlier reports: for a club already reported it
    // brings up a message in place of the reasons.
    ClubReportPopup::OpenFor(club);
    Run(1);
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::CLUB_REPORT_REPEAT));
}

TEST_F(ClubPopups, AMemberCanBeReportedOnce) {
    // The members are there only once the club has synced, and report needs one besides the player
    // to dereference.
    ASSERT_TRUE(RunUntil([] { return Game::ClubManager()->UserClubSynced(); }));
    const auto members = Game::ClubManager()->UserClub()->ClubMembersList();
    const auto other = std::ranges::find_if(members, [](const auto& m) { return m->vantorId != Player(); });
    const auto report = [&] {
        OpenPopup(PopupNames::ClubMemberActionsPopup, Make<ClubMemberActionsPopupData>(*other));
        EXPECT_FALSE(IsShown("ClubMemberActionsPopup/Kick")) << "only the owner may";
        Tap("ClubMemberActionsPopup/Report");
    };
    report();
    Tap("PlayerReportPopup/Picture");
    Run(1);
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::PLAYER_REPORT_SUCCESSFUL));
    Tap("MessagePopup/Confirm");
    // This time no reason is chosen: the tap on Report alone brings the message about the repeat.
    report();
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::PLAYER_REPORT_REPEAT));
}

class ClubSeasonResults : public SampleGame {
    // As a member of the fixture it is set up before SetUp and outlasts TearDown, so the whole
    // test runs on that day.
    const UsualDay m_day;  // a club season runs
};

TEST_F(ClubSeasonResults, BringThePrizes) {
    Boot("veteran");
    const auto season = Game::ClubManager()->SeasonLeaderboard();
    ASSERT_TRUE(season->HasSeasonRewards());
    Navigation::OpenPopup(PopupNames::ClubSeasonResultsPopup);
    Run(2);
    // Opening the popup already uses up the season's rewards. Collect comes later and only leads
    // on to the popup that shows them.
    EXPECT_FALSE(season->HasSeasonRewards());
    EXPECT_TRUE(IsShown("ClubSeasonResultsPopup/Board"));
    Tap("ClubSeasonResultsPopup/Collect");
    Run(1);
    EXPECT_TRUE(ScreenManager::Get()->IsPopupOpen(PopupNames::RewardsPopup));
    EXPECT_EQ(TextAt("RewardsPopup/Title"), Localise(LocalisationKeys::SEASON_REWARDS));
}

TEST_F(ClubSeasonResults, ShowTheClubsAroundThePlayers) {
    struct Case {
        const char* name;
        int top, zoneStart, zone;  // how many at the top, and around the player's club from which place on
        int own;                   // place of the player's club, 0 for none
        int first, last;           // places shown
    };
    // Five rows are wanted, with the player's club in the middle where possible. Place 6 gives 4
    // to 8. Place 2 would begin at 0 and is moved to 1 to 5, and place 9 would end at 11 and is
    // moved to 6 to 10. Where the top ends at 3 and the zone starts at 4, the window for place 5
    // takes row 3 from the one and 4 to 7 from the other.
    const Case cases[] = {
        {"near the top", 10, -1, 0, 2, 1, 5},
        {"in the middle", 10, -1, 0, 6, 4, 8},
        {"at the end", 10, -1, 0, 9, 6, 10},
        {"far below, the top is left out", 10, 40, 9, 44, 42, 46},
        {"the two parts touch", 3, 4, 6, 5, 3, 7},
        {"in no club", 10, -1, 0, 0, 1, 5},
        {"fewer clubs than rows", 3, -1, 0, 2, 1, 3},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        SeasonContextLeaderboard board;
        const Guid own = Guid::Random();
        // Each score equals the club's place, so the score of a row in the window shows which
        // place it came from. A count of 0 leaves the list empty, as in the cases whose zone
        // starts at -1.
        const auto fill = [&](ClubSeasonEntries& entries, int from, int count) {
            entries = ClubSeasonEntries::New();
            for (int place = from; place < from + count; ++place) {
                const auto entry = Make<TXGlobalLeaderboardClubEntry>();
                entry->clubId = place == c.own ? own : Guid::Random();
                entry->score = place;
                entries.Add(entry);
            }
        };
        fill(board.top, 1, c.top);
        fill(board.playerZone, c.zoneStart, c.zone);
        board.playerZoneStart = c.zoneStart;

        const auto window = ClubSeasonResultsPopup::WindowAround(own, board, 5);
        EXPECT_EQ(window.firstRank, c.first);
        // The size is asserted first, because the next line reads the first entry.
        ASSERT_EQ(window.entries.Count(), c.last - c.first + 1);
        EXPECT_EQ(window.entries[0]->score, c.first);
    }
}

}  // namespace
}  // namespace torvex::game
