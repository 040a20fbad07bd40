// Virtualised lists and wheel pickers, moved by a finger frame by frame.
#include "caught_log.h"
#include "engine/uikit/lists/instance_container.h"
#include "engine/uikit/lists/spinner_scroll_rect.h"
#include "engine/uikit/lists/string_select.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/scroll_view.h"

namespace torvex {

class Swatches : public InstanceContainer<Label> {
    REGISTERED(Swatches)
public:
    // The names are stored before RefreshItems runs, since OnItemInstantiated reads them back by
    // index.
    void Show(const std::vector<std::string>& names) { RefreshItems(m_names = names); }
    void CountHit() { ++hits; }
    int hits = 0;

private:
    void OnItemInstantiated(const Ref<Label>& item, int index) override {
        item->SetText(m_names[static_cast<size_t>(index)]);
    }
    std::vector<std::string> m_names;
};
DESCRIBE(Swatches, InstanceContainerBase) { OPERATIONS(CountHit); }

namespace {

using Kind = WindowEvent::Kind;

class ScrollLists : public UiTest {
protected:
    // Some tests stop the clock, and the next one must not start in a pause.
    void TearDown() override {
        Clock::SetScale(1);
        UiTest::TearDown();
    }

    // Shows a template under the node name Tested, with the changes in its set block, and runs a
    // frame so that the list is laid out before it is used. Doubled braces come out of Format as
    // single ones.
    template <class T = VantorScrollRect>
    static Ref<T> Make(const std::string& name, const std::string& changes = "") {
        const Ref<Node> screen =
            Show(Format("  - {{template: {0}, node: Tested, set: {{{1}}}}}", name, changes));
        App::RunFrame();
        return screen->FindInChildren<T>();
    }

    // One event, then one frame, so a gesture lasts as many frames as it has events. For the
    // wheel, the position holds the notches.
    static void Feed(Kind kind, const Vector2& position) {
        Touches::Feed({kind, 0, position, ""});
        App::RunFrame();
    }
    // The finger stays down.
    static void Drag(const Vector2& from, const Vector2& by, int frames) {
        Feed(Kind::PointerDown, from);
        // Evenly spaced moves, the last one exactly at from + by. The move per frame is what a
        // fling starts with: 560 in 4 frames makes 140.
        for (int i = 1; i <= frames; ++i) Feed(Kind::PointerMoved, from + by * (float(i) / float(frames)));
    }
    // Released where the pointer is, so lifting adds no movement.
    static void Lift() { Feed(Kind::PointerUp, Touches::Pointer()); }
    static void Tap(const Vector2& position) {
        Feed(Kind::PointerDown, position);
        Lift();
    }

    // Left, bottom, right and top of the item that shows an entry.
    static std::optional<Vector4> PlaceOfEntry(const VantorScrollRect& list, int index) {
        // Items are reused for other entries and may be switched off, so both the index and the
        // node are checked. Corner 0 is the bottom left one, corner 2 the top right one.
        for (const Ref<VantorScrollerItem>& item : list.Items())
            if (item->Index() == index && item->GetNode()->IsActive()) {
                const auto corners = item->RectTransform().WorldCorners();
                return Vector4(corners[0].x, corners[0].y, corners[2].x, corners[2].y);
            }
        return std::nullopt;
    }
    static float LeftOf(const VantorScrollRect& list, int index) {
        // An entry that isn't shown gives NaN, which fails EXPECT_NEAR whatever value is expected.
        return PlaceOfEntry(list, index).value_or(Vector4(NAN)).x;
    }

