// The paint shop, tapped as a player would.
#include <cstdio>

#include "core/letter_case.h"
#include "game/base/game.h"
#include "game/customisation/car_customisations.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/hub.h"
#include "game/player/user_profile_manager.h"
#include "ui/customisation/customisation_screen.h"
#include "ui/sample_game.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

using Area = CustomisationRecordType;
using Money = Currency::Type;

class PaintShop : public SampleGame {
protected:
    // Find, Try and the tests' own checks go through m_screen, which is unset until this has run.
    void Enter() {
        Boot("mid");
        m_screen = Show("CustomisationScreen").As<CustomisationScreen>();
        Run(1);
    }
    static int32_t Balance(Money currency) { return Game::UserProfileManager()->Balance(currency); }
    static bool IsOpen(PopupNames popup) { return ScreenManager::Get()->IsPopupOpen(popup); }
    static bool IsHome() { return ScreenManager::Get()->IsCurrentScreen(ScreenNames::CarScreen); }
    // What the car shows at this moment, including choices that are not paid for. The look that
    // was bought is in Preview().applied; the two differ between a choice and its purchase, and
    // some tests check both.
    static const CarCustomisationRecords& Worn() {
        return *Game::CarCustomisations()
                    .GetCustomisation(Game::UserCarManager()->SelectedUserCar())
                    ->Records();
    }
    static bool Wears(const char* paint) { return Worn().m_body_paint->Key().ends_with(paint); }
    static std::string Caption() { return TextAt("CustomisationScreen/Buy/Label"); }
    static Ref<CustomisationScrollRect> Options() {
        return NodeAt("CustomisationScreen")->FindInChildren<CustomisationScrollRect>();
    }
    static std::vector<std::string> Cart() {
        std::vector<std::string> areas;
        // There is at most one entry for each of the four areas. Their order on the screen is the
        // order in which the areas were chosen, so the result can be compared as a list.
        for (int i = 1; i <= 4; ++i)
            if (const auto entry = Format("CustomisationScreen/Entry{0}/Area", i); IsShown(entry))
                areas.push_back(TextAt(entry));
        return areas;
    }

    // The time sync serves as a marker: it is sent after whatever the test has just requested, and
    // once it is answered the screen gets a second to take in the results.
    void Settle() {
        const RequestHandle last = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !last.IsWaiting(); });
        Run(1);
    }
    void SetBalance(Money currency, const char* stat, int32_t amount) {
        // The backend takes a change and not a total. To get from 1,000 to 250 it is sent -750.
        Request(Api::DebugChangeValue, {stat, amount - Balance(currency)}, kQuiet);
        Settle();
    }
    CustomisationOption Find(Area area, const std::string& keyEnd) const {
        // Headings are rows without an option and are passed over. The first key with the given
        // end wins, so the end must be specific enough within the area.
        for (const CustomisationRow& row : m_screen->Preview().Rows(area))
            if (row.option && row.option->Key().ends_with(keyEnd)) return *row.option;
        ADD_FAILURE() << keyEnd << " is not listed";
        return {};
    }
    // Turns to the area, scrolls to the option and taps it.
    void Try(Area area, const std::string& keyEnd) {
        // Indexed by the value of the area, so the names must keep the order of
        // CustomisationRecordType.
        constexpr const char* kTabs[] = {"Body", "Decals", "Calipers", "Wheels"};
        Tap(std::string("CustomisationScreen/PaintPanel/Tabs/") + kTabs[static_cast<int>(area)]);
        const int row = Options()->RowOfKey(Find(area, keyEnd).Key());
        Options()->Snap(static_cast<float>(row));
        Run(0.5);
        // Gives the wanted row's view a name that a path can reach. The others are renamed too, as
        // a view may still be called "Wanted" from an earlier call.
        for (const Ref<VantorScrollerItem>& item : Options()->Items())
            item->GetNode()->SetName(item->Index() == row ? "Wanted" : "Option");
        Tap("CustomisationScreen/PaintPanel/Wanted/Tile");
    }
    void Buy() {
        Tap("CustomisationScreen/Buy");
        Settle();
    }

    const UsualDay m_day;  // no sale is announced in the hub
    Ref<CustomisationScreen> m_screen;
};

TEST_F(PaintShop, ThePaintTileLeadsInAndOnlyTheFirstVisitIsIntroduced) {
    Boot("mid");
    Show("CarScreen");
    for (const bool isFirst : {true, false}) {
        Tap("CarScreen/Paint");
        Run(4);  // the introduction holds its button back for a moment
        ASSERT_EQ(IsOpen(PopupNames::FTUEInfoPopup), isFirst);
        if (isFirst) Tap("FTUEInfoPopup/Confirm");
        EXPECT_EQ(Caption(), "On your car");
        Tap("CustomisationScreen/Back");
        Run(1);
        ASSERT_TRUE(IsHome());
    }
}

