// Styles by name, slots, the safe area, and the kit's frames and displays.
#include "caught_log.h"
#include "engine/object/node_path.h"
#include "engine/uikit/screen.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/styles.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "ui/dialogs/confirmation_popup.h"
#include "ui/dialogs/message_popup.h"
#include "ui/entry/entry_criteria.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_top_bar.h"

namespace torvex::game {
namespace {

// Checks the kit's building blocks by making small trees from YAML or named templates, running
// layout or frames, and comparing rectangles, tints, texts and reported faults. A test makes its
// tree with Make() or Show(), lets time pass where something loads or moves, and then reads the
// result through Corners() or a component. Coordinates start at the bottom left of a canvas that
// is 1136 by 640 unless a test simulates another display. Notch, reduced motion and the content
// report are settings outside the tree, so the teardown puts them back for the next test.
class UiKit : public UiTest {
protected:
    void TearDown() override {
        Display::SimulateNotch(false);
        Display::SetReducesMotion(false);
        // The test of unknown names installs a callback that refers to a string inside its loop.
        // That string is gone by now, so the callback has to go before the base class tears down
        // the rest.
        SetContentReport(nullptr);
        UiTest::TearDown();
    }
    static Ref<Node> Make(const std::string& yaml) {
        return Instantiate(*Template::FromYaml(ParseYaml(yaml, "Test.yaml"), "Test.yaml", &LogContentError));
    }
    // A test calls this before it reads a colour from Palette, a sprite from SpritesPalette, or
    // shows a template whose pictures are loaded by key.
    static void MakePictures() {
        Node::Make("Images")->Add<ScreenImages>();
        Palette::Create(Resources::Load<DataAsset>("Palette").As<Palette>());
        SpritesPalette::Create(Resources::Load<DataAsset>("SpritesPalette").As<SpritesPalette>());
    }
    // Gives left, bottom, right and top as x, y, z and w, taken from two opposite corners. Layout
    // is forced first, or a change made since the last frame wouldn't be in the numbers yet. The
    // path must lead to a node with a Rectangle, since neither step is checked for null.
    static Vector4 Corners(const Ref<Node>& top, const std::string& path) {
        Canvas::LayoutNow();
        const auto corners = ResolvePath(*top, path)->Find<Rectangle>()->WorldCorners();
        return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
    }
};

TEST_F(UiKit, AnchorsAndInsetsPlaceARectangle) {
    // Expected values are left, bottom, right, top on 1136 by 640. In the first case the top is
    // 640 - 20 = 620 and the bottom 620 - 50 = 570. A pivot of 0.5 centres the rectangle on the
    // corner, hence -50 to 50 and 615 to 665. An inset of four numbers goes left, bottom, right,
    // top: [1, 2, 3, 4] ends at 1136 - 3 = 1133 and 640 - 4 = 636.
    const std::pair<const char*, Vector4> cases[] = {
        {"anchor: top-left, position: [10, -20], size: [100, 50]", {10, 570, 110, 620}},
        {"anchor: top-left, pivot: [0.5, 0.5], size: [100, 50]", {-50, 615, 50, 665}},
        {"anchor: bottom-right, inset: 24, size: [100, 50]", {1012, 24, 1112, 74}},
        {"inset: [1, 2, 3, 4]", {1, 2, 1133, 636}},
        {"anchor: fill-top, inset: [10, 0, 30, 16], size: [0, 72]", {10, 552, 1106, 624}},
    };
    for (const auto& [fields, expected] : cases) {
        SCOPED_TRACE(fields);
        const Ref<Node> screen =
            Show(std::string("- {node: It, components: [{Rectangle: {") + fields + "}}]}");
        ExpectNear(Corners(screen, "It"), expected);
    }
}

TEST_F(UiKit, StylesComeFromTheTokens) {
    const Ref<Node> screen = Show(
        "- {node: It, components: [{VantorText: {style: title, colour: Cash 50%, textKey: BUTTON_OK}}]}");
    const Ref<VantorText> label = screen->FindInChildren<VantorText>();
    EXPECT_EQ(label->TextSize(), Styles::GetNumber("type.size.title"));
    // The last two digits are the opacity: 50% of 255 is 127.5, which becomes 128 or hex 80. The
    // first six are the Cash token written out, so a change of that token has to be made here too.
    EXPECT_EQ(label->Tint().ToHex(), "#3DDC9780");
    EXPECT_EQ(label->GetText(), Localise(LocalisationKeys::BUTTON_OK));
}

TEST_F(UiKit, AnUnknownNameIsReportedWithItsLineAndTheNearestOne) {
    const std::pair<const char*, const char*> cases[] = {
        {"components: [{Image: {colour: bon}}]", "2: there is no colour bon; bone?"},
        {"components: [{Button: {m_tints: {Pressed: Csh}}}]", "2: there is no colour Csh; Cash?"},
        {"components: [{Label: {style: titel}}]", "2: there is no text style titel; title?"},
        {"components: [{Rectangle: {anchor: top-lft}}]", "2: there is no anchor top-lft; top-left?"},
        {"template: PopupFrame\nslots: {Button: []}", "3: PopupFrame has no slot Button; Buttons?"},
        {"template: PopupFrame\nset: {Titel/VantorText.m_text: A}", "3: It has no node Titel; Title?"},
        {"template: ConfirmationPopup\nset: {Label/VantorText.m_text: A}", "3: Label may be"},
    };
    for (const auto& [yaml, expected] : cases) {
        std::string faults;
        // Faults are strung together without a separator and only the beginning is compared, so
        // the expected fault has to be the first one reported. The callback refers to this round's
        // string and is replaced before the next Make().
        SetContentReport([&](const std::string&, int line, const std::string& what) {
            faults += Format("{0}: {1}", line, what);
        });
        Make(std::string("node: It\n") + yaml);
        EXPECT_TRUE(faults.starts_with(expected)) << faults;
    }
}

TEST_F(UiKit, SlotsTakeChildrenThatShortPathsAndActionsReach) {
    // The field m_confirmButtonText points to Done/Label, a node that exists only through the
    // Buttons slot. It can be resolved only once the slots have been filled.
    const Ref<Node> popup = Make(R"(
template: PopupFrame
components: [{MessagePopup: {m_confirmButtonText: Done/Label}}]
slots:
  Buttons: [{template: PriceButton, node: Done, set: {VantorButton.onClick: MessagePopup.Close}, slots: {Corner: [{template: Badge}]}}])");
    // The full path shows where the slots put their children; the next line reaches the same badge
    // by its name alone and checks that it took over the popup's layer.
    ASSERT_TRUE(popup->FindNode("Plate/Buttons/Done/Corner/Badge"));
    EXPECT_EQ(ResolvePath(*popup, "Badge")->Layer(), popup->Layer());
    RunFor(0.5);
    Play("- {tap: /PopupFrame/Done}");
    // The YAML ties the click on Done to MessagePopup.Close, so a closed screen shows that the tap
    // found the button by its short path and the action found its component.
    EXPECT_FALSE(popup->Find<VantorScreenBase>()->IsOpen());
}

TEST_F(UiKit, AFrameFillsFieldsOfTheComponentsThatItsUsersAdd) {
    const Ref<Node> popup = Make(R"(
template: LiveEventRaceFrame
components: [{PvELadderTopBarElement: {m_titleText: Description}}])");
    const Ref<LiveEventTopBarElement> bar = popup->Find<LiveEventTopBarElement>();
    // Reads a field by name through reflection. The cast to void* gives the start of the whole
    // object, although the Ref is of a base type, and FindField() may move the pointer to the part
    // that declares the field. The name must exist and its field must be a Ref<Label>, because
    // neither is checked.
    const auto nodeIn = [&](const char* name) {
        void* owner = dynamic_cast<void*>(bar.Get());
        const Field* field = bar->GetType().FindField(name, &owner);
        const auto& label = *static_cast<const Ref<Label>*>(field->In(owner));
        return label ? label->GetNode()->Name() : "";
    };
    // The YAML above sets m_titleText only, so this value can't come from the user's component
    // entry; the frame has to supply it.
    EXPECT_EQ(nodeIn("m_ticketCountText"), "Count");
    EXPECT_EQ(nodeIn("m_titleText"), "Description") << "the user's own value counts";
}

TEST_F(UiKit, AnEventsLogoIsUnseenUntilItsPicturesComeAndThenHasTheColourOfItsState) {
    MakePictures();
    const Colour red{1, 0, 0}, grey = Palette::GetColour(Palette::Key::LockedMapNode);
    const auto event = torvex::Make<EventBase>();
    event->backImage = "Event_backing_02";
    event->middleImage = "Event_middle_02";
    event->backImageColour = torvex::Make<ColorDto>(red);
    for (const bool isLocked : {false, true}) {
        SCOPED_TRACE(isLocked);
        const Ref<Node> logo = Show("- {template: EventLogo}")->FindNode("EventLogo");
        const auto element = logo->Find<LiveEventLogoElement>();
        const auto tintOf = [&](const char* layer) { return logo->FindNode(layer)->Find<Image>()->Tint(); };
        element->Refresh(event);
        isLocked ? element->SetGreyScaleColor() : element->SetDefaultColor();
        // The colour is already set but the pictures are still on their way. Opacity stays 0 until
        // then, or a plain coloured rectangle would be seen in place of the logo.
        EXPECT_EQ(tintOf("Plate").a, 0);
        EXPECT_EQ(tintOf("Symbol").a, 0);
        Settle();
        EXPECT_EQ(tintOf("Plate"), isLocked ? grey : red);
        EXPECT_EQ(tintOf("Symbol"), isLocked ? grey : Colour::kWhite);
        // Without this the second round would find its pictures in the cache, and the check that
        // the logo is unseen at first would have nothing to wait for.
        ScreenImages::Get()->ClearAllCachedEntries(true);
    }
}

TEST_F(UiKit, ASymbolThatIsUsedAgainShowsWhatItWasAskedForLast) {
    MakePictures();
    const Ref<Node> row = Show("- {template: EntryCondition}")->FindNode("EntryCondition");
    const auto symbol = row->FindInChildren<EntryCriteriaConditionImage>();
    const auto sign = row->FindNode("Symbol/Sign")->Find<Image>();
    EntryCriteriaCondition ofMaker, ofTier;
    ofMaker.m_type = EntryCriteriaConditionType::Manufacturer;
    ofMaker.m_manufacturer = Manufacturer::Halden;
    ofTier.m_type = EntryCriteriaConditionType::Tier;
    ofTier.m_tier = 2;
    const Shared<Sprite> letter = SpritesPalette::GetTierLetterSprite(ofTier.m_tier);
    // The second round matters most: the symbol then goes from the tinted tier letter back to the
    // maker's picture, which must lose the ink tint and turn white again.
    for (int i = 0; i < 2; ++i) {
        SCOPED_TRACE(i);
        symbol->Refresh(ofMaker);
        Settle();
        EXPECT_EQ(sign->GetSprite()->Name(), "Halden_Thumb");
        EXPECT_EQ(sign->Tint(), Colour::kWhite);
        // There is no Settle() here, unlike after the maker's picture: the letter comes straight
        // from the sprites palette and must show at once.
        symbol->Refresh(ofTier);
        EXPECT_EQ(sign->GetSprite(), letter);
        EXPECT_EQ(sign->Tint(), Styles::GetColour("ink")) << "it would be lost on the light ground";
    }
}

TEST_F(UiKit, AFrameKeepsItsContentInsideTheSafeAreaAndItsGroundOutside) {
    Display::Simulate({1688, 780});
    Display::SimulateNotch(true);
    const Ref<Node> screen = Make("template: ScreenFrame");
    // The ground covers the whole 1688 by 780, notch included. What the player reads or touches
    // keeps away from the edges: Back starts right of 94 and Content ends left of 1688 - 94 =
    // 1594.
    ExpectNear(Corners(screen, "Ground"), {0, 0, 1688, 780}, 0.1f);
    EXPECT_LT(Corners(screen, "Stripe").x, 0);
    EXPECT_GT(Corners(screen, "Back").x, 94);
    EXPECT_GT(Corners(screen, "Content").y, 42);
    EXPECT_LT(Corners(screen, "Content").z, 1688 - 94);
}

TEST_F(UiKit, AScreenMovesInAndIsInPlaceInTime) {
    const Ref<Node> screen = Make(R"(
template: ScreenFrame
components: [VantorScreenBase]
children: [{template: ButtonGo, node: Go}])");
    // The place at rest is measured before Open(), because opening moves the content away from it.
    const Vector4 home = Corners(screen, "Go");
    screen->Find<VantorScreenBase>()->Open();
    // After 0.1 s the button is still beyond the right edge at 1136, after 0.5 s it is at rest,
    // and at 4.6 s it is caught in the middle of a nudge to the right. Other animation times need
    // other numbers here.
    RunFor(0.1);
    EXPECT_GT(Corners(screen, "Go").x, 1136);
    RunFor(0.4);
    ExpectNear(Corners(screen, "Go"), home);
    RunFor(4.1);
    EXPECT_GT(Corners(screen, "Go").x, home.x) << "it nudges a player who does nothing";
}

TEST_F(UiKit, WithReducedMotionAScreenFadesInPlace) {
    Display::SetReducesMotion(true);
    const Ref<Node> screen = Make(R"(
template: ScreenFrame
components: [VantorScreenBase]
children: [{template: ButtonGo, node: Go}])");
    const Vector4 home = Corners(screen, "Go");
    screen->Find<VantorScreenBase>()->Open();
    // Every frame is compared, since a short movement between two samples would otherwise go
    // unnoticed.
    for (int frame = 0; frame < 110; ++frame) {  // until after the nudge
        App::RunFrame();
        ExpectNear(Corners(screen, "Go"), home);
    }
    EXPECT_EQ(screen->Find<CanvasGroup>()->Alpha(), 1);
}

TEST_F(UiKit, AButtonInARowWidensForItsLabelAndKeepsItsWidthWhileItWaits) {
    const Ref<Node> screen = Show(R"(
- node: Row
  components: [Row]
  children:
    - {template: ButtonBone, node: Short, set: {Label/VantorText.m_text: OK}}
    - {template: ButtonBone, node: Long, set: {Label/VantorText.m_text: Benachrichtigungen einschalten}})");
    EXPECT_EQ(Corners(screen, "Short").z, 200);
    // z is the right edge, not a width. This button stands after the short one in the row, so its
    // width is z - x.
    const Vector4 wide = Corners(screen, "Long");
    EXPECT_GT(wide.z - wide.x, 380);

    const Ref<VantorButton> button = ResolvePath(*screen, "Long")->Find<VantorButton>();
    // Waiting comes first and its end second, so the round with false also proves that the spinner
    // goes away and the button can be pressed again without a change of width.
    for (const bool isWaiting : {true, false}) {
        SetWaiting(button, isWaiting);
        ExpectNear(Corners(screen, "Long"), wide);
        EXPECT_EQ(button->CanBePressed(), !isWaiting);
        EXPECT_EQ(button->FindNode("ButtonSpinner")->IsActive(), isWaiting);
    }
}

TEST_F(UiKit, NumbersAndDatesFollowThePlayersLanguage) {
    const DateTime date = *DateTime::ParseIso("2026-12-24T18:30:00Z");
    EXPECT_EQ(FormatAmount(1'234'567), "1,234,567");
    EXPECT_EQ(FormatNumber("{0:0.##} s", 2.05), "2.05 s");
    EXPECT_EQ(LocaliseFormat(LocalisationKeys::SMASH_INFO_POINTS, 1500), "Points: 1,500");
    // Only the weekday is compared in English. The German line below checks the whole text, with
    // 18:30 just as it stands in the UTC string.
    EXPECT_TRUE(FormatLongDate(date).starts_with("Thursday, ")) << FormatLongDate(date);
    Languages::SwitchTo("DE");
    EXPECT_EQ(FormatAmount(1'234'567), "1.234.567");
    EXPECT_EQ(FormatNumber("{0:0.##} s", 2.05), "2,05 s");
    EXPECT_EQ(LocaliseFormat(LocalisationKeys::SMASH_INFO_POINTS, 1500), "Punkte: 1.500");
    EXPECT_EQ(FormatDate(date), "24.12.2026");
    EXPECT_EQ(FormatLongDate(date) + " " + FormatTimeOfDay(date), "Donnerstag, 24. Dezember 2026 18:30");
    // The teardown doesn't reset the language. The checks above are EXPECT and not ASSERT, so this
    // line is reached even when one of them fails.
    Languages::SwitchTo("EN");
}

TEST_F(UiKit, CountdownsShowTwoUnitsAndWarnInTheLastHour) {
    // Negative time shows as 0s and a fraction is rounded up, so 0.2 becomes 1s. Smaller units are
    // dropped: 3 h 12 min 9 s loses its seconds. Hours run on past 24, as 46h 59m shows, while 220
    // hours are 9 * 24 + 4 and so 9d 4h.
    const std::pair<double, const char*> cases[] = {{-5, "0s"},
                                                    {0.2, "1s"},
                                                    {245, "4m 5s"},
                                                    {3 * 3600 + 12 * 60 + 9, "3h 12m"},
                                                    {47 * 3600 - 60, "46h 59m"},
                                                    {220 * 3600, "9d 4h"}};
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(FormatCountdown(Duration::FromSeconds(seconds)), text);

    const Ref<Node> screen = Show("- template: Countdown");
    screen->FindInChildren<Countdown>()->SetEnd(Clock::UtcNow().AddSeconds(3601));
    EXPECT_EQ(screen->FindInChildren<Label>()->Tint(), Styles::GetColour("bone"));
    // 3601 - 2.5 leaves 3598.5 s, rounded up to 3599, which is 59 min 59 s. That is below an hour,
    // so the colour has changed as well.
    RunFor(2.5);
    EXPECT_EQ(screen->FindInChildren<Label>()->GetText(), "59m 59s");
    EXPECT_EQ(screen->FindInChildren<Label>()->Tint(), Styles::GetColour("alert"));
}

TEST_F(UiKit, RowsAreMadeOnceAndHiddenWhenUnused) {
    const Ref<Node> parent = Show("- node: Rows")->Child(0);
    // The rounds need 3, 1, 0 and 2 rows. The child count stays 3 because spare rows are hidden
    // and used again, and the search for badges passes over hidden ones.
    for (const std::vector<int>& counts : {std::vector{1, 2, 120}, {7}, {}, {3, 4}}) {
        FillRows<Badge>(parent, "Badge", counts, [](Badge& badge, int count) { badge.SetCount(count); });
        EXPECT_EQ(parent->ChildCount(), 3);
        EXPECT_EQ(parent->FindAllInChildren<Badge>().size(), counts.size());
    }
    // Only the first round used the third row, with 120. It is hidden now, so the search must
    // include inactive nodes, and it still holds its old text.
    EXPECT_EQ(parent->Child(2)->FindInChildren<Label>(Inactive::Too)->GetText(), "99+");
}

TEST_F(UiKit, DataOfAnotherTypeIsLoggedWithBothTypes) {
    const CaughtLog log;
    const Ref<MessagePopup> popup = InstantiateAs<MessagePopup>("MessagePopup");
    popup->RefreshContent(List<Value>{PopupNames::MessagePopup, torvex::Make<ConfirmationPopupData>()});
    // This has to be an ASSERT, since the next line reads the first logged line.
    ASSERT_EQ(log.errors, 1);
    EXPECT_NE(log.lines[0].find("expects MessagePopupData but was given ConfirmationPopupData"),
              std::string::npos);
}

TEST_F(UiKit, AClosedOverlayThatOpensAtOnceTakesTouches) {
    const Ref<VantorScreenBase> overlay = InstantiateAs<VantorScreenBase>("NetworkRequestOverlay");
    overlay->SetName(OverlayNames::NetworkRequestOverlay);
    overlay->CloseImmediate(false);
    RunFor(0.6);
    overlay->OpenImmediate(false);
    RunFor(0.1);
    EXPECT_FALSE(Canvas::HitsAt({500, 300}).empty());
}

}  // namespace
}  // namespace torvex::game
