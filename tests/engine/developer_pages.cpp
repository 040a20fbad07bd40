// The debug panel, the GUI that its pages are written with, and pages built from marked members.
#include "caught_log.h"
#include "developer_page.h"
#include "engine/app/time_utils.h"
#include "engine/devgui/debuggable_class.h"
#include "engine/input/keys.h"
#include "engine/render/texture_tools.h"
#include "engine/store/data_folder.h"
#include "engine/store/preferences.h"
#include "engine/uikit/control.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screen.h"

namespace torvex {

// Draws whatever the test puts into page, so that a test can write a developer page as a lambda.
// The function has to be set before the page is drawn, as calling an empty std::function throws.
class PitStop : public Component {
    REGISTERED(PitStop)
public:
    void OnDeveloperPage() override { page(); }
    std::function<void()> page;
};
DESCRIBE(PitStop, Component) { DEVELOPER_PAGE("Pit stop"); }

namespace {

using Page = OpenDeveloperPage;

using Mode = DebugPanel::eDisplayMode;

// Gives each test a settings store of its own and starts panels with chosen pages. Tests write
// stored settings before Start, so that the new panel finds them.
class DeveloperPages : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        LocalSettings::SetStore(&m_store);
    }
    // The panel goes first, while the store is still set. The file is removed after the save, so
    // that no setting reaches the next test.
    void TearDown() override {
        Quit();
        LocalSettings::SetStore(nullptr);
        m_store.Save();
        std::remove(File().c_str());
        Clock::SetScale(1);
        UiTest::TearDown();
    }

    // The Page is built right in the caller's variable, and its end takes the panel away. What the
    // lambda captures by reference has to be declared before that variable, so that it outlives
    // the drawing.
    static Page Open(std::function<void()> page) {
        Node::Make("Pit")->Add<PitStop>()->page = std::move(page);
        return Page("Pit stop");
    }

    // A panel with only these pages; each shows a button named after it.
    static Ref<DebugPanel> Start(std::initializer_list<std::string> names) {
        Quit();
        const Ref<DebugPanel> panel = DebugPanel::Create();
        // The page keeps its own copy of the name, since the list is gone by the time it is drawn.
        for (const std::string& name : names)
            DebugPanel::RegisterSection({name, [name] { Gui::Button("In " + name, Width(300)); }});
        return panel;
    }
    static void Quit() {
        if (DebugPanel::Instance()) DestroyNow(DebugPanel::Instance()->GetNode());
    }
    static void TapOpenButton() { Play("- {tap: /Persist/Debug Panel/Canvas/Open Button}"); }
    // 0.4 s is longer than the panel takes to open or close, so the mode has settled afterwards.
    static void PressAndWait(std::string_view text) {
        Page::Press(text);
        RunFor(0.4);
    }
    static std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        for (const GuiPass::Shown& control : GuiPass::Controls()) texts.push_back(control.text);
        return texts;
    }
    static int Logged(std::string_view text) {
        return static_cast<int>(std::ranges::count_if(
            CaughtLog::lines, [&](const std::string& line) { return line.find(text) != line.npos; }));
    }

private:
    static std::string File() { return DataFolder() + "/debug_panel_settings.json"; }
    Preferences m_store{File()};
};

// ---------------------------------------------------------------- the panel