TEST_F(PaintShop, ChoicesShowAtOnceAndTheCartKeepsTheirOrder) {
    using Areas = std::vector<std::string>;
    Enter();
    Try(Area::WheelColour, "Jet");
    Try(Area::BodyPaint, "Lido");
    EXPECT_TRUE(Wears("Lido"));
    // A second choice for the wheels replaces the first but keeps its place ahead of the body,
    // which was chosen in between.
    Try(Area::WheelColour, "Chalk");
    EXPECT_EQ(Cart(), (Areas{"Wheel colour", "Body"}));
    EXPECT_EQ(TextAt("CustomisationScreen/Totals/Cash"), "1,000");

    Tap("CustomisationScreen/Entry2/Remove");
    EXPECT_TRUE(Wears("Factory"));
    EXPECT_EQ(Cart(), Areas{"Wheel colour"});
    Tap("CustomisationScreen/Reset");
    EXPECT_TRUE(Worn().AreFactoryRecords());
    EXPECT_EQ(Cart(), Areas{});
    EXPECT_TRUE(IsShown("CustomisationScreen/Cart/Empty"));
    EXPECT_EQ(Options()->SelectedKey(), Worn().m_wheel_colour->Key());
}

// Not everybody can tell them apart otherwise.
TEST_F(PaintShop, EveryColourHasItsName) {
    Enter();
    // Rows without a record and factory colours need no name. A colourKey of "Jet" would require
    // COLOUR_JET among the localisation keys.
    for (const Area area : {Area::BodyPaint, Area::WheelColour, Area::CaliperColour, Area::Decal})
        for (const CustomisationRow& row : m_screen->Preview().Rows(area))
            if (row.option && row.option->record && !row.option->record->Factory())
                EXPECT_TRUE(TryParse<LocalisationKeys>("COLOUR_" + ToUpper(row.option->colourKey)))
                    << row.option->Key();
}

TEST_F(PaintShop, APurchaseIsPaidOnceAndOutlastsARestart) {
    Enter();
    const int32_t cash = Balance(Money::Cash), gold = Balance(Money::Gold),
                  credits = Balance(Money::CustomisationCredits);
    Try(Area::BodyPaint, "Aurora");
    Try(Area::Decal, "Roundel_Jet");
    Try(Area::CaliperColour, "Lime");
    Buy();
    EXPECT_EQ(Caption(), "On your car");

    // Going back to the factory paint and then to Aurora must say "Fit", as both are owned. The
    // balances are read after this loop, so 800, 15 and 6 are the price of the one purchase, and
    // refitting has to be free.
    for (const char* paint : {"Factory", "Aurora"}) {
        Try(Area::BodyPaint, paint);
        EXPECT_EQ(Caption(), "Fit");
        Buy();
        EXPECT_EQ(Caption(), "On your car");
    }
    EXPECT_EQ(Balance(Money::Cash), cash - 800);
    EXPECT_EQ(Balance(Money::Gold), gold - 15);
    EXPECT_EQ(Balance(Money::CustomisationCredits), credits - 6);
    EXPECT_EQ(TextAt("CustomisationScreen/Balance/Number"), std::to_string(credits - 6));

    // Takes away the screens and then the game before logging in again, so that the look checked
    // below comes from the server and not from memory.
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    EndGame();
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    EXPECT_TRUE(Wears("Aurora"));
    EXPECT_TRUE(Worn().m_decal && Worn().m_decal->Key().ends_with("Roundel_Jet"));
}

