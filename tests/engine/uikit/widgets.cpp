// Buttons behind the gate, triggers, hit zones and holders.
#include "caught_log.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/extensions.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/hit_zone.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex {

// A screen and a row of a list in one, that notes what it is told.
class Diary : public VantorScreenBase, public IItemEventListener {
    REGISTERED(Diary)
public:
    // Puts a space behind each word, so the expected stories end in one too.
    void Note(const std::string& word) { story += word + " "; }
    void NoteMove(MoveDirection direction) { Note(NameOf(direction)); }
    void Select(int index, const Ref<Node>&) override { Note(Format("select {0}", index)); }
    void Deselect(int index, const Ref<Node>&) override { Note(Format("deselect {0}", index)); }
    // A fixed number that can be recognised in the story, as in "select 7".
    int Index() const override { return 7; }
    bool IsSelected() const override { return m_isSelected; }
    void ToggleExpanded() override { Note("expand"); }
    // Just turns the flag over; the words in the story come from Select and Deselect.
    void ToggleSelected() override { m_isSelected = !m_isSelected; }

    // Public, so that tests can read it and empty it between scripts.
    std::string story;

private:
    bool m_isSelected = false;
};
DESCRIBE(Diary, VantorScreenBase) { OPERATIONS(Note, NoteMove); }

