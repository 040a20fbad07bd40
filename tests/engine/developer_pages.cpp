#include "caught_log.h"
#include "developer_page.h"
#include "engine/input/keys.h"
#include "engine/uikit/control.h"
#include "engine/uikit/screen.h"

namespace torvex {

class PitStop : public Component {
    REGISTERED(PitStop)
public:
    void OnDeveloperPage() override { page(); }
    std::function<void()> page;
};
DESCRIBE(PitStop, Component) { DEVELOPER_PAGE("Pit stop"); }

namespace {

using Page = OpenDeveloperPage;

class DeveloperPages : public UiTest {
protected:
    static Page Open(std::function<void()> page) {
        Node::Make("Pit")->Add<PitStop>()->page = std::move(page);
        return Page("Pit stop");
    }
};

TEST_F(DeveloperPages, APageTakesItsOwnPressesAndLeavesTheRestToTheGame) {
    const Ref<Toggle> behind =
        Show("  - {node: Behind, components: [Image, Toggle]}")->FindInChildren<Toggle>();
    int refills = 0;
    bool isLocked = false;
    const Page page = Open([&] {
        GuiThings::Toggle(isLocked, "Locked");
        const GuiHorizontal row(!isLocked);
        refills += Gui::Button("Refill");
    });
    Page::Press("Refill");
    EXPECT_EQ(refills, 1);
    Page::Press(" Locked");
    Page::Press("Refill");
    EXPECT_EQ(refills, 1);
    EXPECT_FALSE(behind->IsOn());
    Page::Drag({1000, 300}, {1000, 300});
    EXPECT_TRUE(behind->IsOn());
}

TEST_F(DeveloperPages, RowsShareTheirWidthAsTheyAreAligned) {
    const Page page = Open([] {
        Gui::Button("Whole");
        for (const auto& [align, text] :
             {std::pair{GuiAlign::Left, "Left"}, {GuiAlign::Centre, "Centre"}, {GuiAlign::Right, "Right"}}) {
            const GuiHorizontal row(align);
            Gui::Button(text, Width(100));
        }
    });
    const Box whole = *Page::PlaceOf("Whole");
    EXPECT_EQ(Page::PlaceOf("Left")->low.x, whole.low.x);
    EXPECT_NEAR(Page::PlaceOf("Centre")->Centre().x, whole.Centre().x, 1);
    EXPECT_EQ(Page::PlaceOf("Right")->high.x, whole.high.x);
    EXPECT_EQ(Page::PlaceOf("Right")->Size().x, 100);
    EXPECT_LT(Page::PlaceOf("Right")->high.y, Page::PlaceOf("Centre")->low.y);
}

TEST_F(DeveloperPages, SlidersAndFieldsGiveTheirNewValues) {
    float grip = 1;
    std::string name = "Ka";
    const Page page = Open([&] {
        GuiThings::Slider(grip, "Grip", 0, 4);
        name = Gui::TextField(name);
    });
    const Box rail = *Page::PlaceOf("", GuiEntry::Kind::Slider);
    Page::Drag(rail.Centre(), rail.high + Vector2(50));
    EXPECT_EQ(grip, 4);
    Page::Press("Ka");
    Keys::Feed({WindowEvent::Kind::Text, 0, Vector2(0), "rin of the long northern coast"});
    App::RunFrame();
    EXPECT_EQ(name, "Karin of the long northern coast");
}

TEST_F(DeveloperPages, ADragScrollsALongPageAndPressesNothing) {
    int pressed = -1;
    const Page page = Open([&] {
        for (int i = 0; i < 60; ++i)
            if (Gui::Button(Format("Car {0}", i))) pressed = i;
    });
    const Vector2 before = Page::PlaceOf("Car 12")->Centre();
    Page::Drag(before, before + Vector2(0, 200));
    EXPECT_EQ(pressed, -1);
    EXPECT_NEAR(Page::PlaceOf("Car 12")->Centre().y, before.y + 200, 1);
    Page::Press("Car 20");
    EXPECT_EQ(pressed, 20);
}

TEST_F(DeveloperPages, APressMayChangeThePageOrFail) {
    bool isUnfolded = false;
    const Page page = Open([&] {
        if (Gui::Button("More")) isUnfolded = true;
        if (!isUnfolded) return;
        const GuiVertical box(GuiStyle::kBox);
        const GuiColour red(GuiColours::Red);
        if (Gui::Button("Break")) throw Error("flat tyre");
    });
    Page::Press("More");
    const CaughtLog log;
    Page::Press("Break");
    EXPECT_EQ(log.errors, 1);
    EXPECT_EQ(Gui::colour, Colour::kWhite);
    EXPECT_TRUE(Page::Shows("Break"));
}

TEST_F(DeveloperPages, TheKeyOpensAndClosesThePanel) {
    DeveloperPanel::OpenByKey();
    for (const bool isOpen : {true, false}) {
        for (const auto kind : {WindowEvent::Kind::KeyDown, WindowEvent::Kind::KeyUp})
            Keys::Feed({kind, 0, Vector2(0), std::string(DeveloperPanel::kKey)});
        App::RunFrame();
        EXPECT_EQ(DeveloperPanel::IsOpen(), isOpen);
    }
}

}  // namespace
}  // namespace torvex
