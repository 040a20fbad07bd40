// Screens, popups and overlays that are nothing but templates: they open, stack and close by events.
#include "caught_log.h"
#include "core/enum_utils.h"
#include "engine/render/particles.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/screens/screen_manager.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex {

// Keeps what it was handed, and fails when it is told to.
class Addressee : public VantorScreenBase {
    REGISTERED(Addressee)
public:
    // Turns each payload into one word, so that a test can compare a whole history: nothing and
    // lists get fixed words, a text stands for itself. Any other payload has to be convertible to
    // a text.
    void RefreshContent(const Value& payload) override {
        got.push_back(std::string(payload.IsNothing()         ? "nothing"
                                  : payload.Is<List<Value>>() ? "the list"
                                                              : payload.As<std::string>()));
        // Comes after the word is stored, so a call that fails is recorded as well.
        if (got.back() == "fail") throw Error("as it was told");
    }
    std::vector<std::string> got;
};
DESCRIBE(Addressee, VantorScreenBase) {}

namespace {

using Code = VantorUIEventCode;

// Drives a screen manager from outside, by events, taps and keys, as the game would. The manager
// comes from the template TestManager; what its screens tell on the way back through the global
// router is gathered in m_story. A typical test routes an event, lets time pass with RunFor
// because templates load over several frames, and then compares the story or asks the manager what
// is open.
class Screens : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        m_screens = InstantiateAs<VantorScreenManager>("TestManager");
        m_hears = EventRouter::Global().Subscribe<Code>(
            EventHandler([this](const EventCode& code, const Value& payload) {
                // Commands travel through the same router with names or lists as payload. Only
                // events that carry an existing screen are told by the screens themselves, so just
                // those enter the story.
                const auto screen = payload.If<Ref<VantorScreenBase>>();
                if (screen && *screen) m_story += NameOf(*code.If<Code>()) + " ";
            }));
        RunFor(0.3);  // the gate opens
    }
    // The path starts below the manager's node Screens. Play lets 0.6 seconds pass, enough for the
    // transitions in these templates to end.
    static void Tap(const std::string& path) { Play("- {tap: /Screens/" + path + "}"); }
    static void PressBack() { Play("- {key: Escape, for: 0.05}"); }
    // Empties the story as it reads it, so each expectation covers just what happened since the
    // last one.
    std::string Taken() { return std::exchange(m_story, ""); }

    Ref<VantorScreenManager> m_screens;
    std::string m_story;  // what screens told of themselves
    // Declared last and therefore destroyed first, before m_story, which its handler writes to.
    RouterSubscription m_hears;
};

TEST_F(Screens, LeadFromOneToTheNextAndBack) {
    // The stages in their order. They are compared as one text, so a stage that is missing,
    // doubled or out of place fails the test.
    const std::string opened = "ScreenOpened ScreenWillTransitionIn ScreenHasTransitionedIn ",
                      closed = "ScreenWillTransitionOut ScreenHasTransitionedOut ScreenClosed ";
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.2);
    SavePicture("screens_1_first");
    // Creation is told once, before the first opening. On the way back below the same screen opens
    // without it, because its instance was kept.
    EXPECT_EQ(Taken(), "ScreenCreated " + opened);

    Tap("TestScreen/Go");
    SavePicture("screens_2_next");
    // The old screen has closed completely before the next one is created. An overlay also tells
    // ScreenCreated, as popups do; only the later stages have names of their own.
    EXPECT_EQ(Taken(), closed + "ScreenCreated " + opened +
                           "ScreenCreated OverlayOpened OverlayWillTransitionIn OverlayHasTransitionedIn ");

    // A popup opens on top, so no stage of closing appears for the screen below it.
    Tap("TestShop/Ask");
    SavePicture("screens_3_popup");
    EXPECT_EQ(Taken(), "ScreenCreated PopupOpened PopupWillTransitionIn PopupHasTransitionedIn ");
    // In front of the screen, which reaches 12, whatever its template says.
    EXPECT_EQ(m_screens->GetPopupInstance(PopupNames::MessagePopup)->GetLowestSortingOrder(), 13);

    // The back key goes to the front first: it closes the popup, and only the next press leaves
    // the screen.
    PressBack();
    SavePicture("screens_4_popup_closed");
    EXPECT_EQ(Taken(), "PopupWillTransitionOut PopupHasTransitionedOut PopupClosed ");

    PressBack();
    SavePicture("screens_5_back");
    EXPECT_EQ(Taken(), closed + opened);
    EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
    PressBack();  // the first screen leads nowhere
    EXPECT_EQ(Taken(), "");
}

