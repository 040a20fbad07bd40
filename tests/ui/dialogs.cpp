// Dialogs, the blur behind them, help pages and the socket's cover, in the running game.
#include "engine/uikit/lists/spinner_scroll_rect.h"
#include "engine/uikit/screens/screen_cameras.h"
#include "engine/uikit/widgets/screen_image_loader.h"
#include "game/base/request.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/dialogs/feature_intro_popup.h"
#include "ui/dialogs/socket_request_overlay.h"
#include "ui/sample_game.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

// Opens dialogs over the hub of the booted game, leaves them by touch, key or code, and checks
// what ran and what is still shown. Callbacks made by Note write into one string, which a test
// compares as a whole: it shows which callbacks ran, in which order and how often. Open lets a
// second pass before a test goes on, so that taps meet a popup that is ready for them.
class Dialogs : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("mid");
        Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    }
    void Open(PopupNames name, const Value& data = {}) {
        Navigation::OpenPopup(name, data);
        Run(1);
    }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    // Appends and doesn't replace, so a callback that runs twice leaves "xx" and can't pass for
    // one that ran once. It writes to the fixture, so it must not be called after the test has
    // ended.
    std::function<void()> Note(std::string word) {
        return [this, word] { m_notes += word; };
    }

    // As a member it is there before SetUp boots the game and stays until the fixture has been
    // torn down.
    const UsualDay m_day;  // no sale is announced in the hub
    std::string m_notes;
};

TEST_F(Dialogs, ARefusedRequestSaysWhyAndATapOrTheBackKeyLeadsToTheHub) {
    static const Endpoint<NoRequest, BaseResponse> unknown{Method::Get, "api/game/nosuchthing"};
    // Either way leads through the splash screen back to the hub, which is also where the second
    // round starts from.
    for (const char* wayOn : {"- {tap: [568, 100]}", "- {key: Escape}"}) {
        SCOPED_TRACE(wayOn);
        Request(unknown);
        ASSERT_TRUE(RunUntil([] { return IsShown("NetworkRequestOverlay/Reason"); }));
        // Looks for the words within the reason, so other text may stand around them.
        EXPECT_NE(TextAt("NetworkRequestOverlay/Reason").find("There is no such request"), std::string::npos);

        Run(1);
        InputScript::Play(wayOn, "");
        EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::SplashScreen); }));
        EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::CarScreen); }));
        EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::NetworkRequestOverlay));
    }
}

TEST_F(Dialogs, EachWayOutOfAQuestionRunsItsOwnCallbackOnce) {
    // The back key and closing all popups count as closing and not as cancelling. The notes are
    // compared in full, so a confirm that also ran the close callback would fail.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { Tap("ConfirmationPopup/Confirm"); }, "confirm"},
        {[&] { Tap("ConfirmationPopup/Cancel"); }, "cancel"},
        {[&] { Tap("ConfirmationPopup/Close"); }, "close"},
        {[&] { PressBack(); }, "close"},
        {Navigation::CloseAllPopups, "close"},
    };
    for (const auto& [leave, expected] : cases) {
        m_notes.clear();
        const auto data = Make<ConfirmationPopupData>(Note("confirm"));
        data->m_cancelCallback = Note("cancel");
        data->m_closeCallback = Note("close");
        // Without this flag the case that taps Close would count on a button that the question
        // hasn't been asked to show.
        data->m_showCloseButton = true;
        Open(PopupNames::ConfirmationPopup, data);
        leave();
        Run(1);
        EXPECT_EQ(m_notes, expected);
        EXPECT_FALSE(IsOpen(PopupNames::ConfirmationPopup)) << expected;
    }
}

