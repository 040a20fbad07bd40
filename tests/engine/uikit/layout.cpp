/*
 * Checks how the UI layout turns rectangles, rows, columns and grids into places on the display.
 * The tests show nodes written as text, set off a layout with Canvas::LayoutNow or App::RunFrame,
 * and only then read places or sizes, because changes to nodes, rectangles or the display take
 * effect in that step. Places are left, bottom, right and top in pixels, with y running up, on a
 * display of 1136 by 640 unless a test simulates another.
 */
#include "engine/uikit/layout.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/screen.h"

namespace torvex {
namespace {

using UiLayout = UiTest;

TEST_F(UiLayout, PutsEverythingInItsPlace) {
    struct Case {
        const char* name;
        const char* children;
        std::vector<std::pair<const char*, Vector4>> places;
    };
    // The numbers can be worked out by hand. In the first row, 300 less 20 of padding, 100 for A
    // and C and two gaps of 5 leaves 170 for B, so it runs from 55 to 225; the inactive node takes
    // neither room nor a gap. In the short row A keeps its 40, and B gives way from 110 to 60,
    // still above its least width of 10. In the grid a third cell would end at 130 of 100, so C
    // starts a row 30 lower.
    const Case cases[] = {
        {"a node without a rectangle covers its parent",
         "  - {node: A, children: [{node: B}]}",
         {{"A", {0, 0, 1136, 640}}, {"A/B", {0, 0, 1136, 640}}}},
        {"anchored to a corner",
         "  - {node: A, components: [{Rectangle: {anchor: [1, 0, 1, 0], pivot: [1, 0], position: [-24, 24], "
         "size: "
         "[330, 112]}}]}",
         {{"A", {782, 24, 1112, 136}}}},
        {"stretched with margins",
         "  - {node: A, components: [{Rectangle: {anchor: [0, 1, 1, 1], pivot: [0.5, 1], position: [0, -10], "
         "size: [-40, 50]}}]}",
         {{"A", {20, 580, 1116, 630}}}},
        {"a row: own sizes, what is left over goes to who asks for it",
         R"(
  - node: Row
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [300, 50]}}, {Row: {m_padding: [10, 0, 10, 0], m_spacing: 5, m_alignment: MiddleLeft}}]
    children:
      - {node: A, components: [{Rectangle: {size: [40, 20]}}]}
      - {node: B, components: [{Rectangle: {size: [0, 30]}}, {LayoutItem: {m_grow: [1, 0]}}]}
      - {node: Hidden, active: false, components: [{Rectangle: {size: [40, 20]}}]}
      - {node: C, components: [{Rectangle: {size: [60, 50]}}]})",
         {{"Row/A", {10, 15, 50, 35}}, {"Row/B", {55, 10, 225, 40}}, {"Row/C", {230, 0, 290, 50}}}},
        {"a row that is too short: who can gives way",
         R"(
  - node: Row
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [100, 20]}}, Row]
    children:
      - {node: A, components: [{Rectangle: {size: [40, 20]}}]}
      - {node: B, components: [{Rectangle: {size: [0, 20]}}, {LayoutItem: {m_minSize: [10, 0], m_preferredSize: [110, -1]}}]})",
         {{"Row/A", {0, 0, 40, 20}}, {"Row/B", {40, 0, 100, 20}}}},
        {"a column runs down, and its node fits it",
         R"(
  - node: Column
    components: [{Rectangle: {anchor: [0, 1, 0, 1], pivot: [0, 1]}}, {Column: {m_padding: [5, 5, 5, 5], m_spacing: 10}}, FitToContent]
    children:
      - {node: A, components: [{Rectangle: {size: [40, 20]}}]}
      - {node: B, components: [{Rectangle: {size: [60, 30]}}]})",
         {{"Column", {0, 570, 70, 640}}, {"Column/A", {5, 615, 45, 635}}, {"Column/B", {5, 575, 65, 605}}}},
        {"a row in a column, measured through both",
         R"(
  - node: Column
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0]}}, Column, FitToContent]
    children:
      - node: Row
        components: [{Row: {m_spacing: 4}}]
        children:
          - {node: A, components: [{Rectangle: {size: [40, 20]}}]}
          - {node: B, components: [{Rectangle: {size: [60, 30]}}]}
      - {node: C, components: [{Rectangle: {size: [10, 10]}}]})",
         {{"Column", {0, 0, 104, 40}}, {"Column/Row/B", {44, 10, 104, 40}}, {"Column/C", {0, 0, 10, 10}}}},
        {"a grid breaks into rows",
         R"(
  - node: Grid
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [100, 100]}}, {Grid: {m_cellSize: [40, 20], m_spacing: [5, 10]}}]
    children: [{node: A}, {node: B}, {node: C}])",
         {{"Grid/A", {0, 80, 40, 100}}, {"Grid/B", {45, 80, 85, 100}}, {"Grid/C", {0, 50, 40, 70}}}},
        {"position moves a child from the place that its row gives",
         R"(
  - node: Row
    components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], size: [100, 20]}}, Row]
    children: [{node: A, components: [{Rectangle: {size: [40, 20], position: [3, -16]}}]}])",
         {{"Row/A", {3, -16, 43, 4}}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<Node> screen = Show(c.children);
        Canvas::LayoutNow();
        for (const auto& [path, expected] : c.places) {
            SCOPED_TRACE(path);
            ExpectNear(PlaceOf(path), expected);
        }
        // Several cases call their node A and PlaceOf gets only a path, so the old screen goes
        // before the next one is shown.
        DestroyNow(screen);
    }
}