// Sends a command in many forms and checks which part of its payload reaches the screen. A name
// alone brings nothing along. Screens and popups get a list as a whole, whereas an overlay gets
// just the entry behind its name: {kOverlay, "news"} arrives as "news", but {kPopup, "news"} as
// the list.
TEST_F(Screens, GetTheirPartOfThePayload) {
    using L = List<Value>;
    constexpr auto kScreen = ScreenNames::GhostViewerScreen;
    constexpr auto kPopup = PopupNames::HardRacePopup;
    constexpr auto kOverlay = OverlayNames::SmallCarBar;
    struct Case {
        const char* name;
        Code code;
        Value payload;
        std::vector<std::string> got;  // none: nothing opens, and one error is logged
    };
    // A third entry of true opens an overlay at once, which refreshes it a second time without a
    // payload; hence "news" is followed by "nothing". From the empty payload on, the cases don't
    // fit their command: wrong kind, no entry, a text or a number in place of a name.
    const Case cases[] = {
        {"a screen's name", Code::GoToScreen, kScreen, {"nothing"}},
        {"a move", Code::GoToScreen, EventPayloadGoToScreen{kScreen, "news", true}, {"news"}},
        {"a screen in a list", Code::GoToScreen, L{kScreen, "news"}, {"the list"}},
        {"a popup's name", Code::OpenPopup, kPopup, {"nothing"}},
        {"a popup in a list", Code::OpenPopup, L{kPopup, "news"}, {"the list"}},
        {"an overlay alone in a list", Code::OpenOverlay, L{kOverlay}, {"nothing"}},
        {"an overlay with news", Code::OpenOverlay, L{kOverlay, "news"}, {"news"}},
        {"an overlay at once", Code::OpenOverlay, L{kOverlay, "news", true}, {"news", "nothing"}},
        {"no screen at all", Code::GoToScreen, {}, {}},
        {"a popup in a screen's list", Code::GoToScreen, L{kPopup}, {}},
        {"a screen as a popup", Code::OpenPopup, kScreen, {}},
        {"an empty list", Code::OpenPopup, L::New(), {}},
        {"a text as an overlay", Code::OpenOverlay, "SmallCarBar", {}},
        {"a text to close", Code::ClosePopup, "HardRacePopup", {}},
        {"a number to prewarm", Code::Prewarm, 3, {}},
        {"a number that is listed under another name", Code::GoToScreen, ScreenNames::EmptyScreen, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const CaughtLog log;
        EventRouter::Route(c.code, c.payload);
        RunFor(0.2);
        // Null if nothing was opened, which then compares as an empty history.
        const Ref<Addressee> addressee = m_screens->FindInChildren<Addressee>();
        EXPECT_EQ(addressee ? addressee->got : std::vector<std::string>(), c.got);
        // A command that can't be followed must be reported once and not silently dropped, nor
        // reported at several levels.
        EXPECT_EQ(log.errors, c.got.empty() ? 1 : 0);
        // Without this the next case could find the addressee of this one, with its old words.
        for (const Code all : {Code::DestroyAllScreens, Code::DestroyAllPopups, Code::DestroyAllOverlays})
            EventRouter::Route(all);
    }
}

// Sets up three states: a screen that is open, a popup that is loaded but closed, and an overlay
// that is open. News without a name goes to those that are open; news with a name reaches its
// addressee even while it is closed.
TEST_F(Screens, HearNewsByNameOrWhileTheyAreOpen) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::GhostViewerScreen);
    EventRouter::Route(Code::Prewarm, PopupNames::HardRacePopup);
    // Both requests come before a frame has run, so the overlay is still loading at the second
    // one. It opens once, with the later payload: "first" never arrives.
    EventRouter::Route(Code::OpenOverlay, List<Value>{OverlayNames::SmallCarBar, "first"});
    EventRouter::Route(Code::OpenOverlay, List<Value>{OverlayNames::SmallCarBar, "second"});
    RunFor(0.2);
    EventRouter::Route(Code::RefreshContent, "all");
    EventRouter::Route(Code::RefreshContent, List<Value>{PopupNames::HardRacePopup, "you"});
    // Names an addressee but brings no news, so the popup's history must not grow by a "nothing".
    EventRouter::Route(Code::RefreshContent, List<Value>{PopupNames::HardRacePopup});

    using Words = std::vector<std::string>;
    EXPECT_EQ(m_screens->CurrentScreen().As<Addressee>()->got, (Words{"nothing", "all"}));
    EXPECT_EQ(m_screens->GetPopupInstance(PopupNames::HardRacePopup).As<Addressee>()->got, Words{"you"});
    EXPECT_EQ(m_screens->GetOverlayInstance(OverlayNames::SmallCarBar).As<Addressee>()->got,
              (Words{"second", "all"}));
}