TEST_F(Dialogs, EachWayOutOfAMessageRunsItsCallbackOnce) {
    // A message has a single callback, and it runs whichever way the message is left. None at all
    // would leave the notes empty, two would make "xx".
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { Tap("MessagePopup/Confirm"); }, "the button"},
        {[&] { PressBack(); }, "the back key"},
        {Navigation::CloseAllPopups, "closing all"},
    };
    for (const auto& [leave, name] : cases) {
        m_notes.clear();
        Open(PopupNames::MessagePopup,
             Make<MessagePopupData>(std::string("Hello"), LocalisationKeys::BUTTON_OK, Note("x")));
        leave();
        Run(1);
        EXPECT_EQ(m_notes, "x") << name;
        EXPECT_FALSE(IsOpen(PopupNames::MessagePopup)) << name;
    }
}

TEST_F(Dialogs, AValuePickedOnTheWheelCountsOnlyWhenAccepted) {
    const Ref<SpinnerButton> button = m_preview->GetNode()->Add<SpinnerButton>();
    button->Init({{"Red", nullptr, "", {}}, {"Green", nullptr, "", {}}, {"Blue", nullptr, "", {}}}, 0);
    // The refused round has to come first: it must leave the value at 0, and after an accepted one
    // the value would be 2 already.
    for (const bool isAccepted : {false, true}) {
        button->OpenSpinner();
        Run(1);
        NodeAt("SpinnerPopup/Wheel")->Find<SpinnerDropdownScrollRect>()->AutoScrollToTargetIndex(2);
        // The wheel scrolls to its target over time, and accepting before it has arrived could
        // pick another value.
        Run(2);
        Tap(isAccepted ? "SpinnerPopup/Confirm" : "SpinnerPopup/Close");
        EXPECT_FALSE(IsOpen(PopupNames::SpinnerPopup));
        EXPECT_EQ(button->SelectedValue(), isAccepted ? 2 : 0);
    }
}

// The callback closes all popups while its own popup is being left, so the popup is asked to close
// a second time from within. The notes must end as "xx", one x for each of the two popups. A
// "close" among them would mean that the confirmed question had run its close callback too.
TEST_F(Dialogs, ACallbackThatClosesAllPopupsRunsOnce) {
    const auto closeAll = [this] {
        m_notes += "x";
        Navigation::CloseAllPopups();
    };
    Open(PopupNames::MessagePopup,
         Make<MessagePopupData>(std::string("Hello"), LocalisationKeys::BUTTON_OK, closeAll));
    Tap("MessagePopup/Confirm");
    const auto question = Make<ConfirmationPopupData>(closeAll);
    question->m_closeCallback = Note("close");
    Open(PopupNames::ConfirmationPopup, question);
    Tap("ConfirmationPopup/Confirm");
    EXPECT_EQ(m_notes, "xx");
    EXPECT_FALSE(ScreenManager::Get()->CurrentPopup());
}

// A question that gets the data of a message can't use the callback in it. It must still open and
// close, so that a wrong record doesn't leave the player stuck behind it.
TEST_F(Dialogs, WithAnotherPopupsRecordAQuestionRunsNothingAndCloses) {
    Open(PopupNames::ConfirmationPopup,
         Make<MessagePopupData>(std::string("Hello"), LocalisationKeys::BUTTON_OK, Note("x")));
    Tap("ConfirmationPopup/Confirm");
    EXPECT_EQ(m_notes, "");
    EXPECT_FALSE(IsOpen(PopupNames::ConfirmationPopup));
}

TEST_F(Dialogs, CallsToActionTakeThePlaceOfTheButton) {
    Open(PopupNames::MessagePopup,
         Make<MessagePopupData>(std::string("Hello"), std::vector{MessagePopupData::CallToAction::GoToShop},
                                "", Note("x")));
    EXPECT_TRUE(IsShown("MessagePopup/GoToShop"));
    for (const std::string hidden : {"Confirm", "SearchOnMap", "FindAnEvent", "Portrait"})
        EXPECT_FALSE(IsShown("MessagePopup/" + hidden)) << hidden;
    // Without the usual button the message is left by Close, which has to run the same callback.
    Tap("MessagePopup/Close");
    EXPECT_EQ(m_notes, "x");
}

