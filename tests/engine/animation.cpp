/*
 * Plays small state machines written as YAML on a scene node and compares what they have done to a
 * component after a counted number of frames. Play builds the node, its controller and its
 * animator; a test then sets triggers or numbers, runs frames of 0.04 s and reads the light, the
 * count or the log of events. That log and the start time are shared statics, which each call of
 * Play resets. The last test plays nothing and compares the faults found in a controller's text.
 */
#include "engine/animation/animator.h"

#include "engine/app/app.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "engine/uikit/canvas.h"
#include "engine/uikit/group.h"

namespace torvex {
namespace {

std::string g_events;

}  // namespace

class Stage : public Component {
    REGISTERED(Stage)
public:
    void Say(const std::string& word) {
        // Real time goes on while the clock's scale is 0, so events in a paused game still get
        // rising times.
        g_events += Format("{0}@{1:0.00} ", word, Clock::RealTime() - g_start);
    }
    float m_light = 0;
    int m_count = 0;
    static double g_start;
};
double Stage::g_start = 0;
DESCRIBE(Stage, Component) {
    FIELDS(m_light, m_count);
    OPERATIONS(Say);
}

namespace {

class Animation : public testing::Test {
protected:
    void TearDown() override {
        Clock::SetScale(1);
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        App::RunFrame();
    }
    static Ref<Animator> Play(const std::string& text, bool onCanvas = false, float light = 0) {
        const auto controller =
            AnimatorController::FromYaml(ParseYaml(text, "Test.yaml"), "Test.yaml",
                                         [](const std::string&, int line, const std::string& what) {
                                             ADD_FAILURE() << line << ": " << what;
                                         });
        const Ref<Node> node = Node::Make("Actor");
        if (onCanvas) node->Add<Canvas>();
        node->Add<Stage>()->m_light = light;
        Node::Make("Wheel", node);
        const Ref<Animator> animator = node->Add<Animator>();
        animator->SetController(Asset<AnimatorController>(controller));
        // Both resets come last, so that times and events count from here; with two animators in a
        // test, the second call resets them for both.
        Stage::g_start = Clock::RealTime();
        g_events.clear();
        return animator;
    }
    static float Light(const Ref<Animator>& animator) { return animator->Find<Stage>()->m_light; }
    static void Frames(int count) {
        while (count-- > 0) App::RunFrame();  // 0.04 s each
    }
};

// Closed has no clip, Open runs once for 0.4 s and Party repeats each second. Of the transitions
// only the one on Close blends.
constexpr char kDoor[] = R"(
start: Closed
parameters: {Open: trigger, Close: trigger, Stars: int}
states:
  Closed: {}
  Open:
    clip:
      length: 0.4
      curves: {Stage.m_light: [[0, 0], [0.4, 10]]}
      events: [{at: 0, call: Stage.Say, with: begin}, {at: 0.2, call: Stage.Say, with: half}, {at: 0.4, call: Stage.Say, with: end}]
  Party: {clip: {length: 1, loop: true, curves: {Stage.m_light: [[0, 5], [1, 5]], Stage.m_count: [[0, 1], [0.5, 2]]}}}
transitions:
  - {from: any, to: Open, when: Open}
  - {from: Open, to: Closed, when: Close, blend: 0.2}
  - {from: Closed, to: Party, when: [Stars >= 3]}
)";

TEST_F(Animation, PlaysAClipWithItsEventsAndThenSleeps) {
    const Ref<Animator> animator = Play(kDoor);
    Frames(2);
    EXPECT_EQ(animator->State(), "Closed");
    animator->SetTrigger("Open");
    animator->SetTrigger("Open");  // twice in a frame counts once
    Frames(5);
    EXPECT_NEAR(Light(animator), 5, 1e-4f);
    Frames(10);
    // The first frame after the trigger, at 0.12 s, already takes the clip to 0.04 s. So 0.2 s is
    // reached four frames later, at 0.28, and the end at 0.48.
    EXPECT_EQ(g_events, "begin@0.12 half@0.28 end@0.48 ");
    EXPECT_EQ(animator->Progress(), 1);

    animator->Find<Stage>()->m_light = 77;  // asleep: whoever writes now is not in its way
    Frames(2);
    EXPECT_EQ(Light(animator), 77);
}

TEST_F(Animation, BlendsBackToWhatWasThereAtFirst) {
    const Ref<Animator> animator = Play(kDoor);
    animator->SetTrigger("Open");
    Frames(12);
    animator->SetTrigger("Close");
    // Three frames are 0.12 s of a blend of 0.2 s, so the light is on its way from 10 back to 0.
    Frames(3);
    EXPECT_TRUE(animator->IsInTransition());
    const float between = Light(animator);
    EXPECT_GT(between, 1);
    EXPECT_LT(between, 9);
    animator->SetTrigger("Open");  // cuts the blend
    Frames(1);
    // One frame into the clip again: 0.04 / 0.4 * 10 = 1, with nothing left of the blend that was
    // cut.
    EXPECT_NEAR(Light(animator), 1, 1e-4f);
    Frames(10);
    animator->SetTrigger("Close");
    Frames(6);
    EXPECT_EQ(Light(animator), 0);
    EXPECT_FALSE(animator->IsInTransition());
}

TEST_F(Animation, AStateThatSaysNothingKeepsWhatWasThere) {
    const Ref<Animator> animator = Play(kDoor, false, 7);
    Frames(2);
    EXPECT_EQ(Light(animator), 7);
}

TEST_F(Animation, FollowsNumbersAndLoops) {
    const Ref<Animator> animator = Play(kDoor);
    animator->SetInt("Stars", 2);
    Frames(2);
    EXPECT_EQ(animator->State(), "Closed");
    animator->SetInt("Stars", 3);
    Frames(4);
    EXPECT_EQ(animator->State(), "Party");
    EXPECT_EQ(animator->Find<Stage>()->m_count, 1);
    // The count is 1 at 0.16 s, 2 at 0.64 s and 1 again at 1.24 s, which is 0.24 s into the second
    // round.
    Frames(12);
    EXPECT_EQ(animator->Find<Stage>()->m_count, 2);
    Frames(15);
    EXPECT_GT(animator->Progress(), 1);
    EXPECT_EQ(animator->Find<Stage>()->m_count, 1);
    animator->SetSpeed(std::numeric_limits<float>::max());
    Frames(2);
    EXPECT_TRUE(std::isfinite(animator->Progress()));
}

TEST_F(Animation, OnACanvasGoesOnInAPause) {
    const Ref<Animator> menu = Play(kDoor, true);
    const Ref<Animator> car = Play(kDoor);
    Clock::SetScale(0);
    menu->SetTrigger("Open");
    car->SetTrigger("Open");
    Frames(15);
    EXPECT_EQ(Light(menu), 10);
    EXPECT_EQ(Light(car), 0);
    // Both animators enter Open and call its event at 0, but the car's clip then stands still;
    // only the menu's goes on to half and end.
    EXPECT_EQ(g_events, "begin@0.04 begin@0.04 half@0.20 end@0.40 ");
}

TEST_F(Animation, MovesNodesBelow) {
    const Ref<Animator> animator = Play(R"(
states:
  Spin:
    clip:
      curves:
        "Wheel:Node.rotation.y": [[0, 0], [1, 90]]
        "Wheel:Node.scale": [[0, 1], [1, 3, CubicIn]]
        "Wheel:Node.active": [[0, true], [0.9, false]])");
    const Ref<Node> wheel = animator->FindNode("Wheel");
    Frames(13);  // 0.52 s
    // The turn is linear, 90 * 0.52 = 46.8 degrees; the scale follows the cube of the time, 1 + 2
    // * 0.1406 = 1.28.
    EXPECT_NEAR(wheel->Forward().x, std::sin(Radians(46.8f)), 1e-3f);
    EXPECT_NEAR(wheel->LocalScale().x, 1 + 2 * 0.52f * 0.52f * 0.52f, 1e-3f);
    EXPECT_TRUE(wheel->IsActive());
    Frames(15);
    EXPECT_FALSE(wheel->IsActive());
}

TEST_F(Animation, FilesSayWhatIsWrong) {
    std::string faults;
    AnimatorController::FromYaml(ParseYaml(R"(
parameters: {Open: trigger}
states: {Closed: {}, Opened: {clip: {lenght: 1}}}
transitions:
  - {from: Closed, to: Open}
  - {from: Closed, to: Opened, when: Opne})",
                                           ""),
                                 "Door.yaml",
                                 [&](const std::string& file, int line, const std::string& what) {
                                     faults += Format("{0}:{1}: {2}\n", file, line, what);
                                 });
    EXPECT_EQ(faults,
              "Door.yaml:3: a clip has no lenght; length?\n"
              "Door.yaml:5: there is no state Open; Opened?\n"
              "Door.yaml:6: there is no parameter Opne; Open?\n");
}

}  // namespace
}  // namespace torvex
