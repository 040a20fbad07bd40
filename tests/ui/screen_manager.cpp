// The game's own manager: its lists, its back key and its developer pages.
#include "ui/main/screen_manager.h"

#include "core/events/game_event_codes.h"
#include "developer_page.h"
#include "engine/store/data_folder.h"
#include "engine/uikit/input_field.h"
#include "engine/uikit/screen.h"
#include "game/base/game.h"
#include "game/data/wire/economy.h"
#include "game/player/ftue_manager.h"
#include "ui/dialogs/confirmation_popup.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// The tests share one starting point: the game and its manager stand, the empty screen is current,
// and a confirmation popup waits on top for the back key, language and hiding tests to act upon.
class GameScreens : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        Game::Create();
        ScreenManager::Create();
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
        const auto question = Make<ConfirmationPopup::Data>(Key::PAUSE_TITLE, Key::QUIT_CONFIRMATION_MESSAGE);
        question->m_confirmButtonLabel = Key::BUTTON_YES;
        // The payload is a list with the popup's name first and its data second. The run after it
        // gives the popup time to open, since the tests look at it at once.
        EventRouter::Route(VantorUIEventCode::OpenPopup,
                           List<Value>{PopupNames::ConfirmationPopup, question});
        RunFor(0.8);
    }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        UiTest::TearDown();
    }
    static Ref<VantorScreenBase> Popup() {
        return ScreenManager::Get()->GetPopupInstance(PopupNames::ConfirmationPopup);
    }
    // Reads the label as it is drawn, not the key in the popup's data, so a change of language
    // shows up here.
    static std::string Answer() {
        return Popup()->FindNode("Plate/Buttons/Confirm")->FindInChildren<Label>()->GetText();
    }
};

TEST_F(GameScreens, AreAllListed) {
    // Their pages count as seen, or a socket as busy, as soon as they stand.
    const std::vector<std::string> neverPrewarmed{"SocketRequestOverlay", "FusionHelpPopup",
                                                  "OffroadHelpPopup", "ItalyHelpPopup",
                                                  "TracksAndLapsHelpPopup"};
    int index = 0;
    for (const ScreenResource* resource : ScreenManager::Get()->AllResources()) {
        SCOPED_TRACE(resource->ID());
        // A resource's index must equal its place in the list, because callers pass that index on,
        // as the popup test does with IsPopup. A gap or a duplicate would shift the resources
        // after it.
        EXPECT_EQ(resource->ResourceIndex(), index++);
        // A resource may have no template of its own, but a path that is given must lead to one.
        // The variants for A/B tests get no such exception.
        EXPECT_TRUE(resource->PrefabPath().empty() ||
                    !Resources::PathOf("templates", resource->PrefabPath()).empty());
        for (const auto& other : resource->ABTests())
            EXPECT_FALSE(Resources::PathOf("templates", other.m_prefabPath).empty());
        EXPECT_FALSE(resource->Prewarm() &&
                     std::count(neverPrewarmed.begin(), neverPrewarmed.end(), resource->ID()));
    }
}

// The back key goes to what lies under the middle of the display.
TEST_F(GameScreens, HaveOnlyPopupsThatTakeEveryTouch) {
    for (const ScreenResource* resource : ScreenManager::Get()->AllResources()) {
        if (!ScreenManager::IsPopup(resource->ResourceIndex()) || resource->PrefabPath().empty()) continue;
        SCOPED_TRACE(resource->ID());
        const Ref<Node> popup = Instantiate(resource->PrefabPath());
        // The popup from SetUp is still open, so the one under test is lifted above it. Otherwise
        // the first hit could belong to the wrong popup.
        popup->Find<VantorScreenBase>()->SetSortingOrder(500);
        // No frame runs between the creation and the hit test, so the layout has to be forced.
        Canvas::LayoutNow();
        // Two opposite corners and the middle of a display of 1136 by 640. The topmost graphic at
        // all three must belong to this popup, so a backdrop that stops short of the edge fails.
        for (const Vector2 pixel : {Vector2(1, 1), Vector2(568, 320), Vector2(1135, 639)})
            EXPECT_EQ(Canvas::HitsAt(pixel).at(0).graphic->FindInParents<VantorScreenBase>()->GetNode(),
                      popup);
        // Removed before the next round, which puts its popup at the same order of 500.
        DestroyNow(popup);
    }
}