TEST_F(DeveloperPages, ThePanelPausesTheGameAndAPinnedPageDoesNot) {
    const Ref<DebugPanel> panel = Start({"Tyres", "Brakes"});
    Clock::SetScale(0.5f);
    // The steps run in this order on one panel, each from where the one before left it.
    struct Step {
        const char* name;
        std::function<void()> act;
        Mode mode;
        float scale;
    };
    const Step steps[] = {
        {"nothing is pinned: the button opens all", TapOpenButton, Mode::ShowingAll, 0},
        {"closed again", [] { PressAndWait("Close Debug"); }, Mode::Closed, 0.5f},
        {"still opening", [] { DebugPanel::Open(), RunFor(0.3); }, Mode::Opening, 0},
        {"open after a third of a second", [] { RunFor(0.05); }, Mode::ShowingAll, 0},
        {"a pin", [] { Page::Press(" Pin", "Tyres - local"); }, Mode::ShowingAll, 0},
        {"closing keeps the pause", [] { Page::Press("Close Debug"); }, Mode::Closing, 0},
        {"the pinned page stays", [] { RunFor(0.4); }, Mode::ShowingPinned, 0.5f},
        {"and can be put away", [] { PressAndWait("Close Debug"); }, Mode::Closed, 0.5f},
        {"the button brings it back", TapOpenButton, Mode::ShowingPinned, 0.5f},
        {"opened in a pause", [] { Clock::SetScale(0), PressAndWait("Open Debug"); }, Mode::ShowingAll, 0},
        {"the pause stays", [] { PressAndWait("Close Debug"); }, Mode::ShowingPinned, 0},
    };
    for (const Step& step : steps) {
        SCOPED_TRACE(step.name);
        step.act();
        EXPECT_EQ(panel->Mode(), step.mode);
        // The scale is 0 from the start of the opening to the end of the closing, then the scale
        // from before comes back: 0.5, or 0 once the game itself was paused.
        EXPECT_EQ(Clock::Scale(), step.scale);
    }
    EXPECT_EQ(Texts(), (std::vector<std::string>{"Tyres - local", " Pin", "Open Debug", "Close Debug"}));
}

TEST_F(DeveloperPages, PinsSizeAndOptionsSurviveARestart) {
    DeveloperPanel::Open("DebugPanelOptions");
    RunFor(0.1);
    Page::Press("Right");
    // Slimmer widens the panel's measure by a third, from 1136 to 1514, which makes everything on
    // the screen smaller.
    Page::Press("Slimmer");
    Page::Press(" Pin", "DebugPanelOptions - static");
    PressAndWait("Close Debug");
    // The option is changed after the panel has closed, so the pin found at the right edge below
    // has to come from the stored settings.
    DebugPanelOptions::HorizontalAlignment = HorizontalAlignment::Left;
    Quit();

    DeveloperPanel::Create();
    TapOpenButton();
    EXPECT_EQ(DebugPanel::Instance()->Mode(), Mode::ShowingPinned);
    EXPECT_EQ(DebugPanel::Instance()->ScreenWidth, 1136 * 4 / 3);
    ASSERT_TRUE(Page::Shows("DebugPanelOptions - static"));
    EXPECT_GT(Page::PlaceOf(" Pin")->high.x, 1100);
}

TEST_F(DeveloperPages, TheSizeStaysInItsRange) {
    struct Case {
        int stored;
        const char* button;
        int expected;
    };
    // Stored values are held to 512 and 2048. Chunkier takes three quarters, so 1000 becomes 750
    // and 600 stops at 512 instead of 450; Slimmer takes four thirds, so 1800 stops at 2048
    // instead of 2400.
    for (const Case& c : {Case{300, "", 512},
                          {5000, "", 2048},
                          {600, "Chunkier", 512},
                          {1000, "Chunkier", 750},
                          {1800, "Slimmer", 2048},
                          {600, "Reset", 1136}}) {
        SCOPED_TRACE(Format("{0} {1}", c.stored, c.button));
        LocalSettings("DebugPanel").SetInt("ScreenWidth", c.stored);
        const Ref<DebugPanel> panel = Start({});
        TapOpenButton();
        if (*c.button) Page::Press(c.button);
        EXPECT_EQ(panel->ScreenWidth, c.expected);
    }
}

TEST_F(DeveloperPages, AWideScreenMovesThePanelButNotThePinnedPages) {
    Display::Simulate({2400, 1080});
    // Gone has no page, so the panel also has to cope with a pinned name that nothing is
    // registered under.
    LocalSettings("DebugPanel").SetString("PinnedSections", "Tyres,Gone");
    Start({"Tyres"})->Activate();
    RunFor(0.1);
    EXPECT_EQ(Page::PlaceOf("Tyres - local")->low.x, 0);
    PressAndWait("Open Debug");
    // 240 is the margin beside a 16:9 area in the middle: 1080 lines make it 1920 wide, and (2400
    // - 1920) / 2 = 240. The pinned page above started at 0.
    EXPECT_NEAR(Page::PlaceOf("Chunkier")->low.x, 240, 0.1f);
}

