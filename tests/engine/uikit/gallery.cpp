// The controls of the gallery, under a scripted finger.
#include "engine/input/keys.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/widgets/wrappers.h"

namespace torvex {
namespace {

class UiGallery : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        ASSERT_TRUE(Instantiate("Gallery"));
        RunFor(0.3);  // the gate opens
    }
    template <class T>
    static Ref<T> At(const std::string& path) {
        return Node::FindFromRoot("/Gallery/" + path)->Find<T>();
    }
    static Ref<ScrollView> List() { return At<ScrollView>("Drivers/List/Window"); }
};

TEST_F(UiGallery, ShowsAllItsRowsButDrawsOnlyThoseInSight) {
    SavePicture("gallery");
    // The range is what can be scrolled, so adding the window's height gives the whole content:
    // 200 rows, each 56 from the next, without the gap of 4 after the last, 11196 in all. Drawn in
    // full, these would take over 20,000 vertices.
    EXPECT_FLOAT_EQ(List()->Range().y + At<Rectangle>("Drivers/List/Window")->Extent().y, 200 * 56 - 4);
    size_t vertices = 0;
    for (const UiDrawing* drawing : DrawUi()) vertices += drawing->vertices.size();
    EXPECT_LT(vertices, 8000u);  // each row has over a hundred
}

TEST_F(UiGallery, TakesTheSameScriptAlikeEachTime) {
    // The finger lifts at 1.22, while its move would last until 1.25, so the list is let go in
    // motion and flies on. The press on the switch slides away to (500, 480) before it lifts.
    constexpr char kScript[] = R"(
- {tap: /Gallery/Tabs/Gravel}
- {at: 0.4, press: /Gallery/Controls/Tilt/Slider/Rail/Knob}
- {at: 0.5, move: [180, 320], in: 0.2}
- {at: 0.8, release: true}
- {at: 1, press: [930, 160]}
- {at: 1.05, move: [930, 460], in: 0.2}
- {at: 1.22, release: true}
- {at: 1.5, press: /Gallery/Controls/Mirror/Switch}
- {at: 1.6, move: [500, 480], in: 0.1}
- {at: 1.8, release: true})";
    std::vector<std::pair<float, float>> outcomes;
    for (int again = 0; again < 2; ++again) {
        Play(kScript, 6);
        EXPECT_TRUE(At<Toggle>("Tabs/Gravel")->IsOn());
        EXPECT_FALSE(At<Toggle>("Tabs/Road")->IsOn());
        EXPECT_LT(At<Slider>("Controls/Tilt/Slider")->Value(), 0.3f);
        EXPECT_GT(List()->Offset().y, 700) << "the fling carries it far beyond the finger's 300";
        EXPECT_EQ(List()->Velocity(), Vector2(0));
        EXPECT_TRUE(At<Toggle>("Controls/Mirror/Switch")->IsOn()) << "sliding off cancels the press";
        outcomes.emplace_back(At<Slider>("Controls/Tilt/Slider")->Value(), List()->Offset().y);
        SavePicture("gallery_used");
        DestroyNow(Node::FindFromRoot("/Gallery"));
        // Builds a fresh gallery, so that the second pass starts from the same state as the first.
        // The outcomes are compared without a tolerance: the same script must give the very same
        // numbers.
        SetUp();
    }
    EXPECT_EQ(outcomes[0], outcomes[1]);
}

TEST_F(UiGallery, ItsListKeepsWithinItsEnds) {
    // No release yet: the finger has pulled 300 beyond the end and holds the list there. The next
    // script lets go, and the list has 1.5 seconds to return to 0.
    Play("- {press: [930, 480]}\n- {at: 0.1, move: [930, 180], in: 0.3}");
    EXPECT_LT(List()->Offset().y, -50);
    EXPECT_GT(List()->Offset().y, -200) << "an end gives way less than the finger pulls";
    Play("- {release: true}", 1.5);
    EXPECT_EQ(List()->Offset().y, 0);

    Play(
        "- {press: /Gallery/Drivers/List/Bar/Handle}\n- {at: 0.1, move: [1098, 0], in: 0.2}\n- {at: 0.4, "
        "release: true}");
    EXPECT_EQ(List()->Offset().y, List()->Range().y);
    Play("- {tap: /Gallery/Drivers/List/Window/Content/200}");
    EXPECT_TRUE(At<Toggle>("Drivers/List/Window/Content/200")->IsOn());
}

TEST_F(UiGallery, ItsFieldTakesTheKeyboardUntilAPressElsewhere) {
    const Ref<InputField> field = At<InputField>("Controls/InputField");
    // What is typed before the tap reaches no field. Backspace takes off the doubled r, and Home
    // moves the caret, so the last text goes in front. Both texts hold characters of several
    // bytes, which must stay whole.
    Play(
        "- {type: lost}\n- {at: 0.1, tap: /Gallery/Controls/InputField}\n- {at: 0.4, type: Küstenraserr}\n"
        "- {at: 0.5, key: Backspace}\n- {at: 0.7, key: Home}\n- {at: 0.9, type: \"速 \"}",
        1.2);
    EXPECT_EQ(field->GetText(), "速 Küstenraser");
    field->SetText(std::string(60, 'W'));
    Play("- {type: W}");
    EXPECT_EQ(field->GetText().size(), 60u) << "older than the limit of 40, it stays, but doesn't grow";
    EXPECT_TRUE(field->IsFocused());
    Play("- {tap: /Gallery/Go}");
    EXPECT_FALSE(field->IsFocused());
}

TEST_F(UiGallery, ItsDropdownOpensOverTheRest) {
    const Ref<Dropdown> cameras = At<Dropdown>("Controls/Dropdown");
    Play("- {tap: /Gallery/Controls/Dropdown}");
    SavePicture("gallery_dropdown");
    // The open list lies over the field and has to take this tap, which the check of the focus at
    // the end confirms. The tap at (150, 120) then hits the second row, number 1 counted from 0.
    Play("- {tap: /Gallery/Controls/InputField}");  // the first row lies there
    Play("- {tap: /Gallery/Controls/Dropdown}\n- {at: 0.4, tap: [150, 120]}");
    EXPECT_EQ(cameras->Chosen(), 1);
    EXPECT_EQ(At<Label>("Controls/Dropdown/Caption")->GetText(), "Bonnet camera");
    EXPECT_FALSE(At<InputField>("Controls/InputField")->IsFocused());

    // A tap outside the open list closes it and goes no further, so the tab beneath stays off.
    Play("- {tap: /Gallery/Controls/Dropdown}\n- {at: 0.4, tap: /Gallery/Tabs/Circuit}");
    EXPECT_FALSE(cameras->IsListShown());
    EXPECT_FALSE(At<Toggle>("Tabs/Circuit")->IsOn());
}

}  // namespace
}  // namespace torvex
