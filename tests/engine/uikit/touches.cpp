/*
 * Plays fingers, mouse and keys against controls and compares what they set off. Listeners add
 * words to one shared story, which a test takes and empties after each script. Other tests ask the
 * canvas directly what lies under a point, or feed raw events and read the touches frame by frame.
 * Touches and keys outlast a test, so those that feed them also let go and run frames until
 * nothing is left.
 */
#include "engine/input/touches.h"
#include "engine/input/keys.h"
#include "engine/input/script.h"
#include "engine/uikit/control.h"
#include "engine/uikit/group.h"
#include "engine/uikit/screen.h"

namespace torvex {
namespace {

std::string g_story;  // what happened, word by word
void Note(const std::string& word) { g_story += (g_story.empty() ? "" : " ") + word; }
// Hands the story over and leaves it empty, so the next round starts from nothing.
std::string Taken() { return std::exchange(g_story, ""); }

}  // namespace

class TouchListener : public Component {
    REGISTERED(TouchListener)
public:
    void Hear(const std::string& word) { Note(word); }
    // One decimal, so a slider value of 5 is noted as "5.0".
    void HearValue(float value) { Note(Format("{0:0.0}", value)); }
    void HearSwitch(bool isOn) { Note(isOn ? "on" : "off"); }
};
DESCRIBE(TouchListener, Component) { OPERATIONS(Hear, HearValue, HearSwitch); }

// Takes drags up and down, as a list does.
class Draggable : public Component, public DragTarget {
    REGISTERED(Draggable)
public:
    bool OnDragBegin(const PointerEvent& event) override {
        const Vector2 way = glm::abs(event.position - event.start);
        // Refuses a drag that goes more sideways than up or down; an exact diagonal is still
        // accepted.
        if (way.y < way.x) return false;
        Note("drag");
        return true;
    }
    // Adds up the way from the moment the drag has begun. In the script that moves a finger from
    // 75 to 95 the sum is 12, not 20, since the first 8 units pass before the drag takes hold.
    void OnDrag(const PointerEvent& event) override { m_way += event.delta.y; }
    void OnDragEnd(const PointerEvent&) override { Note(Format("dropped after {0:0}", m_way)); }
    float m_way = 0;
};
DESCRIBE(Draggable, Component) {}

namespace {

using UiTouches = UiTest;

// The list sits at the origin, so the positions of its children are also those the scripts use:
// the button spans 50 to 150 across and 50 to 100 down, the rail 100 to 300 and 200 to 220, the
// switch 200 to 300 and 50 to 100.
constexpr char kControls[] = R"(
  - node: List
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [400, 400]}}, {Image: {m_raycastTarget: true}}, Draggable]
    children:
      - node: Button
        components:
          - Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], position: [50, 50], size: [100, 50]}
          - Image
          - Button: {m_onPressed: {call: ../../Ear/TouchListener.Hear, with: pressed}}
      - node: Rail
        components:
          - Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], position: [100, 200], size: [200, 20]}
          - Image
          - Slider: {m_max: 10, m_handle: Knob, m_onChanged: ../../Ear/TouchListener.HearValue}
        children: [{node: Knob, components: [{Rectangle: {anchor: [0, 0.5, 0, 0.5], size: [20, 20]}}]}]
      - node: Switch
        components:
          - Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], position: [200, 50], size: [100, 50]}
          - Image
          - Toggle: {m_onChanged: ../../Ear/TouchListener.HearSwitch}
  - {node: Ear, components: [TouchListener]})";

