// Switches, held buttons, tooltips, dragging and the fast number label.
#include "allocations.h"
#include "caught_log.h"
#include "engine/uikit/glyph_atlas.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/screens/screen_manager.h"
#include "engine/uikit/widgets/gesture_controller.h"
#include "engine/uikit/widgets/rapid_action_button.h"
#include "engine/uikit/widgets/rectangle_helpers.h"
#include "engine/uikit/widgets/text_float.h"
#include "engine/uikit/widgets/toggles.h"
#include "engine/uikit/widgets/tooltip.h"
#include "engine/uikit/widgets/vantor_slider.h"

namespace torvex {

// A screen that notes what its held buttons tell it.
class Pedals : public VantorScreenBase {
    REGISTERED(Pedals)
public:
    // A refused start is noted too, because the call is logged before the answer goes back. The
    // button then skips the act but still tells the end, hence "start end ".
    bool RapidActionStart(RapidActionType, const std::string&, const Ref<Node>&) override {
        calls += "start ";
        return accepts;
    }
    void RapidAction(RapidActionType, const std::string& custom, const Ref<Node>&) override {
        calls += "act" + custom + " ";
    }
    void RapidActionEnd(RapidActionType, const std::string&, const Ref<Node>&) override { calls += "end "; }

    std::string calls;
    bool accepts = true;
};
DESCRIBE(Pedals, VantorScreenBase) { FIELDS(accepts); }

namespace {

class UiControls : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        RunFor(0.3);  // the gate opens
    }
    // The time scale is shared by the whole program, and one test here sets it to 0. Putting it
    // back here and not in that test keeps the clock running for the next one even if a test ends
    // early.
    void TearDown() override {
        Clock::SetScale(1);
        UiTest::TearDown();
    }
    template <class T>
    static Ref<T> At(const std::string& path) {
        return Node::FindFromRoot("/Screen/" + path)->Find<T>();
    }
};

TEST_F(UiControls, AGroupKeepsAtMostOneSwitchOn) {
    struct Case {
        const char* name;
        bool allowsOff;
        std::function<void()> act;
        const char* announced;
    };
    const auto tap = [](const char* name) {
        return [name] { Play(Format("- {{tap: /Screen/Group/{0}}}", name)); };
    };
    // A starts on and B off. The switch that goes off tells it before the one that goes on, hence
    // "A- B+ ". A refused switching off is announced as well, "B- A+ ", though neither state has
    // changed. SetAllTogglesOff overrides the rule that one must stay on. A disabled member stands
    // outside the group: B goes on beside A, which says nothing.
    const Case cases[] = {
        {"another one", false, tap("B"), "A- B+ "},
        {"the last one must stay on", false, tap("A"), "B- A+ "},
        {"or may go off", true, tap("A"), "A- "},
        {"all off by code", false, [] { At<ToggleSwitchGroup>("Group")->SetAllTogglesOff(); }, "A- B- "},
        {"a disabled member leaves the others alone", false,
         [] { At<ToggleSwitch>("Group/B")->SetEnabled(false), At<ToggleSwitch>("Group/B")->Set(true); },
         "B+ "},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> screen = Show(R"(
  - node: Group
    components: [ToggleSwitchGroup, Row]
    children:
      - {node: A, components: [{Rectangle: {size: [99, 99]}}, Image, {ToggleSwitch: {m_IsOn: true, m_toggleSwitchGroup: ..}}]}
      - {node: B, components: [{Rectangle: {size: [99, 99]}}, Image, {ToggleSwitch: {m_toggleSwitchGroup: ..}}]}
)");
        At<ToggleSwitchGroup>("Group")->m_AllowSwitchOff = c.allowsOff;
        // The listeners hold this string by reference, so DestroyNow has to end the screen before
        // the string goes out of scope. They take the name by value, as the loop variable is gone
        // when they are called.
        std::string announced;
        for (const std::string name : {"A", "B"})
            At<ToggleSwitch>("Group/" + name)
                ->AddValueChangedListener([&, name](bool isOn) { announced += name + (isOn ? "+ " : "- "); },
                                          false);
        App::RunFrame();
        EXPECT_EQ(std::exchange(announced, ""), "A+ B- ") << "each tells its state at the start";
        c.act();
        EXPECT_EQ(announced, c.announced);
        EXPECT_EQ(At<ToggleSwitchGroup>("Group")->m_AllowSwitchOff, c.allowsOff);
        DestroyNow(screen);
    }
}