TEST_F(PaintShop, ButtonTotalCartAndNoteFollowTheItem) {
    Enter();
    // Sets up the table: Poppy is bought and then replaced by Fern, so it is owned but not fitted,
    // and Flank_Jet stays on, which makes "no decal" a change. Slate arrives as a loose copy
    // without a purchase.
    Try(Area::BodyPaint, "Poppy");
    Try(Area::Decal, "Flank_Jet");
    Buy();
    Try(Area::BodyPaint, "Fern");
    Buy();
    Game::UserCarManager()->DebugAddUnequippedCustomisation(Find(Area::BodyPaint, "Slate").Key());
    Settle();
    EXPECT_TRUE(m_screen->Preview().HasUnequippedOptions(Area::BodyPaint));

    const struct {
        const char* name;
        Area area;
        const char *key, *caption, *cash;
        size_t entries;
        const char* note;
    } cases[] = {
        {"applied", Area::BodyPaint, "Fern", "On your car", "", 0, ""},
        {"factory", Area::BodyPaint, "Factory", "Fit", "", 1, ""},
        {"owned", Area::BodyPaint, "Poppy", "Fit", "", 1, ""},
        {"loose copy", Area::BodyPaint, "Slate", "Fit", "", 1, ""},
        {"for sale", Area::BodyPaint, "Silver", "Buy", "1,500", 1, ""},
        {"not for sale", Area::BodyPaint, "Crimson_Weave", "On your car", "", 0, "In crates"},
        {"no decal", Area::Decal, "no_decal_key", "Fit", "", 1, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        m_screen->OnResetButton();
        Try(c.area, c.key);
        EXPECT_EQ(Caption(), c.caption);
        EXPECT_EQ(TextAt("CustomisationScreen/Totals/Cash"), c.cash);
        EXPECT_EQ(Cart().size(), c.entries);
        EXPECT_EQ(TextAt("CustomisationScreen/Source"), c.note);
    }
    EXPECT_EQ(Options()->SelectedKey(), "");
    m_screen->OnCustomisationButton(m_screen->Panels().at(1));
    EXPECT_EQ(Options()->SelectedKey(), "no_decal_key");
}

TEST_F(PaintShop, WhatIsNotForSaleIsLeftOutOfThePurchase) {
    Enter();
    Try(Area::BodyPaint, "Crimson_Weave");
    Try(Area::WheelColour, "Jet");
    EXPECT_TRUE(Wears("Crimson_Weave"));
    Buy();
    // The paint could be tried on but not bought, so it comes off with the purchase; otherwise
    // HasChanges would stay true.
    EXPECT_TRUE(Wears("Factory"));
    EXPECT_TRUE(m_screen->Preview().applied.m_wheel_colour->Key().ends_with("Jet"));
    EXPECT_FALSE(m_screen->Preview().HasChanges());
}

TEST_F(PaintShop, ShortfallsComeInTheOrderCashGoldCredits) {
    Enter();
    Try(Area::BodyPaint, "Aurora");
    Try(Area::WheelColour, "Jet");
    Try(Area::CaliperColour, "Lime");
    // The three items cost 400 cash, 15 gold and more than 5 credits. The first case lacks 400 -
    // 250 = 150 cash and also 13 gold, but names the cash; the second lacks 15 - 2 = 13 gold; the
    // third has enough of both, so the credits fall short.
    const struct {
        int32_t cash, gold;
        const char *popup, *says;
    } cases[] = {{250, 2, "MiniShopPopup", "150"},
                 {400, 2, "MiniShopPopup", "13"},
                 {400, 15, "MessagePopup", "paint credits"}};
    SetBalance(Money::CustomisationCredits, "customisationCredits", 5);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        SetBalance(Money::Cash, "hardCurrency2", c.cash);
        SetBalance(Money::Gold, "hardCurrency1", c.gold);
        Buy();
        ASSERT_TRUE(IsShown(c.popup));
        std::string text;
        // The separator keeps the texts of two labels from joining into a number that neither
        // shows.
        for (const Ref<Label>& label : NodeAt(c.popup)->FindAllInChildren<Label>())
            text += label->GetText() + "|";
        EXPECT_NE(text.find(c.says), std::string::npos) << text;
        PressBack();
        EXPECT_EQ(Balance(Money::Cash), c.cash);
        EXPECT_EQ(Cart().size(), 3u);
    }
}

TEST_F(PaintShop, ARefusedPurchaseChangesNothing) {
    Enter();
    Try(Area::BodyPaint, "Crimson_Weave");
    Try(Area::WheelColour, "Jet");
    // The money is gone on the backend before the game knows.
    Request(Api::DebugChangeValue, {"hardCurrency2", -Balance(Money::Cash)}, kQuiet);
    // Called at once and without settling, while the game still believes in the old balance.
    // Otherwise it would report a shortfall itself and the backend would have nothing to refuse.
    m_screen->OnBuyButton();
    Settle();
    EXPECT_TRUE(m_screen->Preview().applied.AreFactoryRecords());
    EXPECT_TRUE(Wears("Crimson_Weave"));
    // The wheels alone count: the paint is worn but can't be bought, so it is neither in the cart
    // nor in the total.
    EXPECT_EQ(Cart().size(), 1u);
    EXPECT_EQ(TextAt("CustomisationScreen/Totals/Cash"), "400");
}