    // Entries follow each other at equal distances, from one edge of the viewport to the other.
    static void ExpectNoGaps(const VantorScrollRect& list, int axis, float viewport) {
        // Corner 1 is the top left one. Down a vertical list y falls, so it is turned into a
        // distance from the top, and on both axes the start grows from item to item.
        const auto startOf = [&](const Ref<VantorScrollerItem>& item) {
            const Vector3 corner = item->RectTransform().WorldCorners()[1];
            return axis == 0 ? corner.x : viewport - corner.y;
        };
        const auto& items = list.Items();
        // The first item sets the measure, so the list must hold one, and a single wider item
        // breaks the equal distances.
        const float pitch = items[0]->RectTransform().size[axis] + list.Spacing();
        for (size_t i = 1; i < items.size(); ++i) {
            // The remainder lets a looped list go on from its last entry to 0. A failed assertion
            // only leaves this function, so a caller that has to stop too wraps the call in
            // ASSERT_NO_FATAL_FAILURE.
            ASSERT_EQ(items[i]->Index(), (items[i - 1]->Index() + 1) % list.ItemCount());
            ASSERT_NEAR(startOf(items[i]) - startOf(items[i - 1]), pitch, 0.05f);
        }
        ASSERT_LE(startOf(items.front()), list.Spacing() + 0.5f);
        ASSERT_GE(startOf(items.back()) + pitch, viewport - 0.5f);
    }
};

TEST_F(ScrollLists, HoldOnlyTheItemsThatFit) {
    struct Case {
        const char *name, *changes;
        size_t items;
    };
    // Entries of the horizontal list are 100 wide with gaps of 10, so at most ten are in sight in
    // a viewport of 1000, and 11 items leave one in reserve. The counts depend on viewport, item
    // size and spacing, not on the 10,000 entries.
    const Case cases[] = {
        {"HorizontalList", "", 11},
        {"VerticalList", "Rectangle.size: [100, 1000]", 10},
        {"HorizontalList", "Rectangle.size: [50, 100]", 3},
        {"HorizontalList", "VantorScrollRect.m_spacing: 150", 6},
        {"VerticalList", "Item/Rectangle.size: [100, 20]", 21},  // wide spacing must not leave a gap
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", c.name, c.changes));
        const Ref<VantorScrollRect> list = Make(c.name, c.changes);
        list->SetItemCount(10'000);
        EXPECT_EQ(list->Items().size(), c.items);
        EXPECT_EQ(static_cast<size_t>(list->Content()->ChildCount()), c.items);
    }
}

TEST_F(ScrollLists, WaitForAViewportThatIsLargeEnough) {
    const Ref<VantorScrollRect> list = Make("HorizontalList", "Rectangle.size: [5, 100]");
    const CaughtLog log;
    list->SetItemCount(100);
    list->Snap(3);
    for (int frame = 0; frame < 10; ++frame) App::RunFrame();
    EXPECT_EQ(log.lines.size(), 1u) << "it is told once, and not before a layout could have sized the list";
    EXPECT_TRUE(list->Items().empty());
    for (const auto& [width, items] : {std::pair{500, 7u}, {1000, 11u}, {200, 4u}}) {
        list->Find<Rectangle>()->size.x = static_cast<float>(width);
        App::RunFrame();
        EXPECT_EQ(list->Items().size(), items);
    }
}

TEST_F(ScrollLists, AFlingShowsEntriesInOrderAlsoInAPause) {
    // With the clock stopped, a fling that used scaled time would not move at all.
    Clock::SetScale(0);
    for (const int axis : {0, 1}) {
        const Ref<VantorScrollRect> list = Make(axis == 0 ? "HorizontalList" : "VerticalList");
        list->SetItemCount(10'000);
        Drag(axis == 0 ? Vector2(950, 50) : Vector2(50, 20), axis == 0 ? Vector2(-560, 0) : Vector2(0, 560),
             4);
        Lift();
        for (int frame = 0; frame < 300; ++frame) {
            App::RunFrame();
            ASSERT_NO_FATAL_FAILURE(ExpectNoGaps(*list, axis, axis == 0 ? 1000 : 600));
        }
        // 560 by the finger, then 140 a frame that shrink by 3.375 % each.
        EXPECT_NEAR(list->Items().front()->Index(), (560 + 140 * 0.96625 / 0.03375) / 110, 1.5);
        EXPECT_EQ(list->SelectedIndex(), -1) << "a drag presses nothing";
        DestroyNow(list->GetNode()->Parent());
    }
}

TEST_F(ScrollLists, FollowTheFingerAndTheWheelInWindowsOfAnySize) {
    const Ref<VantorScrollRect> list = Make("HorizontalList");
    list->SetItemCount(100);
    for (const float pixelsPerUnit : {1.0f, 1.7f, 3.4f}) {
        SCOPED_TRACE(pixelsPerUnit);
        Display::Simulate(Vector2(1136, 640) * pixelsPerUnit);
        list->Snap(50);
        App::RunFrame();
        const float before = LeftOf(*list, 50);
        Drag(Vector2(500, 50) * pixelsPerUnit, Vector2(-200, 0) * pixelsPerUnit, 5);
        // The finger rests before it lifts, so no fling adds to the 200.
        RunFor(0.1);
        Lift();
        EXPECT_NEAR(LeftOf(*list, 50), before - 200 * pixelsPerUnit, 0.5f);
        // One notch up takes the list 64 units back, so at 1.7 pixels a unit the entry ends 136 *
        // 1.7 = 231.2 to the left of where it began.
        Feed(Kind::Scrolled, {0, 1});
        EXPECT_NEAR(LeftOf(*list, 50), before - (200 - 64) * pixelsPerUnit, 0.5f);
    }
}

// A screen may hide its list, and show it when the answer has come.
TEST_F(ScrollLists, ScrollAlsoWhenTheyWereHiddenWhileTheirScreenOpened) {
    const Ref<VantorScrollRect> list = Make("HorizontalList");
    list->SetItemCount(100);
    const Ref<Canvas> canvas = list->FindInParents<Canvas>();
    canvas->SetEnabled(false);
    // The order matters: the canvas opens while the list is still inactive, and the list wakes up
    // only afterwards.
    list->GetNode()->SetActive(false);
    canvas->SetEnabled(true);
    list->GetNode()->SetActive(true);
    App::RunFrame();
    Drag({900, 50}, {-500, 0}, 5);
    Lift();
    EXPECT_GT(list->Items().front()->Index(), 0);
}

TEST_F(ScrollLists, AnEndGivesWayAndSpringsBack) {
    const Ref<VantorScrollRect> list = Make("HorizontalList");
    const Ref<Swatches> counter = list->GetNode()->Add<Swatches>();
    list->m_onHitMinBounds = {{counter, "CountHit"}};
    list->SetItemCount(100);
    // Entry 0 rests at 10, the spacing. Pulled past the start, the list follows at half the way,
    // so 300 of the finger gives 150. Ten frames beyond the end count as one hit.
    Drag({100, 50}, {300, 0}, 10);
    EXPECT_NEAR(LeftOf(*list, 0), 10 + 150, 0.01f);
    Lift();
    RunFor(1);
    EXPECT_NEAR(LeftOf(*list, 0), 10, 0.2f);
    EXPECT_EQ(counter->hits, 1);
}

TEST_F(ScrollLists, ALoopedListRunsBothWaysWithoutEnd) {
    const Ref<VantorScrollRect> list = Make("LoopedList");
    list->SetItemCount(5);
    for (const float way : {-800.0f, 800.0f})
        for (int fling = 0; fling < 4; ++fling) {  // far enough to shift the coordinates back
            Drag({500 - way / 2, 50}, {way, 0}, 2);
            Lift();
            for (int frame = 0; frame < 60; ++frame) {
                const float before = list->Content()->Find<Rectangle>()->position.x;
                App::RunFrame();
                // A list with an end would come to a stop there; this one has to move in each of
                // the 60 frames.
                ASSERT_NE(list->Content()->Find<Rectangle>()->position.x, before);
                ASSERT_NO_FATAL_FAILURE(ExpectNoGaps(*list, 0, 1000));
            }
        }
}

TEST_F(ScrollLists, SnapPlacesAnEntryAsTheTemplateSays) {
    struct Case {
        const char *name, *snap;
        float focus;
        int entry;
        float edge;  // left, or top
    };
    // A centred entry starts at (1000 - 100) / 2 = 450. The fraction of the focus counts along the
    // entry itself, without the spacing, so 20.3 moves it by 30 to 420, and at the left 20.25
    // gives 10 - 25 = -15. A focus of 1 or 500 can't be centred: the list stops at its ends, with
    // the first entry at 10 or the last at 890.
    const Case cases[] = {
        {"HorizontalList", "Center", 20.3f, 20, 420}, {"HorizontalList", "Left", 20.25f, 20, -15},
        {"HorizontalList", "Right", 20, 20, 890},     {"HorizontalList", "Center", 1, 0, 10},
        {"HorizontalList", "Center", 500, 99, 890},   {"VerticalList", "Top", 20.25f, 20, 615},
        {"VerticalList", "Bottom", 20, 20, 110},      {"VerticalList", "Center", 20, 20, 350},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(Format("{0} {1} {2}", c.name, c.snap, c.focus));
        const Ref<VantorScrollRect> list = Make(c.name, Format("VantorScrollRect.m_snap: {0}", c.snap));
        list->SetItemCount(100);
        list->Snap(c.focus);
        App::RunFrame();
        ASSERT_TRUE(PlaceOfEntry(*list, c.entry));
        EXPECT_NEAR((*PlaceOfEntry(*list, c.entry))[c.name[0] == 'H' ? 0 : 3], c.edge, 0.01f);
    }
}

TEST_F(ScrollLists, GlideToNearEntriesAndJumpToFarOnes) {
    const Ref<VantorScrollRect> list = Make("HorizontalList");
    list->SetItemCount(300);
    list->AutoScroll(50);
    RunFor(0.5);
    EXPECT_FALSE(PlaceOfEntry(*list, 50));
    Drag({500, 50}, {200, 0}, 2);  // no finger stops it
    Lift();
    RunFor(4);
    EXPECT_NEAR(LeftOf(*list, 50), 450, 0.01f);

    // 150 entries away is too far to glide: the list is there after a single frame.
    list->AutoScroll(200);
    App::RunFrame();
    EXPECT_NEAR(LeftOf(*list, 200), 450, 0.01f);

    list->AutoScroll(299);  // it can't reach the centre
    RunFor(6);
    EXPECT_NEAR(LeftOf(*list, 299), 890, 0.2f);
    Tap({900, 50});
    EXPECT_EQ(list->SelectedIndex(), 299);

    const CaughtLog log;
    list->AutoScroll(250);
    // Entry 250 is taken away while the list is on its way there. One error is expected, not one
    // for each frame.
    list->SetItemCount(100);
    RunFor(0.2);
    EXPECT_EQ(log.errors, 1) << "its target is gone";
}

TEST_F(ScrollLists, GrowShrinkAndEmptyWhileScrolledAndSelected) {
    const Ref<VantorScrollRect> list =
        Make("HorizontalList", "VantorScrollRect.m_advanced: {m_shortAlignment: Middle}");
    const CaughtLog log;
    list->SetItemCount(100);
    list->SetSelectedIndex(50);
    list->Snap(50);
    App::RunFrame();
    const auto glows = [&] {
        std::vector<int> entries;
        for (const Ref<VantorScrollerItem>& item : list->Items())
            if (item->FindNode("Glow")->Find<Graphic>()->IsActiveAndEnabled())
                entries.push_back(item->Index());
        return entries;
    };
    EXPECT_EQ(glows(), std::vector{50});

    struct Step {
        int entries, shown;
        float left;
        int selected;
    };
    // Growing keeps the view; shrinking from 200 to 190 takes it ten entries back, so 40 stands
    // where 50 stood. Three entries are 320 long and centred from 340, which puts entry 1 at 450.
    // The selection is dropped once entry 50 is gone and doesn't return when the list grows. Ten
    // entries need 1110 with their spacing, so that list is no longer short.
    for (const Step& step :
         {Step{200, 50, 450, 50}, {190, 40, 450, 50}, {3, 1, 450, -1}, {10, 0, 10, -1}, {40, 0, 10, -1}}) {
        SCOPED_TRACE(step.entries);
        list->SetItemCount(step.entries);
        App::RunFrame();
        EXPECT_NEAR(LeftOf(*list, step.shown), step.left, 0.01f);
        EXPECT_EQ(list->IsShort(), step.entries == 3);
        EXPECT_EQ(list->SelectedIndex(), step.selected);
    }
    EXPECT_EQ(list->Items().size(), 11u);

    // The taps hit entry 0, then entry 1, which takes over the selection, then entry 1 again,
    // which clears it.
    for (const auto& [x, selected] : {std::pair{50, std::vector{0}}, {160, {1}}, {160, {}}}) {
        Tap({x, 50});
        EXPECT_EQ(glows(), selected);
    }
    EXPECT_EQ(list->SelectedIndex(), -1);

    // None of these calls may report an error on an empty list. Items that remain must be
    // inactive, with an index that isn't negative.
    list->SetItemCount(0);
    list->Snap(5);
    list->AutoScroll(5);
    list->ResetPosition();
    RunFor(0.2);
    for (const Ref<VantorScrollerItem>& item : list->Items()) {
        EXPECT_GE(item->Index(), 0);
        EXPECT_FALSE(item->GetNode()->IsActive());
    }
    EXPECT_EQ(log.errors, 0);
}

TEST_F(ScrollLists, AnExpandedItemPushesTheNextOnesAndIsCollapsedWhenReused) {
    const Ref<VantorScrollRect> list = Make("HorizontalList");
    list->SetItemCount(100);
    std::vector<int> opened;
    for (const Ref<VantorScrollerItem>& item : list->Items())
        item->SetExpandCallback([&](VantorScrollerItem& one) { opened.push_back(one.Index()); });
    // Entry 2 starts at 230 as long as nothing is expanded; expanding entry 1 adds 100.
    list->Items()[1]->ToggleExpanded();
    RunFor(0.4);
    EXPECT_NEAR(LeftOf(*list, 2), 330, 0.01f);
    EXPECT_EQ(opened, std::vector{1}) << "and none for collapsing";
    // Far enough for items to be reused. ExpectNoGaps wants equal distances, so an item that
    // stayed expanded would fail it.
    list->Snap(50);
    App::RunFrame();
    ExpectNoGaps(*list, 0, 1000);
}

TEST_F(ScrollLists, StandStillUnderAPopupOrAHiddenCanvas) {
    const Ref<VantorScrollRect> list = Make("HorizontalList");
    list->SetItemCount(100);
    const auto moves = [&] {
        list->Snap(0);
        Drag({500, 50}, {-50, 0}, 2);
        // Fed without a frame of its own: the wheel is handled in the frame that Lift runs.
        Touches::Feed({Kind::Scrolled, 0, {0, -1}, ""});
        Lift();
        // NaN, when entry 0 has left the view, also counts as moved.
        return LeftOf(*list, 0) != 10;
    };
    const Ref<Node> popup = Show("  - {node: Dim, components: [{Image: {m_raycastTarget: true}}]}");
    popup->Find<Canvas>()->m_order = 20;
    EXPECT_FALSE(moves());
    DestroyNow(popup);
    // The last round does move the list, which shows that the earlier ones would have noticed a
    // movement.
    for (const bool isShown : {false, true}) {
        list->FindInParents<Canvas>()->SetEnabled(isShown);
        EXPECT_EQ(moves(), isShown);
    }
}

TEST_F(ScrollLists, ASwipeAcrossANestedListTurnsThePage) {
    const Ref<VantorScrollRect> list = Make("NestedList");
    const Ref<ScrollView> pager = list->FindInParents<ScrollView>();
    list->SetItemCount(100);
    const Ref<Rectangle> content = list->Content()->Find<Rectangle>();

    // Mostly upwards, so the list takes the whole gesture: it moves by 300, and the pager ignores
    // the 60 to the side.
    Drag({300, 100}, {-60, 300}, 10);
    RunFor(0.2);
    Lift();
    EXPECT_NEAR(content->position.y, -10 + 300, 0.01f);
    EXPECT_EQ(pager->Offset().x, 0);

    // Mostly sideways: now the pager goes on by a whole page of 500, though the finger moved only
    // 200, and the list ignores the 60 upwards.
    Drag({400, 300}, {-200, 60}, 5);
    Lift();
    RunFor(1.5);
    EXPECT_NEAR(content->position.y, -10 + 300, 0.01f);
    EXPECT_EQ(pager->Offset().x, 500);
}

TEST_F(ScrollLists, AListOfTextsTellsWhichWasChosen) {
    const Ref<StringSelectScrollRect> list = Make<StringSelectScrollRect>("TextList");
    std::vector<std::string> chosen;
    const RouterSubscription subscription = EventRouter::Global().Subscribe(
        [&](const Value& item) { chosen.push_back(item.As<Ref<StringSelectScrollItem>>()->Label()); },
        std::vector<EventCode>{GameUIEventCode::StringSelectScrollItemSelected});
    list->Init({"Coast", "Desert", "Forest"}, 0);
    App::RunFrame();
    // Counted down from the top at 600: 10 of spacing, 60 for the first entry and the gap after
    // it, then 25 into the second.
    Tap({100, 600 - 10 - 60 - 25});
    // Only the tap is told; choosing entry 0 in Init sends nothing.
    EXPECT_EQ(chosen, std::vector<std::string>{"Desert"});
    for (const Ref<VantorScrollerItem>& item : list->Items())
        EXPECT_EQ(item->FindNode("Highlight")->Find<Graphic>()->IsEnabled(), item->Index() == 1);
}

TEST_F(ScrollLists, AContainerKeepsOneItemForEachEntry) {
    const Ref<Swatches> swatches = Show(R"(
  - node: Swatches
    components: [{Swatches: {m_contentContainer: Row, m_itemTemplate: Swatch}}]
    children: [{node: Row}, {node: Swatch, components: [Label]}]
)")
                                       ->FindInChildren<Swatches>();
    swatches->Show({"red", "green", "blue"});
    const Ref<Node> first = swatches->FindNode("Row")->Child(0);
    swatches->Show({"ink", "bone"});
    // Searched from the Swatches node, so neither the template nor the surplus third item may be
    // found.
    EXPECT_EQ(swatches->GetNode()->FindAllInChildren<Label>().size(), 2u);
    EXPECT_EQ(first->Find<Label>()->GetText(), "ink");
}

// ---------------------------------------------------------------- wheel pickers

class WheelPicker : public ScrollLists {
protected:
    // Its centre line is at y = 128; a value is 64 high.
    static Ref<SpinnerDropdownScrollRect> Open(int count, int selected) {
        const auto picker = Make<SpinnerDropdownScrollRect>(
            "WheelPicker", "Rectangle: {anchor: bottom-left, size: [300, 256]}");
        const auto values = List<SpinnerItemData>::New();
        for (int i = 0; i < count; ++i) values.Add({std::to_string(1980 + i)});
        picker->Init(values, selected);
        RunFor(0.1);
        return picker;
    }
    static void Turn(float notches) {
        // The wheel event carries no place, so the pointer has to be over the picker beforehand.
        Feed(Kind::PointerMoved, {150, 128});
        Feed(Kind::Scrolled, {0, notches});
    }
};

TEST_F(WheelPicker, ComesToRestOnTheSelectedValue) {
    struct Case {
        const char* name;
        int count, start;
        std::function<void()> act;
        int expected;
    };
    // The rest before lifting takes the speed out, so only the distance counts: 110 / 64 is 1.72
    // values and settles at 2, while 25 / 64 is 0.39 and goes back.
    const auto dragAndHold = [](float way) {
        return [way] { Drag({150, 128}, {0, way}, 4), RunFor(0.1), Lift(); };
    };
    const Case cases[] = {
        {"as it opens", 40, 17, [] {}, 17},
        {"an index outside", 40, 99, [] {}, 0},
        {"less than half a value", 40, 17, dragAndHold(25), 17},
        {"more than half", 40, 17, dragAndHold(110), 19},
        {"past the first", 40, 1, dragAndHold(-120), 0},
        {"flung past the last", 40, 35,
         [] {
             // No rest here: 240 in two frames flings the wheel towards values that don't exist,
             // and it ends at the last one, 39.
             Drag({150, 10}, {0, 240}, 2), Lift();
         },
         39},
        {"two values", 2, 0, dragAndHold(50), 1},
        {"the wheel", 40, 17, [] { Turn(-1), Turn(-1.3f); }, 19},
        {"a press", 40, 17,
         [] {
             Tap({150, 128 + 64});
         },
         16},
        {"a glide stopped by a finger", 40, 17,
         [] {
             // The first tap sets off for 19, the value at y = 20; the second comes before the
             // wheel gets there and holds it at 17.
             Tap({150, 20}), Tap({150, 128});
         },
         17},
        {"in a pause", 40, 17, [&] { Clock::SetScale(0), dragAndHold(110)(); }, 19},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto picker = Open(c.count, c.start);
        c.act();
        RunFor(3);
        EXPECT_EQ(picker->SelectedIndex(), c.expected);
        // A centred item begins 36 below the line, at 92. For an entry that isn't shown, the 0
        // fails the check.
        EXPECT_NEAR(PlaceOfEntry(*picker, c.expected).value_or(Vector4(0)).y, 128 - 36, 0.1f);
        DestroyNow(picker->GetNode()->Parent());
    }
}

TEST_F(WheelPicker, WithoutValuesSelectsNothing) {
    const auto picker = Open(0, 0);
    Drag({150, 128}, {0, 100}, 4);
    Lift();
    RunFor(0.5);
    EXPECT_EQ(picker->SelectedIndex(), -1);
}

TEST(CurveUtils, HyperbolicHelpersUndoEachOther) {
    for (const float x : {0.25f, 0.5f, 0.9f}) {
        EXPECT_NEAR(CurveUtils::Asinh(CurveUtils::Sinh(x)), x, 1e-5f);
        EXPECT_NEAR(CurveUtils::Acosh(CurveUtils::Cosh(x)), x, 1e-5f);
        EXPECT_NEAR(CurveUtils::Atanh(CurveUtils::Tanh(x)), x, 1e-5f);
    }
    EXPECT_NEAR(CurveUtils::Tanh(0.5), 0.46211715726, 1e-10);
    // Cosh is never below 1, and Tanh reaches 1 only at infinity.
    EXPECT_TRUE(std::isnan(CurveUtils::Acosh(0.5f)));
    EXPECT_TRUE(std::isinf(CurveUtils::Atanh(1.0f)));
}

TEST(CurveUtils, EveryCurveRunsFromZeroToOne) {
    using enum CurveUtils::CurveType;
    // Worked out at 0.2: kCubicIn is 0.2^3 = 0.008, kCubicOut is 1 - 0.8^3 = 0.488, kExpoIn is
    // 2^-8, about 0.0039. The values are rounded, hence the wider tolerance for them.
    const std::pair<CurveUtils::CurveType, float> atOneFifth[] = {
        {kNone, 0.2f},           {kCubicIn, 0.008f},    {kCubicOut, 0.488f},   {kCubicInOut, 0.032f},
        {kSineIn, 0.0489f},      {kSineOut, 0.309f},    {kSineInOut, 0.0955f}, {kExpoIn, 0.0039f},
        {kExpoOut, 0.75f},       {kExpoInOut, 0.0078f}, {kBounceIn, 0.0878f},  {kBounceOut, 0.3025f},
        {kBounceInOut, 0.1365f}, {kSmoothstep, 0.104f}};
    for (const auto& [curve, value] : atOneFifth) {
        SCOPED_TRACE(NameOf(curve));
        // The limit is tight for kExpoIn: 2^(10 * (x - 1)) alone gives about 0.001 at 0 and would
        // fail.
        EXPECT_NEAR(CurveUtils::ApplyCurve(curve, 0), 0, 1e-5f);
        EXPECT_NEAR(CurveUtils::ApplyCurve(curve, 0.2f), value, 2e-4f);
        EXPECT_NEAR(CurveUtils::ApplyCurve(curve, 1), 1, 1e-5f);
    }
}

using ScrollListsBenchmark = ScrollLists;

TEST_F(ScrollListsBenchmark, Fling) {
    // Runs only when TORVEX_BENCH is set, since it measures and checks nothing.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Make("HorizontalList")->SetItemCount(10'000);
    const Stopwatch watch;
    const int64_t firstFrame = Clock::Frame();
    for (int fling = 0; fling < 20; ++fling) {
        Drag({900, 50}, {-800, 0}, 2);
        Lift();
        for (int frame = 0; frame < 50; ++frame) App::RunFrame(), DrawUi();
    }
    // The average covers the frames of the drags too, though only the 50 after each lift are
    // drawn.
    std::printf("%-44s %8.2f us\n", "a frame of flinging 10,000 entries",
                watch.Seconds() / static_cast<double>(Clock::Frame() - firstFrame) * 1e6);
}

}  // namespace
}  // namespace torvex