TEST_F(UiControls, ATabShowsItsPanelAndASliderItsValue) {
    Show(R"(
  - {node: Tab, components: [Image, {VantorTab: {m_panel: ../Panel}}]}
  - {node: Panel}
  - {node: Slider, components: [{VantorSlider: {m_text: Value, m_value: 0.5}}], children: [{node: Value, components: [Label]}]}
)");
    const Ref<Node> panel = Node::FindFromRoot("/Screen/Panel");
    EXPECT_FALSE(panel->IsActive());
    Play("- {tap: [100, 100]}");
    EXPECT_TRUE(panel->IsActive());

    EXPECT_EQ(At<Label>("Slider/Value")->GetText(), "0.50");
    // A precision of 7 yields four decimals, so the slider limits it. No frame runs in between:
    // the setter itself has to rewrite the label.
    At<VantorSlider>("Slider")->SetPrecision(7);
    EXPECT_EQ(At<Label>("Slider/Value")->GetText(), "0.5000");
}

TEST_F(UiControls, AHeldButtonTellsItsScreen) {
    constexpr char kHold[] = "- {press: [100, 100]}\n- {at: 1.2, release: true}";
    // The finger comes down at x = 400, outside the button, which covers 0 to 200. It moves in
    // from 0.1 to 0.3, out again from 0.4 to 0.6, and lifts at 0.8. Start and end must therefore
    // come from crossing the edge, not from the press and the release.
    constexpr char kSlideThrough[] =
        "- {press: [400, 100]}\n- {at: 0.1, move: [100, 100], in: 0.2}\n"
        "- {at: 0.4, move: [400, 100], in: 0.2}\n- {at: 0.8, release: true}";
    constexpr char kKey[] = "- {key: Space, for: 0.3}";
    struct Case {
        const char *name, *button, *script, *calls;
        bool isAccepted = true, isPaused = false, isCovered = false;
    };
    // A hold of 1.2 seconds gives three acts at the default cooldown, while a cooldown of 0 means
    // one act and no repeating. Of the two taps, the second comes after 0.3 seconds, within the
    // cooldown: it gets its start and end but no act. A key gets not even a start while the popup
    // covers the button.
    const Case cases[] = {
        {"a cooldown repeats", "m_actionType: Primary", kHold, "start act act act end "},
        {"none doesn't", "m_actionType: Primary, m_cooldownTime: 0", kHold, "start act end "},
        {"gas acts once", "m_actionType: Gas", kHold, "start act end "},
        {"a second press waits", "m_actionType: Custom", "- {tap: [100, 100]}\n- {at: 0.3, tap: [100, 100]}",
         "start actcustom1 end start end "},
        {"a refused start", "m_actionType: Primary", kHold, "start end ", false},
        {"a pause stops the cooldown", "m_actionType: Primary", kHold, "start act end ", true, true},
        {"sliding in and out", "m_actionType: Gas", kSlideThrough, "start act end "},
        {"sliding over a disabled one", "m_actionType: Gas, m_interactable: false", kSlideThrough, ""},
        {"a key", "m_actionType: Gas, m_keyMappings: [Space]", kKey, "start act end "},
        {"a key under a popup", "m_actionType: Gas, m_keyMappings: [Space]", kKey, "", true, false, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> screen =
            Show(Format(R"(
  - node: Hud
    components: [{{Pedals: {{accepts: {1}}}}}, ScreenEventCollector]
    children: [{{node: It, components: [{{Rectangle: {{anchor: bottom-left, size: [200, 200]}}}}, {{Image: {{m_raycastTarget: true}}}}, {{VantorRapidActionButton: {{{0}}}}}]}}]
  - {{node: Popup, active: {2}, components: [{{Image: {{m_raycastTarget: true}}}}]}}
)",
                        c.button, c.isAccepted ? "true" : "false", c.isCovered ? "true" : "false"));
        // The script goes on while the game's time stands still, since the release must still
        // yield "end ". The scale is set in each pass, so a paused case doesn't reach into the
        // next.
        Clock::SetScale(c.isPaused ? 0 : 1);
        Play(c.script, 1.5);
        EXPECT_EQ(At<Pedals>("Hud")->calls, c.calls);
        DestroyNow(screen);
    }
}