TEST_F(DeveloperPages, PagesComeAndGoWhileOthersAreOpenAndPinned) {
    LocalSettings("DebugPanel").SetString("PinnedSections", "Axles,Brakes,Tyres");
    const Ref<DebugPanel> panel = Start({"Tyres", "Axles"});
    panel->ShowSection("Axles");
    panel->ShowSection("Tyres");
    // Axles goes while it is open and pinned, Brakes comes and finds its pin waiting in the
    // settings, and Clutch comes without one, so it is missing below.
    DebugPanel::UnregisterSection("Axles");
    DebugPanel::RegisterSection({"Brakes", [] {}});
    DebugPanel::RegisterSection({"Clutch", [] {}});
    DebugPanel::Close();
    RunFor(0.5);
    EXPECT_EQ(Texts(), (std::vector<std::string>{"Brakes - local", " Pin", "Tyres - local", " Pin",
                                                 "In Tyres", "Open Debug", "Close Debug"}));
}

TEST_F(DeveloperPages, APinnedPageBlocksTheGameOnlyUnderItself) {
    const Ref<Toggle> behind =
        Show("  - {node: Behind, components: [Image, Toggle]}")->FindInChildren<Toggle>();
    LocalSettings("DebugPanel").SetString("PinnedSections", "Tyres");
    LocalSettings("DebugPanel").SetInt("ScreenWidth", 568);  // two pixels a unit
    Start({"Tyres"})->ShowSection("Tyres");
    Page::Drag({1000, 100}, {1000, 100});
    EXPECT_FALSE(behind->IsOn()) << "the full panel blocks everything";
    PressAndWait("Close Debug");

    const Vector2 padding = Around(DebugPanel::CloseButtonStyle.padding);
    const float right = Page::PlaceOf("In Tyres")->high.x + padding.x;
    const float bottom = Page::PlaceOf("In Tyres")->low.y - padding.y - 1, top = 640 - 100 - 1;
    // The block reaches one padding beyond the button, and the points test its edges from both
    // sides: the left column and the lowest line belong to it, while right and top are the first
    // that don't.
    const std::pair<Vector2, bool> points[] = {{{0, bottom}, true},
                                               {{right - 1, top - 1}, true},
                                               {{right, bottom}, false},
                                               {{10, bottom - 1}, false},
                                               {{10, top}, false}};
    for (const auto& [point, isBlocked] : points) {
        SCOPED_TRACE(Format("{0}, {1}", point.x, point.y));
        // Asks the blocker and also taps the point, so that the answer and what the toggle gets
        // must agree.
        EXPECT_EQ(EventBlocker::Blocked(point), isBlocked);
        behind->SetOn(false);
        Page::Drag(point, point);
        EXPECT_EQ(behind->IsOn(), !isBlocked);
    }
    Page::Press(" Pin");
    EXPECT_FALSE(EventBlocker::Blocked({10, bottom}));
}

TEST_F(DeveloperPages, BlockedRegionsCanBeShown) {
    Display::Simulate({1920, 1080});
    const Page page("Event Blocker");
    const Ref<EventBlocker> blocker = DebugPanel::Instance()->GetNode()->FindInChildren<EventBlocker>();
    const auto colourOf = [](const Ref<EventBlocker::Region>& region) {
        return region->Find<Image>()->Tint();
    };
    const Ref<EventBlocker::Region> region = blocker->AddRegion();
    // SetPosition counts y from the top and ScreenRect from the bottom: on 1080 lines, 0 and 50
    // become 1079 and 1029.
    region->SetPosition({{10, 0}, {110, 50}});
    EXPECT_EQ(region->ScreenRect.low, Vector2(10, 1029));
    EXPECT_EQ(region->ScreenRect.high, Vector2(110, 1079));
    EXPECT_EQ(colourOf(region), Colour::kClear);

    Page::Press(" Show the blocked regions");
    App::RunFrame();
    const Colour magenta{1, 0, 1, 1};
    // The setting must reach the region that is already there as well as one added afterwards.
    EXPECT_EQ(colourOf(region), magenta);
    EXPECT_EQ(colourOf(blocker->AddRegion()), magenta);

    EXPECT_TRUE(EventBlocker::Blocked({10, 1029}));
    blocker->SetEnabled(false);
    EXPECT_FALSE(EventBlocker::Blocked({10, 1029}));
}