// Whoever closes them doesn't know whether they have loaded.
TEST_F(Screens, DontOpenOnceTheirReasonIsOver) {
    // Opens by name; closes with the payload that the closing event expects, which is empty for
    // the events that concern all of a kind.
    struct Case {
        Code open, close;
        Value name, closed;
    };
    constexpr auto kPopup = PopupNames::MessagePopup;
    constexpr auto kOverlay = OverlayNames::SmallCarBar;
    const Case cases[] = {{Code::OpenPopup, Code::ClosePopup, kPopup, kPopup},
                          {Code::OpenPopup, Code::DestroyPopup, kPopup, kPopup},
                          {Code::OpenPopup, Code::CloseAllPopups, kPopup, {}},
                          {Code::OpenPopup, Code::DestroyAllPopups, kPopup, {}},
                          {Code::OpenOverlay, Code::CloseOverlay, kOverlay, kOverlay},
                          {Code::OpenOverlay, Code::DestroyOverlay, kOverlay, kOverlay},
                          {Code::OpenOverlay, Code::DestroyAllOverlays, kOverlay, {}}};
    for (const Case& c : cases) {
        SCOPED_TRACE(NameOf(c.close));
        EventRouter::Route(c.open, c.name);
        // Routed without a frame in between, so the closing event meets a request that is still
        // waiting and has to cancel it. If it looked only at what is already open, the popup would
        // appear afterwards.
        EventRouter::Route(c.close, c.closed);
        RunFor(0.3);
        EXPECT_FALSE(m_screens->IsAnyPopupOpen() || m_screens->IsAnyOverlayOpen());
        // Requests shut the gate for buttons while they load. A cancelled one must open it again,
        // or no button could be pressed any more.
        EXPECT_TRUE(GestureController::CanPressButton(0, true));
        // The cancellation may concern the earlier request only and must not stick to the name.
        EventRouter::Route(c.open, c.name);
        RunFor(0.3);
        EXPECT_TRUE(m_screens->IsAnyPopupOpen() || m_screens->IsAnyOverlayOpen()) << "the next one opens";
        for (const Code all : {Code::DestroyAllPopups, Code::DestroyAllOverlays}) EventRouter::Route(all);
    }
}

TEST_F(Screens, LeaveTheBackKeyToWhatCoversThem) {
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(0.6);
    // Lies above the popup with its order of 900 and catches touches without showing anything, as
    // a foreign advert would.
    const Ref<Node> advert = Show(
        "  - {node: Advert, components: [{Canvas: {m_order: 900, m_overrideSorting: true}}, "
        "InvisibleHitZone]}");
    PressBack();
    EXPECT_TRUE(m_screens->IsAnyPopupOpen());
    // The same key works once the cover is gone, so it was the cover that held it back.
    DestroyNow(advert);
    RunFor(0.4);
    PressBack();
    EXPECT_FALSE(m_screens->IsAnyPopupOpen());
}