TEST_F(UiLayout, GrowsWithTheDisplay) {
    Show("  - {node: A, components: [{Rectangle: {anchor: [1, 0, 1, 0], pivot: [1, 0], size: [100, 50]}}]}");
    struct Case {
        Vector2 display;
        float unit;  // pixels
    };
    // The smaller of the two ratios to 1136 by 640 sets the unit: 2600 by 1280 gives 2.29 and 2,
    // so A is 200 pixels wide and starts at 2400.
    for (const Case& c : {Case{{2272, 1280}, 2}, Case{{2600, 1280}, 2}, Case{{1136, 1000}, 1}}) {
        Display::Simulate(c.display);
        Canvas::LayoutNow();
        ExpectNear(PlaceOf("A"), {c.display.x - 100 * c.unit, 0, c.display.x, 50 * c.unit});
    }
}

TEST_F(UiLayout, FollowsNodesThatAreMovedByHand) {
    const Ref<Node> screen = Show(R"(
  - {node: A, components: [{Rectangle: {anchor: [0, 0, 0, 0], pivot: [0, 0], position: [10, 10], size: [20, 20]}}]}
  - {node: Other, components: [{Rectangle: {anchor: [1, 1, 1, 1], pivot: [1, 1], size: [100, 100]}}]})");
    Canvas::LayoutNow();
    const Ref<Node> a = screen->FindNode("A");
    const Ref<Rectangle> rectangle = a->Find<Rectangle>();
    // The node is moved here, not its rectangle, so the layout has to carry the move over into
    // position. Anchor and pivot are both at the bottom left corner, so the two hold the same
    // numbers.
    a->SetPosition({50, 60, 0});
    Canvas::LayoutNow();
    EXPECT_EQ(rectangle->position, Vector2(50, 60));

    // Under another parent it stays where it is, until told otherwise.
    a->SetParent(screen->FindNode("Other"));
    Canvas::LayoutNow();
    ExpectNear(PlaceOf("Other/A"), {50, 60, 70, 80});
    a->SetParent(screen);
    // Now the other way round: a new position in the rectangle moves the node.
    rectangle->position = {0, 0};
    Canvas::LayoutNow();
    ExpectNear(PlaceOf("A"), {0, 0, 20, 20});
}

class SizeWitness : public Component {
    REGISTERED(SizeWitness)
public:
    // Keeps one entry for each call, so that a call too many shows as well as a missing one.
    void OnRectangleResized() override { m_sizes.push_back(Find<Rectangle>()->Extent()); }
    std::vector<Vector2> m_sizes;
};
DESCRIBE(SizeWitness, Component) {}

TEST_F(UiLayout, TellsOfNewSizes) {
    const Ref<Node> screen =
        Show("  - {node: A, components: [{Rectangle: {anchor: [0, 0, 0.5, 1]}}, SizeWitness]}");
    // The second frame changes nothing and must add no entry. Half of 1136 is 568 and half of 1200
    // is 600; the height stays 640, so the unit stays 1.
    App::RunFrame();
    App::RunFrame();
    Display::Simulate({1200, 640});
    App::RunFrame();
    EXPECT_EQ(screen->FindNode("A")->Find<SizeWitness>()->m_sizes,
              (std::vector<Vector2>{{568, 640}, {600, 640}}));
}

}  // namespace
}  // namespace torvex