TEST_F(UiControls, AHeldButtonLetsGoWhenItsCanvasIsHidden) {
    const Ref<Node> screen = Show(R"(
  - node: Hud
    components: [Pedals, ScreenEventCollector]
    children: [{node: It, components: [InvisibleHitZone, UISleepMonoUpdate, {VantorRapidActionButton: {m_actionType: Jump}}]}]
)");
    // Play stops at 0.2 with the finger still down, so the canvas is disabled under a held button.
    // The release at 1 falls into the second that follows and must not add another end.
    Play("- {press: [100, 100]}\n- {at: 1, release: true}", 0.2);
    screen->Find<Canvas>()->SetEnabled(false);
    RunFor(1);
    EXPECT_EQ(At<Pedals>("Hud")->calls, "start act end ");
}

// ---------------------------------------------------------------- tooltips

class Tooltips : public UiControls {
protected:
    void SetUp() override {
        UiControls::SetUp();
        m_screens = InstantiateAs<VantorScreenManager>("TooltipManager");
    }
    // The place is the lower left corner of a control of 60 by 60, so (500, 300) puts its middle
    // at (530, 330). The extra fields are pasted in among others and need a comma at their end
    // unless they are empty.
    static Ref<Node> ShowControl(const Vector2& place, const std::string& fields = "") {
        return Show(Format(R"(
  - node: Control
    components: [{{Rectangle: {{anchor: bottom-left, position: [{0}, {1}], size: [60, 60]}}}}, Image, Toggle]
    children: [{{node: Tip, components: [{{UITooltipComponent: {{m_tooltipOverlay: CrossPromoOverlay, m_selectable: .., {2}
                 m_bodyString: "Fuel comes back by itself, one pip every five minutes, until the tank is full."}}}}]}}]
)",
                           place.x, place.y, fields));
    }
    bool IsOpen() const { return m_screens->IsOverlayOpen(OverlayNames::CrossPromoOverlay); }
    static Box Frame() {
        const auto corners =
            Node::FindFromRoot("/Screens/TestTooltip/Tip/Frame")->Find<Rectangle>()->WorldCorners();
        return {Vector2(corners[0]), Vector2(corners[2])};
    }

    Ref<VantorScreenManager> m_screens;
};

TEST_F(Tooltips, StayOnTheScreen) {
    struct Case {
        const char* name;
        Vector2 control;
        float left;
        bool isAbove;
    };
    // The frame is 324 wide and centred on the control where there is room: 500 + 30 - 162 = 368.
    // At the upper left that sum gives 30 - 162 = -132, so the frame is pushed in to a margin of
    // 10. At the lower right it would reach 1076 + 30 + 162 = 1268 on a screen 1136 wide, so its
    // right edge is held at 1126.
    for (const Case& c : {Case{"the middle", {500, 300}, 530 - 162, false},
                          {"the lower edge", {500, 20}, 530 - 162, true},
                          {"the upper left corner", {0, 580}, 10, false},
                          {"the lower right", {1076, 0}, 1126 - 324, true}}) {
        SCOPED_TRACE(c.name);
        const Ref<Node> screen = ShowControl(c.control);
        Play("- {tap: /Screen/Control}", 0.4);
        ASSERT_TRUE(IsOpen());
        EXPECT_NEAR(Frame().low.x, c.left, 0.01f);
        EXPECT_NEAR(Frame().Size().x, 300 + 24, 0.01f);
        // Above, the frame begins after the control's height of 60 and a gap of 12: for y = 20 at
        // 92. Below, its top lies 12 under the control: for y = 300 at 288.
        EXPECT_NEAR(c.isAbove ? Frame().low.y - 72 : Frame().high.y + 12, c.control.y, 0.01f);
        if (c.isAbove) SavePicture("tooltip");
        RunFor(1);
        DestroyNow(screen);
    }
}

TEST_F(Tooltips, CloseAfterTheFingerHasLifted) {
    for (const auto& [gesture, seconds] : {std::pair{"PointerDown", 0.5}, {"PointerClick", 1.5}}) {
        SCOPED_TRACE(gesture);
        const Ref<Node> screen = ShowControl({500, 300}, Format("m_triggerGesture: {0},", gesture));
        // The time to close counts from the lift at 2, not from the press. With PointerDown the
        // tooltip is still open at 2.4 and shut at 2.7; with PointerClick it is open at 3.4 and
        // shut at 3.7.
        Play("- {press: [530, 330]}\n- {at: 2, release: true}", 2 + seconds - 0.1);
        EXPECT_TRUE(IsOpen());
        RunFor(0.3);
        EXPECT_FALSE(IsOpen());
        RunFor(0.5);
        DestroyNow(screen);
    }
}

