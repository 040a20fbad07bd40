// The tutorial finds a control by its tag, frames it and blocks the rest.
#include "caught_log.h"
#include "engine/input/script.h"
#include "engine/object/node_path.h"
#include "engine/uikit/screen.h"
#include "ui/tutorial/tutorial_elements.h"

namespace torvex::game {
namespace {

// The screen holds two toggles and the veil over them. Tests give the veil a tag, then measure its
// opening or tap a toggle to see whether the tap gets through.
class TutorialVeil : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        // Wanted carries the tag and covers 200 to 300 across and 100 to 150 up. Other has no tag
        // and lies elsewhere, so it should be out of reach while Wanted is framed.
        m_screen = Show(R"(
- node: List
  components: [Rectangle]
  children:
    - node: Wanted
      components: [{Rectangle: {anchor: bottom-left, position: [200, 100], size: [100, 50]}}, {Image: {m_raycastTarget: true}}, Toggle,
                   {UITag: {m_tagName: Custom, m_customTag: First Car}}]
    - node: Other
      components: [{Rectangle: {anchor: centre, size: [100, 50]}}, {Image: {m_raycastTarget: true}}, Toggle]
- {template: TutorialVeil, node: Veil})");
        m_veil = m_screen->FindInChildren<FTUEInputBlocker>();
        RunFor(0.1);
    }
    // The opening as left, bottom, right and top, from two opposite corners. Half a second lets
    // the veil come to rest, and the forced layout makes the corners current.
    Vector4 Hole() {
        RunFor(0.5);
        Canvas::LayoutNow();
        const auto corners = m_veil->Find<Rectangle>()->WorldCorners();
        return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
    }
    bool ReactsToATap(const std::string& name) {
        const Ref<Toggle> toggle = ResolvePath(*m_screen, name)->Find<Toggle>();
        const bool before = toggle->IsOn();
        InputScript::Play("- {tap: " + toggle->GetNode()->Path() + "}", "");
        RunFor(0.5);
        // A tap flips a toggle, so a changed state means that it arrived, whichever state came
        // before. That allows repeated calls on one toggle.
        return toggle->IsOn() != before;
    }

    Ref<Node> m_screen;
    Ref<FTUEInputBlocker> m_veil;
};

TEST_F(TutorialVeil, FramesItsTargetWhileThatScrollsAndBlocksTheRest) {
    m_veil->ChangeTarget(UITagNames::Custom, "First Car");
    // The opening reaches 20 beyond the target on each side: 200 - 20 = 180 and 100 - 20 = 80,
    // then 300 + 20 = 320 and 150 + 20 = 170.
    ExpectNear(Hole(), {180, 80, 320, 170});
    // Moves the parent, as scrolling does, by 30 and 60. The target isn't set again, so the veil
    // must follow by itself, and each edge moves by the same amounts.
    m_screen->FindNode("List")->Find<Rectangle>()->position = {30, 60};
    ExpectNear(Hole(), {210, 140, 350, 230});
    EXPECT_TRUE(ReactsToATap("Wanted"));
    EXPECT_FALSE(ReactsToATap("Other"));
}

TEST_F(TutorialVeil, CaseAndBlanksInATagDoNotMatter) {
    // "First" is just a part of the tag and must find nothing: the whole tag has to agree.
    for (const auto& [tag, isFound] : {std::pair{"firstcar", true}, {"FIRST CAR", true}, {"First", false}}) {
        m_veil->ChangeTarget(UITagNames::Custom, tag);
        EXPECT_EQ(m_veil->HasTarget(), isFound) << tag;
    }
}

TEST_F(TutorialVeil, WithoutATargetItTrapsNobody) {
    // A tag that nothing carries. The veil must then let taps through, or the player could press
    // nothing at all.
    m_veil->ChangeTarget(UITagNames::Custom, "Nowhere");
    EXPECT_TRUE(ReactsToATap("Other"));
    m_veil->ChangeTarget(UITagNames::Custom, "First Car");
    RunFor(0.5);
    const Ref<Toggle> wanted = ResolvePath(*m_screen, "Wanted")->Find<Toggle>();
    // While Wanted can't be pressed, blocking Other would leave no way on, so Other must react.
    // Once Wanted can be pressed again, Other is blocked again.
    for (const bool canBePressed : {false, true}) {
        wanted->SetInteractable(canBePressed);
        RunFor(0.1);
        EXPECT_NE(ReactsToATap("Other"), canBePressed);
    }
    // The target vanishes without word to the veil, which has to notice and stop blocking.
    Destroy(ResolvePath(*m_screen, "Wanted"));
    RunFor(0.1);
    EXPECT_TRUE(ReactsToATap("Other"));
}

TEST_F(TutorialVeil, OfTwoAnswersTheOneOnAnOpenScreenCounts) {
    // Both nodes carry the same tag, 400 apart, so the position of the opening tells which one was
    // chosen.
    const Ref<Node> twins = Show(R"(
- node: Left
  components: [Rectangle, VantorScreenBase]
  children: [{node: Twin, components: [{Rectangle: {anchor: bottom-left, position: [200, 100], size: [100, 50]}}, {UITag: {m_tagName: Custom, m_customTag: Twin}}]}]
- node: Right
  components: [Rectangle, VantorScreenBase]
  children: [{node: Twin, components: [{Rectangle: {anchor: bottom-left, position: [600, 100], size: [100, 50]}}, {UITag: {m_tagName: Custom, m_customTag: Twin}}]}])");
    RunFor(0.1);
    const Ref<VantorScreenBase> left = twins->FindNode("Left")->Find<VantorScreenBase>(),
                                right = twins->FindNode("Right")->Find<VantorScreenBase>();
    right->Close();
    m_veil->ChangeTarget(UITagNames::Custom, "Twin");
    ExpectNear(Hole(), {180, 80, 320, 170});
    right->Open();
    left->Close();
    // The same tag again, but now the right screen is the open one. The search must start afresh:
    // 600 - 20 = 580 and 700 + 20 = 720.
    m_veil->ChangeTarget(UITagNames::Custom, "Twin");
    ExpectNear(Hole(), {580, 80, 720, 170});
}

TEST_F(TutorialVeil, ATagOnAHiddenCanvasDoesNotAnswer) {
    const Ref<Node> other =
        Show("- {node: It, components: [Rectangle, {UITag: {m_tagName: Custom, m_customTag: Far}}]}");
    // Hidden first, then shown: a search that found nothing must not keep the same tag from being
    // found later.
    for (const bool isShown : {false, true}) {
        RunFor(0.1);
        other->Find<Canvas>()->SetEnabled(isShown);
        m_veil->ChangeTarget(UITagNames::Custom, "Far");
        EXPECT_EQ(m_veil->HasTarget(), isShown);
    }
}

}  // namespace
}  // namespace torvex::game