TEST_F(GameScreens, ShowDevelopersWhatANotchWouldHide) {
    // Samples a pixel 4 from the left edge and returns its blue channel. It is dark, below 50,
    // without the marking and a full 255 with it.
    const auto blueOfNotch = [] {
        const Pixels picture = PictureOfUi(1136, 640, {0, 0, 0, 1});

        return int{picture.At(4, 200)[2]};
    };
    const auto press = [](const char* button) { OpenDeveloperPage("Screens").Press(button); };
    EXPECT_LT(blueOfNotch(), 50);
    press("Show Safe Area");
    SavePicture("safe_area");
    EXPECT_EQ(blueOfNotch(), 255);
    press("Hide Safe Area");
    EXPECT_LT(blueOfNotch(), 50);
}

TEST_F(GameScreens, KeepTheBackKeyWhileThePlayerIsBusy) {
    // Starting the boost step while only steering is complete makes a lesson that is still
    // running. Reporting boost as complete too ends it, so the same function serves for both ends
    // of the case.
    const auto teach = [](FTUEStep completed) {
        const auto progress = Make<FTUEProgress>();
        progress->ftueStory = FTUEStory::MainFTUE;
        progress->lastStepStarted = FTUEStep::BoostTutorial;
        progress->lastStepComplete = completed;
        Game::FTUEManager()->ReceiveFTUEProgress({progress});
    };
    const Ref<InputField> field = InstantiateAs<InputField>("InputField", Popup()->GetNode());
    struct Case {
        const char* name;
        std::function<void()> begin, end;
    };
    const Case cases[] = {
        {"a request", [] { EventRouter::Route(GameEventCode::Network_RequestStarted); },
         [] { EventRouter::Route(GameEventCode::Network_RequestFailed); }},
        {"a lesson", [&] { teach(FTUEStep::SteeringTutorial); }, [&] { teach(FTUEStep::BoostTutorial); }},
        {"typing", [&] { field->Focus(); }, [] { Pointers::Select(nullptr); }}};
    // While the player is busy the key must leave the popup open, and the end of the case must
    // free the key again. A case that failed to end would block those after it.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        c.begin();
        Play("- {key: Backspace}");
        EXPECT_TRUE(Popup()->IsOpen());
        c.end();
        EXPECT_TRUE(ScreenManager::Get()->IsBackButtonAllowed());
    }
    // The same key now closes the same popup, which proves that the earlier presses were held back
    // and not simply lost.
    Play("- {key: Backspace}");
    EXPECT_FALSE(Popup()->IsOpen());
}

TEST_F(GameScreens, ChangeTheirLanguageAtOnce) {
    const OpenDeveloperPage page("Language");
    // The popup was opened before the language page, so its label has to change in place, without
    // being opened again.
    EXPECT_EQ(Answer(), "Yes");
    page.Press("DE");
    EXPECT_EQ(Answer(), "Ja");
    EXPECT_TRUE(page.Shows("Current language: DE"));
    SavePicture("page_language");
    page.Press("EN");
    EXPECT_EQ(Answer(), "Yes");
}

TEST_F(GameScreens, HideAndAreMeasuredForDevelopers) {
    const OpenDeveloperPage page("Screens");
    page.Press("Hide UI");
    EXPECT_EQ(Popup()->CanvasGroup()->Alpha(), 0);
    // Hiding must also reach a popup that opens afterwards, not only those that stood when the
    // button was pressed.
    EventRouter::Route(VantorUIEventCode::OpenPopup, PopupNames::OutOfFuelPopup);
    RunFor(0.8);
    EXPECT_EQ(ScreenManager::Get()->CurrentPopup()->CanvasGroup()->Alpha(), 0);
    page.Press("Show UI");
    EXPECT_EQ(Popup()->CanvasGroup()->Alpha(), 1);

    page.Press("W COUNTS");
    page.Press("Calculate W Counts");
    // The measuring goes on over many frames. The loop ends as soon as the file exists and gives
    // up after 30 rounds, so a missing file fails below instead of hanging here.
    for (int second = 0; second < 30 && !ReadFile(DataFolder() + "/wCounts.txt"); ++second) RunFor(1);
    SavePicture("page_screens");
    const std::string counts = ReadFile(DataFolder() + "/wCounts.txt").value_or("");
    // The file holds one line for each member of the enum, so its line breaks must equal the
    // number of members.
    EXPECT_EQ(std::count(counts.begin(), counts.end(), '\n'),
              std::ssize(DescribeEnum(LocalisationKeys::None).Members()));
    // The line break in front ties the key to the start of a line, so a longer key with the same
    // ending doesn't match. The second search then rules out a count of zero.
    EXPECT_NE(counts.find("\nBUTTON_RESUME\t"), counts.npos);
    EXPECT_EQ(counts.find("\nBUTTON_RESUME\t0\n"), counts.npos)
        << "a popup that was never open is measured too";
}

}  // namespace
}  // namespace torvex::game