TEST_F(Tooltips, MayExplainOnlyADisabledControl) {
    ShowControl({500, 300}, "m_raycastFallsThrough: true, m_showIfSelectableDisabled: true,");
    // The order matters. The first tap finds the toggle enabled, turns it on and opens nothing.
    // The second opens the tooltip and must leave the toggle on, for a tap that got through would
    // turn it off.
    for (const bool isInteractable : {true, false}) {
        At<Toggle>("Control")->SetInteractable(isInteractable);
        Play("- {tap: /Screen/Control}", 0.4);
        EXPECT_EQ(IsOpen(), !isInteractable);
        EXPECT_TRUE(At<Toggle>("Control")->IsOn()) << "the first tap reached it";
    }
}

// ---------------------------------------------------------------- rectangles

TEST_F(UiControls, ADraggedCardClosesTheDragGateUntilEveryWayOut) {
    // Each way out begins with the card held, as Play stops at 1 and the script lets go at 1.5.
    // Waiting a second is thus a release, while the other three end the drag with the finger down.
    const std::pair<const char*, std::function<void(Ref<Node>)>> waysOut[] = {
        {"released", [](Ref<Node>) { RunFor(1); }},
        {"no longer interactable", [](Ref<Node> card) { card->Find<UIDraggable>()->m_interactable = false; }},
        {"hidden", [](Ref<Node> card) { card->SetActive(false); }},
        {"destroyed", [](Ref<Node> card) { Destroy(card); }}};
    for (const auto& [name, end] : waysOut) {
        SCOPED_TRACE(name);
        const Ref<Node> screen = Show(R"(
  - node: Hand
    children:
      - node: Card
        components:
          - Rectangle: {anchor: centre, size: [100, 100]}
          - Image: {m_raycastTarget: true}
          - UIDraggable: {m_dragCanvas: ../../Above, m_dragStartDirection: Horizontal}
  - {node: Above}
)");
        const Ref<Node> card = screen->FindNode("Hand/Card");
        Play("- {press: [568, 320]}\n- {at: 0.1, move: [568, 500], in: 0.1}\n- {at: 0.3, release: true}",
             0.4);
        EXPECT_EQ(card->Position(), Vector3(568, 320, 0)) << "not in its direction";

        // 232 to the right and 80 up is more across than up, so the drag starts, and from then on
        // the card follows in both directions.
        Play("- {press: [568, 320]}\n- {at: 0.1, move: [800, 400], in: 0.1}\n- {at: 1.5, release: true}", 1);
        EXPECT_LT(glm::distance(card->Position(), Vector3(800, 400, 0)), 0.1f);
        EXPECT_EQ(card->Parent()->Name(), "Above");
        EXPECT_FALSE(GestureController::CanDrag());
        end(card);
        RunFor(0.1);
        EXPECT_TRUE(GestureController::CanDrag());
        EXPECT_EQ(screen->FindNode("Above")->ChildCount(), 0);
        // Takes the script past its release at 1.5 (1 + 0.1 + 0.6 = 1.7), so that the finger is up
        // before the next case presses.
        RunFor(0.6);
        DestroyNow(screen);
    }
}

TEST_F(UiControls, APlaceholderLeadsItsTarget) {
    Show(R"(
  - {node: Real, components: [Rectangle, Image]}
  - {node: Dummy, components: [{Rectangle: {anchor: bottom-left, position: [10, 20], size: [100, 50]}}, {RectTransformDummy: {m_target: ../Real}}]}
)");
    RunFor(0.1);
    At<Rectangle>("Dummy")->position.x = 300;
    RunFor(0.1);
    ExpectNear(PlaceOf("Real"), {300, 20, 400, 70});
    At<Rectangle>("Dummy")->GetNode()->SetActive(false);
    EXPECT_FALSE(Node::FindFromRoot("/Screen/Real")->IsActive());
}