namespace {

using UiWidgets = UiTest;

TEST_F(UiWidgets, PassTheGate) {
    // The gate is still shut 0.2 s after a press and open again after 0.4 s, which is the whole
    // difference between these two scripts.
    constexpr char kTwoTaps[] = "- {tap: [100, 100]}\n- {at: 0.2, tap: [100, 100]}";
    constexpr char kTwoSlowTaps[] = "- {tap: [100, 100]}\n- {at: 0.4, tap: [100, 100]}";
    // The path starts at the button's node, so ../Diary is the component on the row above it.
    const std::string custom = "m_actionType: Custom, m_customEvents: {call: ../Diary.Note, with: go}";
    const std::string triggers =
        "m_onPointerDown: {call: ../Diary.Note, with: down}, m_onPointerUp: {call: ../Diary.Note, with: up}";
    struct Case {
        const char* name;
        std::string part;
        const char *script, *story;
    };
    // With a delay of 0.5 the slow second tap at 0.4 finds the first action still waiting and is
    // turned away. With multitouch it gets in at 0.2 and replaces the waiting one, so a single
    // "go" follows at about 0.7. A disabled button passes the gate like others, hence one "locked"
    // for two quick taps. Return repeats the last press, but at 0.1 it meets the shut gate. When a
    // trigger has to wait, its second "down" is swallowed while its "up" still arrives, so nothing
    // stays held.
    const Case cases[] = {
        {"a double tap runs one action", "VantorButton: {" + custom + "}", kTwoTaps, "go "},
        {"two taps run two", "VantorButton: {" + custom + "}", kTwoSlowTaps, "go go "},
        {"multitouch needn't wait", "VantorButton: {m_allowMultitouch: true, " + custom + "}", kTwoTaps,
         "go go "},
        {"a delay keeps the gate shut", "VantorButton: {m_delayActionBy: 0.5, " + custom + "}", kTwoSlowTaps,
         "go "},
        {"a newer click drops the delayed one",
         "VantorButton: {m_delayActionBy: 0.5, m_allowMultitouch: true, " + custom + "}", kTwoTaps, "go "},
        {"a disabled button says why",
         "VantorButton: {m_isInteractable: false, m_disabledActionType: Custom, m_disabledCustomEvents: "
         "{call: ../Diary.Note, with: locked}, " +
             custom + "}",
         kTwoTaps, "locked "},
        {"Return presses the last one again", "VantorButton: {" + custom + "}",
         "- {tap: [100, 100]}\n- {at: 0.4, key: Return}", "go go "},
        {"but not as a double press", "VantorButton: {" + custom + "}",
         "- {tap: [100, 100]}\n- {at: 0.1, key: Return}", "go "},
        {"a row is chosen and let go", "VantorButton: {m_actionType: ToggleSelected}", kTwoSlowTaps,
         "select 7 deselect 7 "},
        {"a row unfolds", "VantorButton: {m_actionType: ToggleExpanded}", kTwoTaps, "expand "},
        {"a trigger is exempt", "VantorEventTrigger: {" + triggers + "}", kTwoTaps, "down up down up "},
        {"or waits too, but always lets go",
         "VantorEventTrigger: {m_advanced: {m_allowMultitouch: false}, " + triggers + "}", kTwoTaps,
         "down up up "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> screen = Show(
            "  - node: Row\n    components: [Diary, ScreenEventCollector, ItemEventCollector]\n"
            "    children: [{node: It, components: [InvisibleHitZone, {" +
            c.part + "}]}]");
        // Lets the gate open again after the round before. The 1.5 s given to the script then
        // cover the latest action, a delay of 0.5 after a tap.
        RunFor(0.3);
        Play(c.script, 1.5);
        EXPECT_EQ(screen->FindInChildren<Diary>()->story, c.story);
        DestroyNow(screen);
    }
}

TEST_F(UiWidgets, TriggersHearOfDropsAndOfKeysWhileTheyAreChosen) {
    const Ref<Diary> diary = Show(R"(
  - node: Table
    components: [Diary]
    children:
      - node: Card
        components:
          - Rectangle: {anchor: [0, 0, 0.5, 1]}
          - InvisibleHitZone: {m_autoPadding: false}
          - VantorEventTrigger:
              m_onEndDrag: {call: ../Diary.Note, with: end}
              m_onMove: ../Diary.NoteMove
              m_onCancel: {call: ../Diary.Note, with: cancel}
      - node: Slot
        components:
          - Rectangle: {anchor: [0.5, 0, 1, 1]}
          - InvisibleHitZone: {m_autoPadding: false}
          - VantorEventTrigger:
              m_onDrop: {call: ../Diary.Note, with: drop}
              m_onUpdateSelected: {call: ../Diary.Note, with: frame})")
                                 ->FindInChildren<Diary>();
    struct Case {
        const char *name, *script, *story;
    };
    // The order matters, since the cases share one screen. The first needs nothing to be chosen;
    // the presses of the drags choose the card, and the last case sends its keys to it. The card
    // fills the left half of the screen, so 900 lies on the slot and 400 still on the card, where
    // nothing hears a drop. The slot hears of the drop before the card hears that its drag has
    // ended.
    const Case cases[] = {
        {"nothing is chosen yet", "- {key: Left}\n- {key: Escape}", ""},
        {"a drag to the slot",
         "- {press: [100, 100]}\n- {at: 0.1, move: [900, 100], in: 0.2}\n- {at: 0.4, release: true}",
         "drop end "},
        {"a drag that falls short",
         "- {press: [100, 100]}\n- {at: 0.1, move: [400, 100], in: 0.2}\n- {at: 0.4, release: true}", "end "},
        {"keys need no gate", "- {key: Left}\n- {at: 0.1, key: Up}\n- {at: 0.2, key: Escape}",
         "Left Up cancel "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Play(c.script);
        EXPECT_EQ(std::exchange(diary->story, ""), c.story);
    }
    // Chosen from code this time. The slot gets one word per frame while it is chosen, so two
    // frames give two and the frame after letting go adds none.
    Pointers::Select(diary->FindNode("Slot"));
    App::RunFrame();
    App::RunFrame();
    Pointers::Select(nullptr);
    App::RunFrame();
    EXPECT_EQ(diary->story, "frame frame ");
}

TEST_F(UiWidgets, ADelayedClickCanBeHurriedOnce) {
    const Ref<Diary> diary = Show(R"(
  - node: Row
    components: [Diary]
    children:
      - node: It
        components:
          - InvisibleHitZone
          - VantorButton: {m_delayActionBy: 1, m_actionType: Custom, m_customEvents: {call: ../Diary.Note, with: go}})")
                                 ->FindInChildren<Diary>();
    const Ref<VantorButton> button = diary->FindInChildren<VantorButton>();
    RunFor(0.3);
    // Stops at 0.4 s, well within the delay of 1 s, so the click is still waiting.
    Play("- {tap: [100, 100]}", 0.4);
    EXPECT_EQ(diary->story, "");
    const CaughtLog log;
    // Runs the waiting action at once and uses it up: when the delay would have run out, no second
    // "go" may follow.
    button->DelayedOnPointerClick();
    EXPECT_EQ(diary->story, "go ");
    RunFor(1.5);
    EXPECT_EQ(log.errors, 0);
    // Logs an error instead of running the action again.
    button->DelayedOnPointerClick();  // no click waits
    EXPECT_EQ(log.errors, 1);
    EXPECT_EQ(diary->story, "go ");
}

TEST_F(UiWidgets, ButtonsOfEachStyleAnswerARefusedPress) {
    for (const std::string style : {"Default", "PressureSensitive", "ToggleButton", "TabButton"}) {
        SCOPED_TRACE(style);
        const Ref<Node> screen = Show(
            "  - {node: It, components: [InvisibleHitZone, Animator, VantorAnimatedUI, {VantorButton: "
            "{m_isInteractable: false, m_animationType: " +
            style + "}}], children: [{node: Face, components: [Rectangle]}]}");
        RunFor(0.3);
        Play("- {tap: [100, 100]}");
        // The state still names the refusal after the animated element has gone to sleep, so both
        // can be checked once the movement is over.
        EXPECT_EQ(screen->FindInChildren<Animator>()->State(), "Refusing");
        EXPECT_TRUE(screen->FindInChildren<VantorAnimatedUI>()->IsAsleep());
        DestroyNow(screen);
    }
}

TEST_F(UiWidgets, WaitAMomentAfterScreensHaveLoaded) {
    RunFor(0.3);
    // While screens are awaited the gate stays shut however long it takes; even a whole second
    // doesn't open it.
    GestureController::SetWaitingForScreens(true);
    RunFor(1);
    EXPECT_FALSE(GestureController::CanPressButton(0, true));
    // The wait starts here: one frame of 0.04 s is too short, two are enough.
    GestureController::SetWaitingForScreens(false);
    App::RunFrame();  // 0.04 s
    EXPECT_FALSE(GestureController::CanPressButton(0, true));
    App::RunFrame();
    EXPECT_TRUE(GestureController::CanPressButton(0, true));
}

TEST_F(UiWidgets, HitZonesReachBeyondTheirParentUnseen) {
    const Ref<InvisibleHitZone> zone = Show(R"(
  - node: Small
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], position: [20, 20], size: [100, 40]}}]
    children: [{node: Zone, components: [InvisibleHitZone]}]
  - {node: Copy, components: [Rectangle]})")
                                           ->FindInChildren<InvisibleHitZone>();
    Canvas::LayoutNow();
    // The parent spans 20 to 120 and 20 to 60; automatic padding adds 5 on each side.
    ExpectNear(PlaceOf("Small/Zone"), {15, 15, 125, 65});
    // This point lies outside the parent but inside the padded zone.
    EXPECT_EQ(Canvas::HitsAt({16, 16}).size(), 1u);
    EXPECT_TRUE(DrawUi().empty());
    // This switch is shared by the zones rather than set on one of them, so it is turned off again
    // for the tests that follow.
    InvisibleHitZone::SetDebug(true);
    Canvas::LayoutNow();
    EXPECT_FALSE(DrawUi().empty());
    InvisibleHitZone::SetDebug(false);

    zone->SetNeverAutoPad(true);
    zone->SetPadding(30);
    // The copy also changes its parent: it is found beside Small before the call and under it
    // afterwards, at the zone's place.
    UIExtensionMethods::CloneOther(*Node::FindFromRoot("/Screen/Copy")->Find<Rectangle>(), *zone->Place());
    ExpectNear(PlaceOf("Small/Copy"), {15, 15, 125, 65});
}