// Button 0 of a joystick acts as the back key and button 1 doesn't. The wrong button comes first,
// while there is still a popup that it could close.
TEST_F(Screens, GoBackWithAJoystickToo) {
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(0.6);
    Play("- {key: Joystick 1}");
    EXPECT_TRUE(m_screens->IsAnyPopupOpen());
    Play("- {key: Joystick 0}");
    EXPECT_FALSE(m_screens->IsAnyPopupOpen());
}

// The gate is what CanPressButton asks: it is shut while something loads or opens. Each mishap
// breaks off such a phase at another point, and after 0.3 seconds buttons must work again.
TEST_F(Screens, NeverLeaveTheGateShut) {
    struct Case {
        const char* name;
        std::function<void()> mishap;
    };
    const Case cases[] = {
        {"a screen fails as it arrives",
         [] {
             // The addressee throws on this word, in the middle of being opened.
             EventRouter::Route(Code::OpenOverlay, List<Value>{OverlayNames::SmallCarBar, "fail"});
         }},
        {"somebody else has destroyed a popup",
         [&] {
             EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
             RunFor(0.2);
             // Goes past the manager, which isn't told and may still hold the instance. The next
             // request has to notice that it is gone and make a new one.
             DestroyNow(m_screens->GetPopupInstance(PopupNames::MessagePopup)->GetNode());
             EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
             RunFor(0.2);
             EXPECT_TRUE(m_screens->IsPopupOpen(PopupNames::MessagePopup));
         }},
        {"the manager goes while it loads",
         [&] {
             // No frame runs before the manager is destroyed, so the request is still open then.
             // This case has to stay the last, because the one before it needs the manager.
             EventRouter::Route(Code::OpenPopup, PopupNames::OfferPopup);
             DestroyNow(m_screens->GetNode());
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        c.mishap();
        RunFor(0.3);
        EXPECT_TRUE(GestureController::CanPressButton(0, true));
    }
}

// A listener closes the screen from within one of its own stages, so the opening goes on in a
// screen that is already closed. It must notice this after each stage and not show itself or its
// overlays.
TEST_F(Screens, StayUnseenWhenAStageOfTheirOpeningClosesThem) {
    for (const Code stage :
         {Code::ScreenOpened, Code::ScreenWillTransitionIn, Code::ScreenHasTransitionedIn}) {
        SCOPED_TRACE(NameOf(stage));
        // Hears this one stage, and lasts until the end of the round, so the next round closes at
        // its own stage only.
        const RouterSubscription closes = EventRouter::Global().Subscribe(
            EventHandler([](const Value& payload) { payload.As<Ref<VantorScreenBase>>()->Close(); }),
            std::vector<EventCode>{stage});
        EventRouter::Route(Code::GoToScreen, ScreenNames::ShopScreen);
        RunFor(0.2);
        EXPECT_FALSE(m_screens->IsAnyScreenOpen() || m_screens->IsAnyOverlayOpen());
        // Looks at what is really drawn: a canvas left on by mistake would show here even if the
        // manager thinks that nothing is open.
        EXPECT_TRUE(DrawUi().empty());
        // Makes the next round start with a new instance, and not with one that was closed
        // halfway.
        EventRouter::Route(Code::DestroyScreen, ScreenNames::ShopScreen);
    }
}

TEST_F(Screens, StaySeenWhenOpenedAtOnceWhileTheyFadeOut) {
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(1);
    const Ref<VantorScreenBase> popup = m_screens->GetPopupInstance(PopupNames::MessagePopup);
    // Only one frame of the fading out passes before the popup is opened again, so its end is
    // still ahead.
    popup->Close();
    App::RunFrame();
    popup->OpenImmediate(false);
    // Long enough for the old fading out to end. If opening at once didn't stop it, it would
    // switch off the canvas or leave the group transparent now.
    RunFor(1);
    EXPECT_TRUE(popup->Canvases().front()->IsEnabled());
    EXPECT_EQ(popup->CanvasGroup()->Alpha(), 1);
}

// A screen opens the overlays that it lists, and its optional ones change that list: Active adds,
// Disabled takes away, and the OneShot kinds do so for a single opening. With DisabledOneShot the
// bar is missing at first and is back the second time.
TEST_F(Screens, ChooseTheOverlaysThatComeAlong) {
    using State = OptionalOverlayNamesClass::StateName;
    constexpr auto kBar = OverlayNames::TopBar,
                   kChat = OverlayNames::ClubChatOverlay;  // the shop lists the bar
    struct Case {
        const char* name;
        OptionalOverlayNamesClass optional;
        bool isOpenAtFirst, isOpenLater;
    };
    const Case cases[] = {{"one more", {kChat, State::Active}, true, true},
                          {"one more, once", {kChat, State::ActiveOneShot}, true, false},
                          {"one less", {kBar, State::Disabled}, false, false},
                          {"one less, once", {kBar, State::DisabledOneShot}, false, true},
                          {"no wish", {kBar, State::None}, true, true}};
    // Loads the shop without opening it, because the wishes have to be set on an instance before
    // it opens.
    EventRouter::Route(Code::Prewarm, ScreenNames::ShopScreen);
    RunFor(0.2);
    const Ref<VantorScreenBase> shop = m_screens->GetScreenInstance(ScreenNames::ShopScreen);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Set once for both openings, so the second one shows whether the wish was used up.
        // Assigning the whole list also removes the wish of the case before.
        shop->OptionalOverlays() = {c.optional};
        for (const bool isOpen : {c.isOpenAtFirst, c.isOpenLater}) {
            shop->Open();
            RunFor(0.2);
            EXPECT_EQ(m_screens->IsOverlayOpen(c.optional.Overlay.Value()), isOpen);
            shop->Close();
        }
    }
}

// Particles aren't hidden along with their canvas, so the screen has to stop and start them. No
// frame runs between a call and its check: the change must be immediate.
TEST_F(Screens, SparkleOnlyWhileTheyAreSeen) {
    const Ref<Node> node = Show(
        "  - {node: Prize, components: [CanvasGroup, VantorScreenBase], children: [{node: Sparks, "
        "components: "
        "[Mask, {ParticleSystem: {m_rate: 50}}]}]}");
    const Ref<VantorScreenBase> screen = node->FindInChildren<VantorScreenBase>();
    const Ref<ParticleSystem> sparks = node->FindInChildren<ParticleSystem>();
    screen->Open();
    RunFor(0.2);
    screen->ToggleVisibility(false);
    EXPECT_FALSE(sparks->IsPlaying());
    screen->ToggleVisibility(true);
    EXPECT_TRUE(sparks->IsPlaying());
    screen->Close();
    EXPECT_FALSE(sparks->IsPlaying());
    // Closing also switches off the mask on the same node, and opening has to bring back both.
    EXPECT_FALSE(sparks->Find<Mask>()->IsEnabled());
    screen->Open();
    EXPECT_TRUE(sparks->IsPlaying());
    EXPECT_TRUE(sparks->Find<Mask>()->IsEnabled());
}

// Asks for seven popups at once. The manager spreads their loading over frames, so that a burst of
// requests doesn't cost one long frame.
TEST_F(Screens, LoadAFewAtATime) {
    const PopupNames all[] = {PopupNames::MessagePopup, PopupNames::OfferPopup,     PopupNames::RewardsPopup,
                              PopupNames::DailyPopup,   PopupNames::ClubIntroPopup, PopupNames::AirportPopup,
                              PopupNames::FacebookPopup};
    for (const PopupNames name : all) EventRouter::Route(Code::OpenPopup, name);
    // The gate shuts with the request itself, before any frame has run, so that no button can be
    // pressed in the meantime.
    EXPECT_FALSE(GestureController::CanPressButton(0, true));
    const auto countOpen = [&] {
        return std::count_if(std::begin(all), std::end(all),
                             [&](PopupNames name) { return m_screens->IsPopupOpen(name); });
    };
    App::RunFrame();
    App::RunFrame();
    // An upper limit only: on a slow machine fewer may be open by now, which is fine.
    EXPECT_LE(countOpen(), 5);
    // What they need is read beside the game, so a busy machine takes more frames.
    for (int frame = 0; frame < 1000 && countOpen() < 7; ++frame) App::RunFrame();
    EXPECT_EQ(countOpen(), 7);
    RunFor(0.1);
    EXPECT_TRUE(GestureController::CanPressButton(0, true));
}

TEST_F(Screens, OpenWhatIsJustBeingMadeReady) {
    // The request to open finds the template already loading. It must neither be dropped as a
    // repetition nor load a second instance, but turn the preparation into an opening.
    EventRouter::Route(Code::Prewarm, ScreenNames::CarScreen);
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.2);
    EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
    // The counterpart: without a request to open, the screen is loaded and stays closed.
    EventRouter::Route(Code::Prewarm, ScreenNames::OptionsScreen);
    RunFor(0.2);
    EXPECT_TRUE(m_screens->IsScreenInstanceLoaded(ScreenNames::OptionsScreen));
    EXPECT_FALSE(m_screens->IsScreenOpen(ScreenNames::OptionsScreen));
}