TEST_F(UiControls, APlacementFollowsTheShapeOfTheScreen) {
    Show(R"(
  - node: It
    components:
      - Rectangle
      - UIMultiRect:
          m_overrides:
            - {m_layoutType: Landscape, m_sizeDelta: [1, 1]}
            - {m_layoutType: Landscape_Tablet, m_sizeDelta: [2, 2]}
            - {m_layoutType: Portrait, m_sizeDelta: [3, 3]}
)");
    // The width in each override is its place in the list, so it tells which one was taken. 2048 x
    // 1536 is 1.33 times as wide as high and counts as a tablet; 1920 x 1080, with 1.78, doesn't.
    for (const auto& [screen, size] :
         {std::pair{Vector2(1920, 1080), 1}, {{2048, 1536}, 2}, {{1536, 2048}, 3}}) {
        Display::Simulate(screen);
        App::RunFrame();
        EXPECT_EQ(At<Rectangle>("It")->size.x, size);
    }
}

// ---------------------------------------------------------------- the fast number label

TEST_F(UiControls, ANumberLabelShowsItsDigitsAndRefusesTexts) {
    const Ref<TextFloat> label = TextFloat::Create(Show("  - {node: Number}")->Child(0), 2, 1);
    const CaughtLog log;
    label->SetValue(9.5f);
    const float narrow = label->PreferredSize({}).x;
    label->SetValue(10.5f);
    const float wide = label->PreferredSize({}).x;
    EXPECT_GT(wide, narrow);
    // With room for two digits before the point the hundred is dropped, so the label stays as wide
    // as for 10.5. This logs a line but no error, as the refused text below brings the errors to
    // just 1.
    label->SetValue(123.4f);
    EXPECT_EQ(label->Chars(), "23.4");
    EXPECT_NEAR(label->PreferredSize({}).x, wide, 0.1f);
    EXPECT_EQ(log.lines.size(), 1u);
    label->SetText("fast");
    EXPECT_EQ(log.errors, 1);

    App::RunFrame();
    GlyphAtlas::Clear();  // the place of a glyph in it decides how its edge is rounded
    label->Redraw();
    const Pixels before = PictureOfUi(1136, 640, Colour::kBlack);
    // The background is opaque, so its alpha alone gives 1136 * 640 channels above 0. A higher
    // count means that the label has left some colour.
    EXPECT_GT(std::ranges::count_if(before.rgba, [](uint8_t channel) { return channel > 0; }), 1136 * 640);
    const FontFace* const face = Fonts::GetInstance().DefaultFont->MainFace();
    // These glyphs use up the atlas, so the next picture has to rebuild it. The label's glyphs
    // must then land where they did after Clear, or the pixels would differ.
    for (uint32_t glyph = 0; glyph < 1000; ++glyph)
        GlyphAtlas::Find(*face, glyph, GlyphAtlas::kLargest, 0, 0);
    ASSERT_TRUE(GlyphAtlas::IsFull());
    EXPECT_EQ(PictureOfUi(1136, 640, Colour::kBlack).rgba, before.rgba) << "after the game has rebuilt it";
    EXPECT_FALSE(GlyphAtlas::IsFull());
}

using TextFloatBenchmark = UiControls;

TEST_F(TextFloatBenchmark, ValueChanges) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Show("  - {node: Fast, components: [TextFloat]}\n  - {node: Plain, components: [Label]}");
    // Both labels go through the same std::function and the same loop, so the two results can be
    // compared. The time is for 10,000 values: 1 ms printed is 0.1 microseconds a value.
    const auto measure = [](const char* what, Label& label, const std::function<void(float)>& set) {
        UiMesh mesh;
        const int allocations = Allocations();
        const Stopwatch watch;
        for (int i = 0; i < 10'000; ++i) {
            set(static_cast<float>(i) * 0.37f);
            mesh.Clear();
            label.Draw(mesh, {{0, 0}, {300, 40}}, {});
        }
        std::printf("%-44s %8.2f ms, %d allocations\n", what, watch.Seconds() * 1e3,
                    Allocations() - allocations);
    };
    const Ref<TextFloat> fast = At<TextFloat>("Fast");
    const Ref<Label> plain = At<Label>("Plain");
    measure("10,000 values of the number label", *fast, [&](float value) { fast->SetValue(value); });
    measure("the same with a plain label", *plain,
            [&](float value) { plain->SetText(Format("{0:F3}", value)); });
}

}  // namespace
}  // namespace torvex