TEST_F(Dialogs, TheSceneIsNotDrawnUntilTheLastBlurredPopupHasClosed) {
    const Ref<Camera> camera = ScreenCameras::Get()->MainCamera();
    const Ref<UIScreenShotBlur> blur = ScreenCameras::Get()->ScreenShotBlur();
    // A capture may be over long before the popup stands, so each of the 60 frames is asked and
    // one yes is enough.
    const auto capturesFor = [&](PopupNames name, const Value& data) {
        bool hasCaptured = false;
        Navigation::OpenPopup(name, data);
        for (int frame = 0; frame < 60; ++frame) {
            App::RunFrame();
            hasCaptured |= blur->CapturingBlur();
        }
        return hasCaptured;
    };
    EXPECT_TRUE(capturesFor(PopupNames::ConfirmationPopup, Make<ConfirmationPopupData>()));
    EXPECT_TRUE(camera->m_isCovered);
    EXPECT_FALSE(capturesFor(PopupNames::RateTheAppPopup, {})) << "it shares the picture";
    // One blurred popup has gone but the question below it still needs the picture, so the camera
    // stays covered until that is closed as well.
    Tap("RateTheAppPopup/Decline");
    EXPECT_TRUE(camera->m_isCovered);
    Tap("ConfirmationPopup/Cancel");
    EXPECT_FALSE(camera->m_isCovered);
}

TEST_F(Dialogs, ABlurredScreenTakesThePictureOverFromTheLastOne) {
    const Ref<UIScreenShotBlur> blur = ScreenCameras::Get()->ScreenShotBlur();
    std::string announced;
    // Listens to each change of the blurred background and writes them down in order, so that "off
    // on " can be told from a plain "on ".
    const RouterSubscription hears = EventRouter::Global().Subscribe(
        EventHandler([&](const Value& payload) { announced += payload.As<bool>() ? "on " : "off "; }),
        std::vector<EventCode>{GameUIEventCode::BlurredBackground_Active});
    struct Case {
        ScreenNames screen;
        bool captures;
        const char* announced;
    };
    // The order matters, as each step starts on the screen that the last one opened. The first
    // blurred screen takes the picture. The second gets it without a new capture, though the
    // background is announced as off and on again. The hub has no blur and just switches it off.
    for (const Case& c : {Case{ScreenNames::OptionsScreen, true, "on "},
                          Case{ScreenNames::InventoryHomeScreen, false, "off on "},
                          Case{ScreenNames::CarScreen, false, "off "}}) {
        SCOPED_TRACE(NameOf(c.screen));
        announced.clear();
        bool hasCaptured = false;
        Navigation::GoToScreen(c.screen);
        for (int frame = 0; frame < 40; ++frame) {
            App::RunFrame();
            hasCaptured |= blur->CapturingBlur();
        }
        EXPECT_EQ(hasCaptured, c.captures);
        EXPECT_EQ(announced, c.announced);
    }
}