// The next screen must be known to be usable before the current one closes; otherwise a failure
// would leave the player with an empty display.
TEST_F(Screens, StayWhenTheNextOneCantCome) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.2);
    struct Case {
        const char* name;
        Value payload;
    };
    // The missing template is asked for twice, because a failed load must not leave a mark that
    // makes the second request wait or pass silently.
    const Case cases[] = {{"a template that is missing", ScreenNames::FusionScreen},
                          {"the same again", ScreenNames::FusionScreen},
                          {"a template without a screen", ScreenNames::TestRaceScreen},
                          {"not in the lists", ScreenNames::HUD},
                          {"none", ScreenNames::None},
                          {"a popup's name", PopupNames::MessagePopup},
                          {"nothing", Value()}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const CaughtLog log;
        EventRouter::Route(Code::GoToScreen, c.payload);
        RunFor(0.2);
        // Something has to be logged each time, but it needn't be an error, and there may be at
        // most one.
        EXPECT_FALSE(log.lines.empty());
        EXPECT_LE(log.errors, 1);
        EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
        EXPECT_TRUE(GestureController::CanPressButton(0, true));
    }
}

TEST_F(Screens, StayWhenTheirButtonLeadsNowhere) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::CarScreen);
    RunFor(0.4);
    m_screens->FindNode("TestScreen/Go")
        ->Find<VantorButton>()
        ->SetTargetScreen(ScreenNames::FusionScreen);  // has no template here
    // Starts after the target was changed, so the single line expected below comes from the tap.
    const CaughtLog log;
    Tap("TestScreen/Go");
    EXPECT_EQ(log.lines.size(), 1u);
    EXPECT_TRUE(m_screens->IsScreenOpen(ScreenNames::CarScreen));
}