TEST_F(DeveloperPages, AShiftedClockShowsAtTheLowerEdge) {
    const char* const kLine = "/Persist/Debug Panel/Time Offset/Offset";
    const Page page("TimeUtils");
    // The label is there only while the clock is shifted; pressing zero at the end also keeps the
    // shift from later tests.
    EXPECT_FALSE(Node::FindFromRoot(kLine));
    for (const char* step : {"+d", "+h", "+h"}) Page::Press(step);
    EXPECT_EQ(Node::FindFromRoot(kLine)->Find<Label>()->GetText(), "Offset: 1 day, 02:00:00");
    EXPECT_LT(Node::FindFromRoot(kLine)->Position().y, 40);
    Page::Press("zero");
    EXPECT_FALSE(Node::FindFromRoot(kLine));
}

// ---------------------------------------------------------------- hand-written pages

TEST_F(DeveloperPages, ADisabledRowTakesNoPress) {
    int refills = 0;
    bool isLocked = false;
    const Page page = Open([&] {
        GuiThings::Toggle(isLocked, "Locked");
        // The row takes its state from the toggle drawn just above, so a locked page still draws
        // the button, but it answers no press.
        const GuiHorizontal row(!isLocked);
        refills += Gui::Button("Refill");
    });
    Page::Press("Refill");
    EXPECT_EQ(refills, 1);
    Page::Press(" Locked");
    Page::Press("Refill");
    EXPECT_EQ(refills, 1);
}