TEST_F(Dialogs, HelpCanBeClosedFromItsLastPageOn) {
    Open(PopupNames::OffroadHelpPopup);
    EXPECT_FALSE(IsShown("OffroadHelpPopup/Previous"));
    Tap("OffroadHelpPopup/Next");
    // On the second of three pages neither closing all popups nor the back key may end the help,
    // and there is no close button to tap.
    Navigation::CloseAllPopups();
    PressBack();
    EXPECT_TRUE(IsOpen(PopupNames::OffroadHelpPopup));
    EXPECT_FALSE(IsShown("OffroadHelpPopup/Close"));

    Tap("OffroadHelpPopup/Next");
    EXPECT_EQ(TextAt("OffroadHelpPopup/Words"), Localise(Parse<LocalisationKeys>("OFFROAD_HELP_3")));
    EXPECT_FALSE(IsShown("OffroadHelpPopup/Next"));
    // Goes back to the second page, where Close was missing before. Having seen the last page once
    // is enough to keep it.
    Tap("OffroadHelpPopup/Previous");
    // The key is read while the popup is open, as its node can't be asked afterwards. The check
    // that the picture is cached now gives the later check its meaning.
    const std::string picture = NodeAt("OffroadHelpPopup/Picture")->Find<ScreenImageLoader>()->ImageKey();
    EXPECT_TRUE(ScreenImages::Get()->FindCachedImage(picture));
    Tap("OffroadHelpPopup/Close");
    EXPECT_FALSE(IsOpen(PopupNames::OffroadHelpPopup));
    EXPECT_FALSE(ScreenImages::Get()->FindCachedImage(picture)) << "help keeps its pictures in memory";
    EXPECT_TRUE(FeatureIntroPopup::HasAlreadySeenFeatureIntro(PopupNames::OffroadHelpPopup));
}

TEST_F(Dialogs, TheSocketsCoverHearsWhatCameBeforeIt) {
    // The cover waits for the event that is named in its payload, here the club's sync.
    const auto ask = [] {
        Navigation::OpenOverlay(
            OverlayNames::SocketRequestOverlay,
            Make<SocketRequestOverlay::Payload>(GameSocketEndpoint::Club,
                                                ClubEventCode::Network_ReceivedUserClubSync, ""));
    };
    ASSERT_TRUE(Show("EmptyScreen"));
    ask();
    // Sent right after the request to open, with no frame in between, so the answer is there
    // before the cover has come up. The cover must still learn of it, or it would stay for good.
    EventRouter::Route(ClubEventCode::Network_ReceivedUserClubSync);
    Run(1);
    EXPECT_FALSE(ScreenManager::Get()->GetOverlayInstance(OverlayNames::SocketRequestOverlay));
    ask();
    // The list holds the message first and the status second, while the shown reason names them
    // the other way round.
    EventRouter::Route(ClubEventCode::Network_ClubSocketFailedToConnect,
                       List<Value>{std::string("Refused"), 503});
    Run(1);
    EXPECT_EQ(TextAt("SocketRequestOverlay/Reason"), "Status: 503, Message: Refused");
}

TEST_F(Dialogs, TheSocketsCoverShowsFailuresAndIsGoneAfterSuccess) {
    ASSERT_TRUE(Show("SocketRequestOverlay"));
    // A bare number is not the list that the cover expects. It has to be ignored, without an error
    // being shown.
    EventRouter::Route(ClubEventCode::Network_ClubSocketFailedToConnect, 7);  // of the wrong shape
    EXPECT_FALSE(IsShown("SocketRequestOverlay/Error"));
    EventRouter::Route(ClubEventCode::Network_ClubSocketFailedToConnect,
                       List<Value>{std::string("Refused"), 503});
    EXPECT_EQ(TextAt("SocketRequestOverlay/Reason"), "Status: 503, Message: Refused");
    // A later failure of another kind replaces the reason that is already shown.
    EventRouter::Route(SocketEventCode::Network_SocketRequestFailed,
                       ToPayload(SocketRequestFailure{.code = 500}));
    EXPECT_TRUE(
        TextAt("SocketRequestOverlay/Reason").ends_with(Localise(LocalisationKeys::CLUB_CONNECTION_LOST)));

    // Shown afresh, the cover must not bring back the error of the last time.
    ASSERT_TRUE(Show("SocketRequestOverlay"));
    EXPECT_FALSE(IsShown("SocketRequestOverlay/Error"));
    EventRouter::Route(ClubEventCode::Network_ReceivedUserClubSync);
    Run(0.2);
    EXPECT_FALSE(ScreenManager::Get()->GetOverlayInstance(OverlayNames::SocketRequestOverlay));
}

}  // namespace
}  // namespace torvex::game