// Goes three screens deep and back by two. Each press must lead to the screen before the current
// one, and not to and fro between the last two.
TEST_F(Screens, LeadBackTheWayThatWasGone) {
    const ScreenNames way[] = {ScreenNames::CarScreen, ScreenNames::OptionsScreen, ScreenNames::ClubScreen};
    for (const ScreenNames name : way) {
        EventRouter::Route(Code::GoToScreen, name);
        RunFor(0.4);
    }
    for (const ScreenNames name : {way[1], way[0]}) {
        PressBack();
        EXPECT_EQ(m_screens->CurrentScreen()->ScreenName(), name);
    }
    // The current screen is the first of the way here, so there is no earlier one for it to lead
    // back to.
    m_screens->CurrentScreen()->SetBackAction(BackActionType::RaycastSendBack);  // to itself, but only once
    PressBack();
    EXPECT_TRUE(m_screens->IsScreenOpen(way[0]));
}

// Stages are told once each, whichever way an opening ends. The three parts check closing at once,
// closing during a transition, and waking the animator after one.
TEST_F(Screens, TellEachStageOnceAlsoInAPauseAndWhenCutShort) {
    EventRouter::Route(Code::GoToScreen, ScreenNames::ShopScreen);
    RunFor(0.2);
    Taken();
    EventRouter::Route(Code::CloseOverlay, OverlayNames::TopBar);
    // No frame has run since the event, so this overlay goes through all of its closing stages
    // within the call.
    EXPECT_EQ(Taken(), "OverlayWillTransitionOut OverlayHasTransitionedOut OverlayClosed ");

    // Stops the scaled time. RunFor measures real time and goes on, and so must the transitions,
    // since popups are also used in a pause.
    Clock::SetScale(0);
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(0.2);
    // After 0.2 seconds the popup is still on its way in, so its last stage is missing.
    EXPECT_EQ(Taken(), "ScreenCreated PopupOpened PopupWillTransitionIn ");
    EventRouter::Route(Code::CloseAllPopups);
    RunFor(1);
    // The opening was cut short, so PopupHasTransitionedIn must not be told later, not even after
    // a full second.
    EXPECT_EQ(Taken(), "PopupWillTransitionOut PopupHasTransitionedOut PopupClosed ");
    EventRouter::Route(Code::OpenPopup, PopupNames::MessagePopup);
    RunFor(1);
    // Restarts the animator after the opening has ended; its last stage must not be told a second
    // time.
    m_screens->GetPopupInstance(PopupNames::MessagePopup)->AnimManager()->WakeAnimator();
    RunFor(1);
    EXPECT_EQ(Taken(), "PopupOpened PopupWillTransitionIn PopupHasTransitionedIn ");
    // The scale belongs to the clock that all tests share; left at 0, it would stop the scaled
    // time for those that follow.
    Clock::SetScale(1);
}