TEST_F(PaintShop, EveryWayOutPutsTheBoughtLookBack) {
    Enter();
    Try(Area::BodyPaint, "Lido");
    PressBack();
    Tap("ConfirmationPopup/Cancel");
    EXPECT_TRUE(Wears("Lido"));
    PressBack();
    Tap("ConfirmationPopup/Confirm");
    Run(1);
    EXPECT_TRUE(IsHome());
    EXPECT_TRUE(Wears("Factory"));
    EXPECT_TRUE(Hub::Get()->DefaultCamera()->GetNode()->IsActive());

    m_screen = Show("CustomisationScreen").As<CustomisationScreen>();
    Try(Area::BodyPaint, "Lido");
    // Leaving by the top bar goes through without the question that back asks, yet it must take
    // the unpaid paint off too.
    Tap("TopBar/More");
    Run(2);
    EXPECT_TRUE(ScreenManager::Get()->IsCurrentScreen(ScreenNames::ShopScreen));
    EXPECT_TRUE(Wears("Factory"));
}

// That many paints of each finish, in the order of the finishes.
CustomisationPreview WithPaints(const std::vector<int>& counts) {
    CarPaintsTable::Records_t paints;
    for (size_t finish = 0; finish < counts.size(); ++finish)
        for (int i = 0; i < counts[finish]; ++i) {
            CarPaintsData row;
            // Numbers run on across the finishes: counts of 3, 0 and 2 give Paint0 to Paint2 in
            // the first finish and Paint3 and Paint4 in the third.
            row.key = Format("Paint{0}", static_cast<int>(paints.size()));
            row.set = "Set";
            row.paintcategory = kPaintCategories[finish];
            paints.push_back(Make<CarPaintRecord>(row));
        }
    CustomisationPreview preview;
    preview.options.m_body_paints = {CarPaintsTable(paints, SheetTableBase::SortType::BySpreadsheet), "Set"};
    return preview;
}

TEST(PaintShopRows, EmptyFinishesHaveNoHeadingAndDecalsEndWithNone) {
    CustomisationPreview preview = WithPaints({3, 0, 2});
    const std::vector<CustomisationRow> rows = preview.Rows(Area::BodyPaint);
    // A heading and 3 paints, then a heading and 2 paints: 1 + 3 + 1 + 2 = 7. The second heading
    // is row 4, and the empty finish between them adds nothing.
    ASSERT_EQ(rows.size(), 7u);
    EXPECT_EQ(rows[0].heading, PaintCategory::Solid);
    EXPECT_EQ(rows[4].heading, PaintCategory::Matt);
    EXPECT_EQ(rows[5].option->Key(), "Paint3");
    EXPECT_FALSE(WithPaints({1}).HasChoice(Area::BodyPaint));

    // One decal and the clear option don't count as a choice; it takes two decals. The rows are
    // then both decals and the clear option, without a heading.
    preview.options.m_decals = {Make<CarDecalRecord>()};
    EXPECT_FALSE(preview.HasChoice(Area::Decal));
    preview.options.m_decals.push_back(Make<CarDecalRecord>());
    EXPECT_TRUE(preview.HasChoice(Area::Decal));
    ASSERT_EQ(preview.Rows(Area::Decal).size(), 3u);
    EXPECT_TRUE(preview.Rows(Area::Decal).back().option->IsClear());
}

using PaintShopBenchmark = PaintShop;

TEST_F(PaintShopBenchmark, RepaintingAndALongList) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    constexpr int kRounds = 100;
    Enter();
    const CustomisationOption paints[] = {Find(Area::BodyPaint, "Lido"), Find(Area::BodyPaint, "Poppy")};
    const Stopwatch repainting;
    // Two paints take turns, so that a round really repaints and doesn't choose what is already
    // on.
    for (int i = 0; i < kRounds; ++i) Options()->SelectAction(paints[i % 2]);
    std::printf("%-44s %8.2f us\n", "from a tap to the repainted car", repainting.Seconds() / kRounds * 1e6);

    const CustomisationPreview many = WithPaints({100, 100});
    const Stopwatch opening;
    // Paint150 lies in the second finish, so opening also has to deal with a selected row far down
    // the list.
    for (int i = 0; i < kRounds; ++i) Options()->Show(many.Rows(Area::BodyPaint), "Paint150");
    std::printf("%-44s %8.2f us   (%zu row views)\n", "opening a list of 200 paints",
                opening.Seconds() / kRounds * 1e6, Options()->Items().size());
}

}  // namespace
}  // namespace torvex::game