TEST_F(DeveloperPages, RowsShareTheirWidthAsTheyAreAligned) {
    const Page page = Open([] {
        Gui::Button("Whole");
        for (const auto& [align, text] :
             {std::pair{GuiAlign::Left, "Left"}, {GuiAlign::Centre, "Centre"}, {GuiAlign::Right, "Right"}}) {
            // The row lasts until the end of the loop's body, so each button gets a row of its own
            // and the rows stand below one another.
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

TEST_F(DeveloperPages, AGroupHasACaptionOrAnImageBehindIt) {
    const Shared<Texture> image = CreateTexture::Plain(6, 4, {0, 0.6f, 0.2f});
    const Page page = Open([&] {
        const GuiHorizontal row("Lap", GuiStyle::kBox, Height(40));
        const GuiVertical column(image, GuiStyle::kBox, Width(40));
        Gui::Button("On it");
        // The page is also run to measure it, and in that pass alone no group is open.
        EXPECT_EQ(GuiPass::OpenGroup() == nullptr, Gui::IsMeasuring());
    });
    App::RunFrame();
    const std::optional<Vector4> uv = GuiPass::UvOf(image);
    ASSERT_TRUE(uv);
    UiMesh mesh;
    GuiPass::Draw(mesh);
    // The image is found again inside the picture that the mesh draws from. Its uv times the
    // picture's size, plus half for rounding, gives its corner pixel, whose green must be 0.6 *
    // 255 = 153.
    const Vector2 place = Vector2(*uv) * Vector2(mesh.picture->Width(), mesh.picture->Height()) + 0.5f;
    EXPECT_EQ(mesh.picture->GetPixels().At(int(place.x), int(place.y))[1], 153);
    EXPECT_TRUE(std::ranges::any_of(mesh.vertices, [&](const UiVertex& v) { return v.uv == Vector2(*uv); }));
}

TEST_F(DeveloperPages, AStyleLosesItsEdges) {
    // The four numbers run left, top, right, bottom: Horizontal clears the first and third, Top
    // the second.
    const GuiStyle style{.padding = {1, 2, 3, 4}, .margin = {5, 6, 7, 8}};
    using enum StripEdge;
    EXPECT_EQ(style.Strip(Horizontal).padding, Vector4(0, 2, 0, 4));
    EXPECT_EQ(style.Strip(Horizontal).margin, Vector4(0, 6, 0, 8));
    EXPECT_EQ(style.StripPadding(Top).padding, Vector4(1, 0, 3, 4));
    EXPECT_EQ(style.StripMargin(All).margin, Vector4(0));

    // The text falls into a, b, c and d. The c lies in both tags, so it is bold and red, and d
    // comes after both have ended.
    const std::vector<GuiPass::Piece> pieces =
        GuiPass::PiecesOf("a<b>b<color=#ff0000>c</color></b>d", style.RichText());
    ASSERT_EQ(pieces.size(), 4u);
    EXPECT_TRUE(pieces[2].style.isBold);
    EXPECT_EQ(pieces[2].style.text, Colour::kRed);
    EXPECT_FALSE(pieces[3].style.isBold);

    const Page page = Open([&] {
        Gui::Button("Whole");
        Gui::Button("Inset", GuiStyle{.margin = {30, 5, 10, 0}, .textSize = 36});
    });
    EXPECT_EQ(Page::PlaceOf("Inset")->low.x, Page::PlaceOf("Whole")->low.x + 30);
    EXPECT_EQ(Page::PlaceOf("Inset")->high.x, Page::PlaceOf("Whole")->high.x - 10);
    EXPECT_GT(Page::PlaceOf("Inset")->Size().y, 30);
}

TEST_F(DeveloperPages, SlidersAndFieldsGiveTheirNewValues) {
    float grip = 1;
    std::string name = "Ka";
    const Page page = Open([&] {
        GuiThings::Slider(grip, "Grip", 0, 4);
        name = Gui::TextField(name);
    });
    // A slider has no text to go by, so it is found by its kind.
    const Box rail = *Page::PlaceOf("", GuiEntry::Kind::Slider);
    // The drag ends 50 pixels beyond the rail, and the value must stop at the end of its range.
    Page::Drag(rail.Centre(), rail.high + Vector2(50));
    EXPECT_EQ(grip, 4);
    Page::Press("Ka");
    Keys::Feed({WindowEvent::Kind::Text, 0, Vector2(0), "rin of the long northern coast"});
    App::RunFrame();
    EXPECT_EQ(name, "Karin of the long northern coast");
}

TEST_F(DeveloperPages, KeysEditAField) {
    std::string name = "Karin";
    const Page page = Open([&] { name = Gui::TextField(name); });
    Page::Press("Karin");
    struct Step {
        const char* key;
        float held;  // seconds
        const char *typed, *expected;
    };
    // Each typed digit marks where the key has put the cursor: 3 goes to the end, Left steps
    // before it for the 4, and Delete then takes the 3 away. Backspace held for a second repeats
    // and clears all nine characters.
    const Step steps[] = {
        {"Home", 0.1, "1", "1Karin"},    {"Right", 0.1, "2", "1K2arin"},    {"End", 0.1, "3", "1K2arin3"},
        {"Left", 0.1, "4", "1K2arin43"}, {"Delete", 0.1, "5", "1K2arin45"}, {"Backspace", 1, "", ""},
    };
    for (const Step& step : steps) {
        SCOPED_TRACE(step.key);
        Keys::Feed({WindowEvent::Kind::KeyDown, 0, Vector2(0), step.key});
        RunFor(step.held);
        Keys::Feed({WindowEvent::Kind::KeyUp, 0, Vector2(0), step.key});
        Keys::Feed({WindowEvent::Kind::Text, 0, Vector2(0), step.typed});
        RunFor(0.1);
        EXPECT_EQ(name, step.expected);
    }

    // Text and Return arrive within one frame; the text must be taken in before Return ends the
    // editing.
    for (const auto& [kind, text] : {std::pair{WindowEvent::Kind::Text, "Pip"},
                                     {WindowEvent::Kind::KeyDown, "Return"},
                                     {WindowEvent::Kind::KeyUp, "Return"}})
        Keys::Feed({kind, 0, Vector2(0), text});
    RunFor(0.2);
    EXPECT_EQ(name, "Pip");
    EXPECT_FALSE(GuiPass::IsTyping()) << "Return ends the editing";
}

TEST_F(DeveloperPages, ADragScrollsALongPageAndPressesNothing) {
    int pressed = -1;
    const Page page = Open([&] {
        for (int i = 0; i < 60; ++i)
            if (Gui::Button(Format("Car {0}", i))) pressed = i;
    });
    const Vector2 before = Page::PlaceOf("Car 12")->Centre();
    // The drag starts on a button and moves the page by its full 200 pixels, which makes it a
    // scroll and no press.
    Page::Drag(before, before + Vector2(0, 200));
    EXPECT_EQ(pressed, -1);
    EXPECT_NEAR(Page::PlaceOf("Car 12")->Centre().y, before.y + 200, 1);
    Page::Press("Car 20");
    EXPECT_EQ(pressed, 20);
}

TEST_F(DeveloperPages, APressMayChangeThePageOrFail) {
    bool isUnfolded = false;
    const Page page = Open([&] {
        // From here on the same run of the page draws rows that weren't there before the press.
        if (Gui::Button("More")) isUnfolded = true;
        if (!isUnfolded) return;
        const GuiVertical box(GuiStyle::kBox);
        const GuiColour red(GuiColours::Red);
        const GuiDepth front(-1, false);
        const GuiSkinOverride bold("button", GuiStyle::kButton.Bold());
        const GuiEnable off(false);
        // The button can be pressed only because the force outweighs the disabling around it.
        const GuiForceEnable on(true);
        // The error leaves through all the objects above; their destructors have to put back what
        // they changed, or the colour, depth and skin would stay altered for other pages.
        if (Gui::Button("Break")) throw Error("flat tyre");
    });
    Page::Press("More");
    const CaughtLog log;
    Page::Press("Break");
    EXPECT_EQ(log.errors, 1);
    EXPECT_EQ(Logged("the debug page \"Pit stop\""), 1);
    EXPECT_EQ(Gui::colour, Colour::kWhite);
    EXPECT_EQ(Gui::depth, 0);
    EXPECT_FALSE(Gui::skin.button.isBold);
    EXPECT_TRUE(Page::Shows("Break"));
}

TEST_F(DeveloperPages, TheKeyOpensAndClosesThePanel) {
    DeveloperPanel::OpenByKey();
    for (const bool isOpen : {true, false}) {
        for (const auto kind : {WindowEvent::Kind::KeyDown, WindowEvent::Kind::KeyUp})
            Keys::Feed({kind, 0, Vector2(0), std::string(DeveloperPanel::kKey)});
        RunFor(0.5);
        EXPECT_EQ(DebugPanel::IsOpen(), isOpen);
    }
}

// ---------------------------------------------------------------- pages built from marked members

ENUM(Compound, int32_t, Soft, Hard)

struct Tyre : Record {
    int32_t wear = 7;
};

struct Crew;
// Counts how often each crew has shifted.
struct GearEditor : DebugMember<Crew, int, int32_t> {
    int MakeData(Crew*, const int32_t&) override { return 0; }
    // The shifts are the editor's own data, begun by MakeData at 0 and kept between frames; true
    // tells the caller that gear has changed.
    bool Edit(Crew*, int& shifts, int32_t& gear) override {
        if (!Gui::Button(Format("Shift {0}", shifts))) return false;
        ++shifts;
        gear += 2;
        return true;
    }
};

struct Crew : Record {
    static inline std::vector<Shared<Crew>> all;
    static inline std::string calls;

    int32_t fuel = 0;
    float grip = 1;
    const int32_t wheels = 4;
    Compound compound = Compound::Soft;
    Duration stop;
    std::optional<std::string> chief;
    Vector2 place{0};
    Shared<Tyre> spare = Make<Tyre>();
    int hidden = 0, writes = 0;
    int32_t gear = 1;
    const int32_t gears = 6;

    float Grip() const { return grip; }
    void SetGrip(float value) { grip = value, ++writes; }
    void Refuel(int32_t litres) { fuel += litres; }
    void DrawRadio() { Gui::Label("Box, box"); }
    void OpenRadio() { calls += "radio on;"; }
    void CloseRadio() { calls += "radio off;"; }
    static void Hire() { calls += "init;"; }
    static void Arrive() { calls += "open;"; }
    static void Leave() { calls += "close;"; }

    static void Describe(DebugMembers<Crew>& members) {
        // Each button calls the method with its own argument. Though registered first, they come
        // after the fields on the page.
        members.Method("Refuel", &Crew::Refuel, {DebugButton{"Add 10", {10}}, DebugButton{"Add 1", {1}}});
        members.Field("all", &Crew::all, {DebugPanelClassInstance{}, NonPublic{}});
        // Asks for both view and edit, which is logged as a warning; the value can still be
        // edited.
        members.Field("fuel", &Crew::fuel, {DebugView{}, DebugEdit{}});
        members.Property("Grip", &Crew::Grip, &Crew::SetGrip,
                         {DebugEdit{}, DelayedEdit{}, SliderAttribute{0, 4}});
        members.Field("wheels", &Crew::wheels, {DebugHeader{"Car"}});
        members.Field("compound", &Crew::compound);
        members.Field("stop", &Crew::stop);
        members.Field("chief", &Crew::chief);
        members.Field("place", &Crew::place);
        members.Field("spare", &Crew::spare, {DebugView{}});
        members.Field("hidden", &Crew::hidden, {NonPublic{}});
        members.Field("gear", &Crew::gear, {DebugEdit{GearEditor::Renderer<GearEditor>()}});
        members.Field("gears", &Crew::gears, {DebugEdit{GearEditor::Renderer<GearEditor>()}});
        members.Method("DrawRadio", &Crew::DrawRadio, {DebugPanelRender{"Radio"}});
        members.Method("OpenRadio", &Crew::OpenRadio, {DebugPanelOpen{}});
        // Init belongs to the class and not to one object, so this second mark is refused with a
        // warning, while the close mark works.
        members.Method("CloseRadio", &Crew::CloseRadio, {DebugPanelClose{}, DebugPanelInit{}});
        members.Method("Hire", &Crew::Hire, {DebugPanelInit{}});
        members.Method("Arrive", &Crew::Arrive, {DebugPanelOpen{}});
        members.Method("Leave", &Crew::Leave, {DebugPanelClose{}});
    }
};

class MarkedClass : public DeveloperPages {
protected:
    void SetUp() override {
        DeveloperPages::SetUp();
        Display::Simulate({1136, 900});
        // The static log and list outlive a test, so both are begun anew here.
        Crew::calls.clear();
        Crew::all = {m_crew};
        const Ref<DebugPanel> panel = Start({});
        DebuggableClassRenderer::RegisterClass(DebuggableClass::Of<Tyre>(
            DebugPanelFlags::ShowAllPublicFields,
            +[](DebugMembers<Tyre>& tyre) { tyre.Field("wear", &Tyre::wear); }));
        DebuggableClassRenderer::RegisterClass(DebuggableClass::Of<Crew>(
            DebugPanelFlags::ShowAllPublicFields | DebugPanelFlags::EditAllPublicFields, Crew::Describe));
        panel->ShowSection(panel->SectionNames().front());
        RunFor(0.1);
    }
    void TearDown() override {
        // Without this the static list would keep the crew alive after the test.
        Crew::all.clear();
        DeveloperPages::TearDown();
    }

    // Made with the fixture, so it already listens when SetUp registers the classes and the
    // warnings come.
    const CaughtLog m_log;
    const Shared<Crew> m_crew = Make<Crew>();
};

TEST_F(MarkedClass, GetsItsRowsInOrderAndItsWarnings) {
    const std::vector<std::string> texts = Texts();
    // The search for each text starts where the last one was found, so the order is checked while
    // other texts may stand between them.
    auto at = texts.begin();
    for (const char* text :
         {"fuel",     "0",      "±1",    "Grip", "1.000",    "C\u200aa\u200ar", "wheels", "4",
          "compound", "Soft",   "Hard",  "stop", "00:00:00", "chief",           "none",   "place",
          "spare",    "Add 10", "Add 1", "Radio"}) {
        at = std::find(at, texts.end(), text);
        ASSERT_NE(at, texts.end()) << text;
    }
    EXPECT_TRUE(texts.front().ends_with("Crew - 1 instance")) << texts.front();
    EXPECT_TRUE(std::ranges::find(texts, "place")[1].starts_with("Don't know how to edit"));
    EXPECT_FALSE(Page::Shows("hidden"));
    EXPECT_EQ(Logged("Both ShowAllPublicFields and EditAllPublicFields"), 1);
    EXPECT_EQ(Logged("Both DebugView and DebugEdit"), 1);
    EXPECT_EQ(Logged("Invalid use of DebugPanelInit"), 1);

    for (const char* button : {"Add 10", "Add 1", "Hard", "Radio"}) Page::Press(button);
    EXPECT_EQ(m_crew->fuel, 11);
    EXPECT_EQ(m_crew->compound, Compound::Hard);
    EXPECT_TRUE(Page::Shows("Box, box"));
    Page::Press("Radio");
    // The first text is the page's title; pressing it folds the page and so calls the close hook.
    Page::Press(texts.front());
    EXPECT_EQ(Crew::calls, "init;open;radio on;radio off;close;");
}

TEST_F(MarkedClass, RemembersWhichObjectIsUnfolded) {
    Page::Press("spare");
    EXPECT_TRUE(Page::Shows("wear"));
    // Only the object that was unfolded is remembered, so a new tyre in the same member starts
    // folded, whatever its address.
    for (int i = 0; i < 3; ++i) {  // one of them would get the old address
        m_crew->spare = nullptr;
        App::RunFrame();
        m_crew->spare = Make<Tyre>();
        App::RunFrame();
        EXPECT_FALSE(Page::Shows("wear"));
    }
}

TEST_F(MarkedClass, AMemberMayHaveAnEditorOfItsOwn) {
    // Shift 1 can only be found if the editor's count has lasted from one frame to the next. The
    // gear goes 1, 3, 5.
    Page::Press("Shift 0");
    Page::Press("Shift 1");
    EXPECT_EQ(m_crew->gear, 5);
    EXPECT_TRUE(Page::Shows("6")) << "what can't be written is only shown";
}

TEST_F(MarkedClass, StepsStopAtTheEndsOfTheirRange) {
    constexpr int32_t kMax = std::numeric_limits<int32_t>::max(), kMin = std::numeric_limits<int32_t>::min();
    // Three presses bring the step from 1 to 1000, so 5 goes to -995. The other two cases have
    // less than 1000 left to their end and must stop there instead of wrapping round.
    for (int i = 0; i < 3; ++i) Page::Press("  >>  ");
    struct Case {
        int32_t from;
        const char* button;
        int32_t expected;
    };
    for (const Case& c : {Case{5, "  -  ", -995}, {kMax - 647, "  +  ", kMax}, {kMin + 1, "  -  ", kMin}}) {
        m_crew->fuel = c.from;
        App::RunFrame();
        Page::Press(c.button);
        EXPECT_EQ(m_crew->fuel, c.expected);
    }

    constexpr int64_t kLongest = std::numeric_limits<int64_t>::max();
    // The ends are symmetric, plus and minus the largest value. The start is 5 ticks short of the
    // end, so a whole day or second has to be cut down to those 5.
    for (const auto& [end, button] : {std::pair{kLongest, "+d"}, {-kLongest, "-s"}}) {
        m_crew->stop = Duration(end - (end > 0 ? 5 : -5));
        App::RunFrame();
        Page::Press(button);
        EXPECT_EQ(m_crew->stop.Ticks(), end);
    }
}

TEST_F(MarkedClass, ADelayedSliderWritesOnceOnRelease) {
    const Box rail = *Page::PlaceOf("", GuiEntry::Kind::Slider);
    Page::Feed(WindowEvent::Kind::PointerDown, rail.Centre());
    // While the pointer is down the page shows the new value, but SetGrip is called only on
    // release.
    Page::Feed(WindowEvent::Kind::PointerMoved, rail.high);
    EXPECT_TRUE(Page::Shows("4.000"));
    EXPECT_EQ(m_crew->writes, 0);
    Page::Feed(WindowEvent::Kind::PointerUp, rail.high);
    RunFor(0.1);
    EXPECT_EQ(m_crew->writes, 1);
    EXPECT_EQ(m_crew->grip, 4);
}

// ---------------------------------------------------------------- cost

using DebugPanelBenchmark = DeveloperPages;

TEST_F(DebugPanelBenchmark, Frames) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const auto print = [](const char* what) {
        // Half a second lets the panel finish opening or closing, so that the loop measures a
        // steady state.
        RunFor(0.5);
        const Stopwatch watch;
        for (int i = 0; i < 500; ++i) App::RunFrame(), DrawUi();
        std::printf("%-44s %8.2f us\n", what, watch.Seconds() / 500 * 1e6);
    };
    print("a frame without the debug panel");
    LocalSettings("DebugPanel").SetString("PinnedSections", "Page 0");
    const Ref<DebugPanel> panel = Start({});
    for (int i = 0; i < 10; ++i)
        DebugPanel::RegisterSection({Format("Page {0}", i), [] {
                                         for (float row = 0; row < 10; ++row)
                                             GuiThings::Slider(row, "Grip", 0, 10);
                                     }});
    print("a frame with the panel closed");
    panel->ShowSection("Page 0");
    DebugPanel::Close();
    print("a frame with one pinned page of ten rows");
    // All ten pages of ten sliders are unfolded, a hundred in all.
    for (const std::string& name : panel->SectionNames()) panel->ShowSection(name);
    print("a frame with ten such pages open");
}

}  // namespace
}  // namespace torvex