// Screens, popups and overlays share one row of numbers. If there were 40 screens besides None,
// they would have 0 to 39, the first popup 40, and the first overlay 40 plus the number of popups.
TEST_F(Screens, HaveOneNumberForEachName) {
    using Manager = VantorScreenManager;
    // All but the names None, one kind behind the other.
    const int screens = EnumUtils::Count<ScreenNames>() - 1, popups = EnumUtils::Count<PopupNames>() - 1;
    const int all = screens + popups + EnumUtils::Count<OverlayNames>() - 1;
    // A fixed number, while the others are worked out from the counts: it also notices when the
    // screens before this one shift.
    EXPECT_EQ(Manager::EnumToResourceIndex(ScreenNames::PrivacySettingsScreen), 37);
    EXPECT_EQ(Manager::EnumToResourceIndex(PopupNames::RacePopup), screens);
    EXPECT_EQ(Manager::EnumToResourceIndex(OverlayNames::TopBar), screens + popups);
    EXPECT_EQ(Manager::EnumToResourceIndex(PopupNames::None), -1);
    EXPECT_EQ(Manager::ResourceIndexToEnum(screens).If<PopupNames>(), PopupNames::RacePopup);
    EXPECT_EQ(Manager::ResourceIndexToEnum(screens + popups).If<OverlayNames>(), OverlayNames::TopBar);
    // One past the last valid number. This and -1 lie outside the row, and both give the None of
    // the screens.
    EXPECT_EQ(Manager::ResourceIndexToEnum(all).If<ScreenNames>(), ScreenNames::None);
    EXPECT_EQ(Manager::ResourceIndexToEnum(-1).If<ScreenNames>(), ScreenNames::None);
}

