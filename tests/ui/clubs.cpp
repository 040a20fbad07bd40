// Clubs on the screen.
#include "engine/object/template.h"
#include "game/clubs/club_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/clubs/club_input_field.h"
#include "ui/clubs/club_list.h"
#include "ui/clubs/member_list.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

TEST(ClubInputField, RefusesWhatNamesAndNumbersCantHave) {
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
        return NodeAt(path)->Find<T>();
    }
    void LeaveClub() {
        Clubs().NetworkLeaveClub();
        ASSERT_TRUE(RunUntil([] { return !Clubs().IsUserInClub(); }));
    }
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

TEST_F(ClubScreens, FindAClubAndJoinIt) {
    LeaveClub();
    ASSERT_TRUE(Show("FindClubScreen"));
    ASSERT_TRUE(RunUntil([] { return IsShown("FindClubScreen/Clubs"); }));
    const auto list = Part<ClubListScrollRect>("FindClubScreen/Clubs");
    EXPECT_EQ(list->ItemCount(), 25);
    EXPECT_EQ(TextAt("FindClubScreen/Chosen/Name"), list->ClubAt(0)->name) << "the first one is chosen";

    const auto search = Part<InputField>("FindClubScreen/Search");
    const auto find = [&](const std::string& term) {
        search->SetText(term);
        Tap("FindClubScreen/Find");
        ASSERT_TRUE(RunUntil([] { return !IsShown("FindClubScreen/Fetching"); }));
    };
    const Shared<TXClub> wanted = list->ClubAt(3);
    find(Guid::Random().ToString());
    EXPECT_TRUE(IsShown("FindClubScreen/NotFound"));
    find("Come to us: " + wanted->clubId.ToString() + "!");
    ASSERT_EQ(list->ItemCount(), 1);

    Tap("FindClubScreen/Join");
    ASSERT_TRUE(RunUntil([] { return IsAt(ScreenNames::ClubScreen); }));
    EXPECT_EQ(Clubs().UserClub()->Club->clubId, wanted->clubId);
    ASSERT_TRUE(RunUntil([] { return Clubs().UserClubSynced(); }));
    Run(1);
    PressBack();
    EXPECT_TRUE(IsAt(ScreenNames::CarScreen)) << "the search is done";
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

}  // namespace
}  // namespace torvex::game