TEST_F(UiTouches, TellTheSameStoryEachTime) {
    struct Case {
        const char* name;
        const char* script;
        const char* story;
    };
    // On the rail, 200 is half of the way from 100 to 300, so a range up to 10 gives 5.0; 600 lies
    // beyond the end and is held at 10.0, although the finger has also left the rail downwards.
    // The press at its left end changes no value and so adds no word. With two fingers each
    // control answers when its own finger lifts, so the order is that of the releases.
    const Case cases[] = {
        {"a tap presses", "- {tap: /Screen/List/Button}", "pressed"},
        {"sliding off cancels a press",
         "- {press: [100, 75]}\n- {at: 0.2, move: [300, 75], in: 0.1}\n- {at: 0.5, release: true}", ""},
        {"coming back before letting go counts",
         "- {press: [100, 75]}\n- {at: 0.2, move: [300, 75], in: 0.1}\n- {at: 0.4, move: [100, 75]}\n- {at: "
         "0.6, "
         "release: true}",
         "pressed"},
        {"a drag on a button is the list's, and no press",
         "- {press: [100, 75]}\n- {at: 0.2, move: [100, 95], in: 0.2}\n- {at: 0.6, release: true}",
         "drag dropped after 12"},
        {"a slider follows the finger, also beyond its ends",
         "- {press: [100, 210]}\n- {at: 0.2, move: [200, 210]}\n- {at: 0.4, move: [600, 230]}\n- {at: 0.6, "
         "release: "
         "true}",
         "5.0 10.0"},
        {"a switch turns on and off", "- {tap: [250, 75]}\n- {at: 0.5, tap: [250, 75]}", "on off"},
        {"two fingers, two stories",
         "- {press: [100, 75], finger: 1}\n- {at: 0.1, press: [250, 75], finger: 2}\n- {at: 0.3, release: "
         "true, "
         "finger: 1}\n- {at: 0.4, release: true, finger: 2}",
         "pressed on"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The second round has to tell the same as the first, on new controls, so nothing may
        // linger from one to the next.
        for (int again = 0; again < 2; ++again) {
            const Ref<Node> screen = Show(kControls);
            App::RunFrame();
            InputScript::Play(c.script, "Test script");
            // Longer than the longest script, whose last event comes at 0.6.
            RunFor(1);
            EXPECT_EQ(Taken(), c.story);
            // Otherwise the next round would put a second set of controls over this one.
            DestroyNow(screen);
        }
    }
}

TEST_F(UiTouches, HitWhatLiesInFront) {
    const Ref<Node> screen = Show(R"(
  - {node: Back, components: [{Image: {m_raycastTarget: true}}]}
  - {node: Quiet, components: [Image]}
  - node: Group
    components: [CanvasGroup]
    children: [{node: Front, components: [{Image: {m_raycastTarget: true}}]}]
  - node: Window
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [100, 100]}}, Mask]
    children: [{node: Masked, components: [{Rectangle: {size: [200, 0]}}, {Image: {m_raycastTarget: true}}]}])");
    // Names the frontmost hit; later siblings lie in front of earlier ones. Quiet never shows up,
    // as its image takes no raycasts.
    const auto first = [](const Vector2& pixel) {
        const auto hits = Canvas::HitsAt(pixel);
        return hits.empty() ? ""
                            : hits.front().graphic->GetNode()->Name() +
                                  (hits.front().isInteractable ? "" : ", asleep");
    };
    EXPECT_EQ(first({50, 50}), "Masked");
    EXPECT_EQ(first({150, 50}), "Front");  // the mask cuts what reaches over it

    const Ref<CanvasGroup> group = screen->FindNode("Group")->Find<CanvasGroup>();
    // A group that isn't interactable still catches the touch and shields what lies behind it; it
    // just doesn't answer.
    group->m_isInteractable = false;
    EXPECT_EQ(first({150, 50}), "Front, asleep");
    // Now the group lets touches through, and the hit goes on to Back.
    group->m_blocksRaycasts = false;
    EXPECT_EQ(first({150, 50}), "Back");

    // Its canvas has order 5, which puts it before the whole screen, masked window included.
    // Mistakes in the YAML fail the test through the callback.
    const Ref<Node> popup = Instantiate(*Template::FromYaml(
        ParseYaml("node: Popup\ncomponents: [{Canvas: {m_order: 5}}, {Image: {m_raycastTarget: true}}]", ""),
        "", [](const std::string&, int, const std::string& what) { ADD_FAILURE() << what; }));
    EXPECT_EQ(first({50, 50}), "Popup");
    popup->Find<Canvas>()->SetEnabled(false);
    EXPECT_EQ(first({50, 50}), "Masked");
}