TEST(UiHolders, KeepAnyEnumerationByItsName) {
    // Problems while reading fail the test. A wrong or incomplete name still reads without
    // complaint, and the error comes when Enum() looks it up.
    const auto read = [](const std::string& text) {
        SerializableEnum<> holder;
        YamlReader([](int, const std::string& what) {
            ADD_FAILURE() << what;
        }).Read(ParseYaml(text, ""), ShapeOf<SerializableEnum<>>(), &holder);
        return holder;
    };
    EXPECT_EQ(read("{m_enumType: SoundClipNames, m_enumStringName: Back}").Enum().If<SoundClipNames>(),
              SoundClipNames::Back);
    // Names are matched with their case, so "back" isn't Back.
    EXPECT_THROW(read("{m_enumType: SoundClipNames, m_enumStringName: back}").Enum(), ContentError);
    // A value name alone isn't enough, as it can't be looked up without its enumeration.
    EXPECT_THROW(read("{m_enumStringName: Back}").Enum(), Error);
    EXPECT_EQ(SerializableEnum<>(PopupNames::RacePopup).Enum().If<PopupNames>(), PopupNames::RacePopup);
    EXPECT_FALSE(SerializableEnum<>().HasValue());
}

TEST(UiHolders, TellNamesThatCodeCouldUse) {
    for (const char* name : {"Lap2", "_top", "a"})
        EXPECT_TRUE(UIExtensionMethods::IsValidIndentifier(name)) << name;
    // Refused are the empty name, a digit in front, signs other than the underscore, and letters
    // beyond ASCII.
    for (const char* name : {"", "2Laps", "top-bar", "top bar", "größe"})
        EXPECT_FALSE(UIExtensionMethods::IsValidIndentifier(name)) << name;
}

}  // namespace
}  // namespace torvex