// Two screens on the same depth, one of which is just leaving.
TEST_F(Screens, MoveOutOfEachOthersWay) {
    struct Case {
        const char* name;
        std::array<int, 2> current, incoming;  // lowest and highest order
        int movedTo;                           // lowest order of the incoming one afterwards
    };
    // If the ranges get in each other's way, the incoming screen moves to just above the current
    // one: {5, 8} against {2, 6} gives 8 + 1 = 9. It stays where it is if it begins behind the
    // other, as 4 does after 3, or if it reaches around it on both sides, as {0, 9} does with {3,
    // 4}.
    const Case cases[] = {
        {"the same lowest order", {0, 3}, {0, 1}, 4}, {"one begins behind the other", {0, 3}, {4, 6}, 4},
        {"one ends in the other", {5, 8}, {2, 6}, 9}, {"one begins in the other", {0, 3}, {3, 9}, 4},
        {"one around the other", {3, 4}, {0, 9}, 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Overwrites the orders from the template on the first two canvases, so both screens need
        // at least two. It also needs their instances, which is why both are loaded before it is
        // called.
        const auto setOrders = [&](ScreenNames name, const std::array<int, 2>& orders) {
            const auto& canvases = m_screens->GetScreenInstance(name)->Canvases();
            for (size_t i = 0; i < 2; ++i) canvases[i]->m_order = orders[i];
        };
        EventRouter::Route(Code::Prewarm, ScreenNames::BonusRewardsScreen);
        EventRouter::Route(Code::GoToScreen, ScreenNames::ResultScreen);
        RunFor(0.2);
        setOrders(ScreenNames::ResultScreen, c.current);
        setOrders(ScreenNames::BonusRewardsScreen, c.incoming);
        EventRouter::Route(Code::GoToScreen, ScreenNames::BonusRewardsScreen);
        // Read at once, without a frame: the incoming screen is ready and has to be moved as it
        // opens, while the other one is still leaving.
        EXPECT_EQ(m_screens->GetScreenInstance(ScreenNames::BonusRewardsScreen)->GetLowestSortingOrder(),
                  c.movedTo);
        // Destroys the manager together with its screens, so that every case begins with the
        // orders of the templates.
        TearDown();  // who has moved once is remembered
        m_screens = InstantiateAs<VantorScreenManager>("TestManager");
        RunFor(0.1);
    }
}

TEST_F(Screens, AreThoseOfTheGroupThatTheDeviceIsIn) {
    // Has to be set before the screen is asked for, because the group decides which template is
    // loaded.
    ScreenResource::SetABTestingGroup(ScreenResource::ABGroup::B);
    EventRouter::Route(Code::GoToScreen, ScreenNames::ClubScreen);
    RunFor(0.2);
    EXPECT_EQ(m_screens->CurrentScreen()->GetNode()->Name(), "TestDeep");
    // The group is shared by the whole program; if it stayed, later tests would get the templates
    // of group B.
    ScreenResource::SetABTestingGroup(ScreenResource::ABGroup::None);
}

// Needs no canvas and no manager: it reads one entry from a text and asks it for its path under
// different groups.
TEST(ScreenTemplates, DependOnTheGroupOfPlayers) {
    using Group = ScreenResource::ABGroup;
    struct Case {
        const char* name;
        bool isTested;
        Group group;
        const char* path;
    };
    // Whatever finds no path of its own falls back to the usual one: no group, a group whose entry
    // has no path, a group without an entry, and a comparison that is switched off even though B
    // is listed.
    const Case cases[] = {{"no group", true, Group::None, "Usual"},
                          {"the second one's", true, Group::B, "Other"},
                          {"a group without a template", true, Group::C, "Usual"},
                          {"a group that isn't listed", true, Group::E, "Usual"},
                          {"no comparison", false, Group::B, "Usual"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        ScreenResource resource;
        // The first entry names no group. It must not be taken for players without one, who get
        // Usual and not First.
        const std::string entry =
            std::string("{m_prefabPath: Usual, m_enableABTesting: ") + (c.isTested ? "true" : "false") +
            ", m_abTests: [{m_prefabPath: First}, {m_abGroup: B, m_prefabPath: Other}, {m_abGroup: C}]}";
        YamlReader([](int, const std::string& what) {
            ADD_FAILURE() << what;
        }).Read(ParseYaml(entry, ""), ShapeOf<ScreenResource>(), &resource);
        ScreenResource::SetABTestingGroup(c.group);
        EXPECT_EQ(resource.PrefabPath(), c.path);
    }
    ScreenResource::SetABTestingGroup(Group::None);
}

}  // namespace
}  // namespace torvex