// ---------------------------------------------------------------- what the game sees of fingers

TEST_F(UiTouches, KeepShortTouchesAndCountTaps) {
    using Kind = WindowEvent::Kind;
    // Runs exactly one frame per call, so consecutive calls show consecutive frames.
    const auto phases = [] {
        App::RunFrame();
        std::string seen;
        for (const Touch& touch : Touches::All())
            seen += NameOf(touch.phase) + " " + std::to_string(touch.tapCount) + "; ";
        return seen;
    };
    Touches::All();
    // A press soon after another counts as a further tap, so a quiet second goes first to make the
    // count start at 1.
    RunFor(1);
    Touches::Feed({Kind::PointerDown, 3, {100, 100}, ""});
    Touches::Feed({Kind::PointerMoved, 3, {104, 100}, ""});
    Touches::Feed({Kind::PointerUp, 3, {104, 100}, ""});
    EXPECT_EQ(phases(), "Began 1; ");  // came and went within one frame
    EXPECT_EQ(phases(), "Ended 1; ");
    // Close to the last touch in time and place, so it counts as the second tap.
    Touches::Feed({Kind::PointerDown, 3, {100, 100}, ""});
    EXPECT_EQ(phases(), "Began 2; ");
    EXPECT_EQ(phases(), "Stationary 2; ");
    Touches::Feed({Kind::PointerMoved, 3, {110, 100}, ""});
    EXPECT_EQ(phases(), "Moved 2; ");
    EXPECT_EQ(Touches::Find(3)->deltaPosition, Vector2(10, 0));
    // A cancelled touch is still shown for one frame, then it is gone.
    Touches::CancelAll();
    EXPECT_EQ(phases(), "Cancelled 2; ");
    EXPECT_EQ(phases(), "");

    // More fingers than there is room for: the surplus is dropped.
    for (int finger = 1; finger <= 20; ++finger) Touches::Feed({Kind::PointerDown, finger, {5, 5}, ""});
    App::RunFrame();
    EXPECT_EQ(Touches::All().size(), Touches::kMost);
    Touches::CancelAll();
    // One frame reports the cancelled touches, the next removes them, so the following test starts
    // without fingers.
    App::RunFrame();
    App::RunFrame();
}

TEST_F(UiTouches, WithControlTheMouseIsTwoFingers) {
    using Kind = WindowEvent::Kind;
    Keys::Feed({Kind::KeyDown, 0, {}, "Left Ctrl"});
    App::RunFrame();
    Touches::Feed({Kind::PointerDown, 0, {100, 100}, ""});
    App::RunFrame();
    ASSERT_EQ(Touches::All().size(), 2u);
    // The second finger mirrors the mouse through the middle of the 1136 by 640 window: 1136 - 100
    // and 640 - 100.
    EXPECT_EQ(Touches::All()[1].position, Vector2(1036, 540));
    // The key goes up before the button, and both touches must still end.
    Keys::Feed({Kind::KeyUp, 0, {}, "Left Ctrl"});
    Touches::Feed({Kind::PointerUp, 0, {100, 100}, ""});
    App::RunFrame();
    App::RunFrame();
    EXPECT_TRUE(Touches::All().empty());
}

TEST_F(UiTouches, ScriptsSayWhatIsWrong) {
    // Unknown actions and times that aren't numbers are refused when the script is handed over,
    // not when their moment comes.
    EXPECT_THROW(InputScript::Play("- {at: 1, tab: [1, 2]}", "drive.yaml"), ContentError);
    EXPECT_THROW(InputScript::Play("- {at: soon, tap: [1, 2]}", "drive.yaml"), ContentError);
}

}  // namespace
}  // namespace torvex
