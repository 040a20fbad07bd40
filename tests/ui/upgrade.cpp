// The upgrade screen and the inventories, tapped as a player would.
#include "engine/uikit/label.h"
#include "game/base/game.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/sync.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/part_upgrade.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/splash_screen_data.h"
#include "ui/cars/car_dragging.h"
#include "ui/cars/car_list.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/sample_game.h"
#include "ui/upgrade/resource_list.h"
#include "ui/upgrade/resource_popups.h"
#include "ui/upgrade/resource_race_list.h"

namespace torvex::game {
namespace {

using Part = CarUpgradeType;
using Money = Currency::Type;

// Tests boot a sample profile, tap their way through the screens, and compare balances and car
// state with what the labels say. Changes go through the backend, so a tap that sends a request
// needs Settle before its result is read.
class Workshop : public SampleGame {
protected:
    // Works the state out anew on each call. It's dereferenced unchecked, so a profile with a
    // selected car has to be booted first.
    static PartUpgrade Now(Part part) { return *PartUpgrade::OfSelectedCar(part); }
    static int32_t Balance(Money currency) { return Game::UserProfileManager()->Balance(currency); }
    static bool IsOpen(PopupNames popup) { return ScreenManager::Get()->IsPopupOpen(popup); }
    // The first augment of the category that belongs to no maker. The category must have one.
    static Shared<UpgradeAugmentsData> IntakeAugment(int32_t category) {
        return CarUpgradesDatabase::GetAugments(Part::Intake, category)[Manufacturer::None].First();
    }
    // Sends a request of its own and waits for its answer. This relies on answers coming in the
    // order of the requests: once this one is back, so are those sent before it.
    void Settle() {
        const RequestHandle last = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !last.IsWaiting(); });
    }
    void SetCash(int32_t cash) {
        // The backend takes a difference and not a total. With 500 in hand and 0 wanted, it is
        // sent -500, so the balance must be current when this is worked out.
        Request(Api::DebugChangeValue, {"hardCurrency2", cash - Balance(Money::Cash)}, kQuiet);
        Settle();
    }
    // Taps, and waits for the request that follows.
    void Send(const std::string& path) {
        Tap(path);
        Settle();
        // The answer is in by now; this second is for popups to close and labels to take the new
        // values.
        Run(1);
    }
    // Of the popup's list; rows hold them in no certain order.
    void TapAugment(const std::string& screen, int32_t category) {
        for (const Ref<Label>& label : NodeAt(screen)->FindAllInChildren<Label>())
            if (label->GetText() == IntakeAugment(category)->displayname)
                return Send(label->GetNode()->Path().substr(std::string("/Game/ScreenManager/").size()));
        ADD_FAILURE() << "no augment of category " << category << " is listed";
    }
};

TEST_F(Workshop, MissingResourcesAreBoughtAndTheSameButtonStarts) {
    Boot("mid");
    Show("UpgradeScreen");
    // Kept from before the purchase, since the price and the needs are compared with it later.
    const PartUpgrade before = Now(Part::Intake);
    const int32_t cash = Balance(Money::Cash), gold = Balance(Money::Gold),
                  price = before.NextStage()->StartUpgradeCash;
    const int32_t goldForResources = before.Needs().at(1).resource->goldprice;  // the first is in stock
    EXPECT_EQ(TextAt("UpgradeScreen/Start/Price"), FormatAmount(price));
    // What the player has, then what he needs: 14 of 1 is plenty, and the 0 of 1 below is what
    // stops the start.
    EXPECT_EQ(TextAt("UpgradeScreen/Need1/Amounts"), "14/1");
    EXPECT_EQ(TextAt("UpgradeScreen/Need2/Amounts"), "0/1");

    // A plain Tap, because with a resource missing the button opens a popup and sends nothing.
    Tap("UpgradeScreen/Start");
    // The popup lists what is missing, which is a single resource, so it has no second entry.
    EXPECT_FALSE(IsShown("GetAllRequiredResourcesPopup/Need2"));
    EXPECT_EQ(TextAt("GetAllRequiredResourcesPopup/Buy/Price"), FormatAmount(goldForResources));
    Send("GetAllRequiredResourcesPopup/Buy");
    EXPECT_EQ(Balance(Money::Gold), gold - goldForResources);
    EXPECT_EQ(TextAt("UpgradeScreen/Need2/Amounts"), "1/1");

    // The same button now starts the upgrade. The resource was paid for in gold, the start costs
    // cash.
    Send("UpgradeScreen/Start");
    EXPECT_EQ(Balance(Money::Cash), cash - price);
    EXPECT_TRUE(IsShown("UpgradeScreen/Finish"));
    const std::string timeLeft = TextAt("UpgradeScreen/Gain/Time");
    // Two seconds, so that a countdown shown in seconds must have moved.
    Run(2);
    EXPECT_NE(TextAt("UpgradeScreen/Gain/Time"), timeLeft);

    const double secondsLeft = Now(Part::Intake).TimeLeft().TotalSeconds();
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    // Ends the game and boots again, so the running upgrade has to come back from what was saved
    // and not from memory.
    EndGame();
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    EXPECT_TRUE(Now(Part::Intake).IsInstalling());
    // The upgrade goes on while the game restarts, so the time left may differ by up to 30
    // seconds.
    EXPECT_NEAR(Now(Part::Intake).TimeLeft().TotalSeconds(), secondsLeft, 30);
}

TEST_F(Workshop, TheHomeScreensButtonLeadsToTheCheapestPart) {
    Boot("mid");
    const auto cheapest =
        UserCarManager::GetUserCarCheapestUpgrade(Game::UserCarManager()->SelectedUserCar());
    ASSERT_TRUE(cheapest.type);
    const auto isShown = [](Part part) {
        return NodeAt("UpgradeScreen/Parts/" + std::string(NameOf(part)))->Find<Toggle>()->IsOn();
    };
    // Any part but the cheapest: Boost, or Tyres if Boost is the cheapest itself.
    const Part another = cheapest.type == Part::Boost ? Part::Tyres : Part::Boost;
    // Leaves the upgrade screen on the wrong part, so the button can't pass the test by showing
    // whatever was open last.
    Navigation::GoToScreen(ScreenNames::UpgradeScreen, another);
    Run(1);
    EXPECT_TRUE(isShown(another));
    Navigation::GoToScreen(ScreenNames::CarScreen);
    Run(1);
    GoToCheapestUpgrade();
    Run(1);
    EXPECT_TRUE(isShown(*cheapest.type));
}

TEST_F(Workshop, FinishingCostsLessAsTimePassesAndAsksFirst) {
    Boot("mid");
    Show("UpgradeScreen.installing");
    const int32_t earlyPrice = std::stoi(TextAt("UpgradeScreen/Finish/Price")), gold = Balance(Money::Gold);
    // Worked out before the upgrade ends; afterwards the same call would look one level further.
    const int32_t nextPP = CarDataUtils::CalculateNextUpgradePP(Now(Part::Engine).userCar);
    Request(Api::DebugMoveClock, {24 * 60.0}, kQuiet);
    Settle();
    // The clock has moved, but the label needs a moment to show the new price.
    Run(1.2);
    const int32_t price = std::stoi(TextAt("UpgradeScreen/Finish/Price"));
    EXPECT_LT(price, earlyPrice);
    // However little time is left, finishing early isn't free.
    EXPECT_GE(price, 1);

    // The first tap just asks, so the gold must be untouched until the confirmation.
    Tap("UpgradeScreen/Finish");
    EXPECT_EQ(Balance(Money::Gold), gold);
    Send("ConfirmationPopup/Confirm");
    EXPECT_EQ(Balance(Money::Gold), gold - price);
    EXPECT_TRUE(IsShown("UpgradeScreen/Start"));
    EXPECT_EQ(TextAt("UpgradeScreen/Worth/Points"), FormatAmount(nextPP));
}

// Several obstacles hold at once, and the test clears them one by one, so each answer shows which
// obstacle ranks first. Missing resources come before missing cash, and both before the warning
// about rare ones. Fusing stops a start that would be ready, and a free upgrade comes before even
// that.
TEST_F(Workshop, TheStartButtonChecksInOrder) {
    using Check = PartUpgrade::StartCheck;
    Boot("mid");
    const Shared<CarData> model = CarDatabase::GetByModel("Pavone_Imperatrice_5_Star");
    ASSERT_TRUE(model);
    auto car = Make<UserCar>();
    car->carId = model->Guid;
    car->upgradeEngineLevel = 4;
    // Takes car by reference, so the new car assigned further down is the one then checked.
    const auto check = [&] { return PartUpgrade::Of(car, Part::Engine)->CheckStart(); };
    const PartUpgrade last = *PartUpgrade::Of(car, Part::Engine);
    // Makes sure that this upgrade needs a part of the maker's own, without which the warning
    // about rare resources couldn't come up.
    ASSERT_EQ(last.Needs().back().resource->manufacturer, Manufacturer::Pavone);

    // One short of the price, so cash is missing too all through the loop and must not be reported
    // yet.
    SetCash(last.NextStage()->StartUpgradeCash - 1);
    // The check runs before each need is filled, so even with a single need open the answer is
    // still ResourcesShort.
    for (const ResourceNeed& need : last.Needs()) {
        EXPECT_EQ(check(), Check::ResourcesShort);
        for (int i = 0; i < need.needed; ++i) {
            Game::UserResourcesManager()->DebugNetworkAddResource(need.resource->id, 0);
            Settle();
        }
    }
    EXPECT_EQ(check(), Check::CashShort);
    SetCash(last.NextStage()->StartUpgradeCash);
    EXPECT_EQ(check(), Check::UsesRareResources);
    // A fresh car of the same model, whose first engine upgrade uses nothing rare. Cash and stock
    // stay as they are.
    car = Make<UserCar>();
    car->carId = model->Guid;
    EXPECT_EQ(check(), Check::Ready);
    car->fusionCompletionTime = Game::ServerUtcDateTime().AddSeconds(60);
    EXPECT_EQ(check(), Check::Fusing);
    // Deleting the progress makes the upgrade the tutorial's free one. The car is still fusing, so
    // Free has to be looked at first.
    Game::FTUEManager()->DeleteProgress();
    EXPECT_EQ(check(), Check::Free);
}

TEST_F(Workshop, TheTutorialsUpgradeIsFreeAndHoldsThePlayerUntilItIsTaken) {
    Boot("new");
    Game::FTUEManager()->ClaimFreeStarterCar(*CarDatabase::GetByModel("Halden_Coupe_1_Star"));
    Settle();
    // Without cash, the upgrade can succeed only if it's really free.
    SetCash(0);
    const Ref<VantorScreenBase> screen = Show("UpgradeScreen.installing");
    EXPECT_EQ(TextAt("UpgradeScreen/Start/Price"), "Free");
    // Counts requests for another screen. It's declared before the listener and so outlives it,
    // which keeps the handler from writing to a dead counter.
    int moves = 0;
    const auto listener =
        EventRouter::Global().Subscribe(EventHandler([&] { ++moves; }), {VantorUIEventCode::GoToScreen});
    screen->OnBackButton();
    // Back is ignored while the free upgrade waits to be taken.
    EXPECT_EQ(moves, 0);

    Send("UpgradeScreen/Start");
    // The free upgrade needs no time to install: the level has risen as soon as the answer is in.
    EXPECT_EQ(Now(Part::Intake).level, 1);
    EXPECT_NE(TextAt("UpgradeScreen/Start/Price"), "Free");
    // The tutorial's next overlay needs this long to come up. It has to be tapped away before Back
    // can work.
    Run(2.5);
    Tap("FTUEUpgradeScreenOverlay/Tap");
    Tap("UpgradeScreen/Back");
    EXPECT_EQ(moves, 1);
}

TEST_F(Workshop, AnAugmentIsFittedRemovedAndTakenFromAnotherCar) {
    Boot("mid");
    Show("UpgradeScreen");
    const int32_t points = CarDataUtils::CalculatePP(Now(Part::Intake).userCar);
    Tap("UpgradeScreen/Slot1/Empty");
    TapAugment("InstallAugmentPopup", 2);
    EXPECT_FALSE(IsOpen(PopupNames::InstallAugmentPopup));
    // The car gains exactly the augment's own points, and loses them again when it's removed
    // below.
    EXPECT_EQ(TextAt("UpgradeScreen/Worth/Points"), FormatAmount(points + IntakeAugment(2)->pp));

    Tap("UpgradeScreen/Slot1/Full");
    Send("ConfirmationPopup/Confirm");
    EXPECT_EQ(TextAt("UpgradeScreen/Worth/Points"), FormatAmount(points));

    Tap("UpgradeScreen/Slot1/Empty");
    // This augment sits on another car, so choosing it asks which car should give it up.
    TapAugment("InstallAugmentPopup", 3);
    ASSERT_TRUE(IsOpen(PopupNames::TransferAugmentPopup));
    // Stands in for a tap on the second car in the popup's list.
    EventRouter::Route(GameUIEventCode::CarSelected, Game::UserCarManager()->UserCars()[1]);
    Send("TransferAugmentPopup/Confirm");
    EXPECT_FALSE(ScreenManager::Get()->IsAnyPopupOpen());
    EXPECT_EQ(Now(Part::Intake).Slots().at(0).augment->augmentId, IntakeAugment(3)->id);
    // The other car's slot must be empty, or the augment would have been copied and not moved.
    EXPECT_FALSE(PartUpgrade::Of(Game::UserCarManager()->UserCars()[1], Part::Intake)->Slots().at(0).augment);
}

TEST_F(Workshop, StatBarsPreviewTheNextStepAndReachTheirPotential) {
    Boot("mid");
    Show("UpgradeScreen");
    // The drawn width of one layer of the handling bar, so that layers can be compared with each
    // other.
    const auto length = [](const char* layer) {
        return NodeAt(std::string("UpgradeScreen/Stats/Handling/") + layer)->Find<Rectangle>()->Extent().x;
    };
    EXPECT_TRUE(IsShown("UpgradeScreen/Stats/Power/UpgradeGain"));
    EXPECT_FALSE(IsShown("UpgradeScreen/Stats/Handling/UpgradeGain")) << "the intake adds none";
    EXPECT_LT(length("Current"), length("Potential"));

    Game::UserCarManager()->DebugNetworkUpgradeCarToMax(Now(Part::Intake).userCar->userCarId);
    Settle();
    // Shown again so that the bars are drawn for the car's new levels.
    Show("UpgradeScreen");
    EXPECT_NEAR(length("Current"), length("Potential"), 0.01f);
}

TEST_F(Workshop, SlotsNeedStarsAndALevel) {
    Boot("mid");
    // The stars give the number of slots, the level opens them in order. With two stars, level 1
    // opens neither, level 2 the first, and level 4 both.
    const std::tuple<const char*, int32_t, const char*> kCases[] = {
        {"Halden_Coupe_1_Star", 3, "open "},
        {"Halden_Coupe_2_Star", 1, "locked locked "},
        {"Halden_Coupe_2_Star", 2, "open locked "},
        {"Halden_Coupe_2_Star", 4, "open open "}};
    for (const auto& [model, level, expected] : kCases) {
        const auto car = Make<UserCar>();
        car->carId = CarDatabase::GetByModel(model)->Guid;
        car->upgradeEngineLevel = level;
        // One word for each slot, so a wrong number of slots fails as well as a wrong lock.
        std::string slots;
        for (const PartUpgrade::Slot& slot : PartUpgrade::Of(car, Part::Engine)->Slots())
            slots += slot.isLocked ? "locked " : "open ";
        EXPECT_EQ(slots, expected) << model << " at level " << level;
    }
}

TEST_F(Workshop, ThreeAugmentsSellForThreeTimesThePrice) {
    Boot("mid");
    Show("InventoryAugmentsScreen");
    EXPECT_EQ(TextAt("InventoryAugmentsScreen/Parts/Intake/Count"), "6");
    TapAugment("InventoryAugmentsScreen", 1);
    // More taps than there are augments to sell, so the count has to stop at its limit. One step
    // back then gives 3, which puts the limit at 4.
    for (int i = 0; i < 6; ++i) Tap("InventorySellAugmentsPopup/More");
    Tap("InventorySellAugmentsPopup/Fewer");
    const int32_t cash = Balance(Money::Cash), price = 3 * IntakeAugment(1)->cashsellprice;
    EXPECT_EQ(TextAt("InventorySellAugmentsPopup/ToSell"), "003");
    EXPECT_EQ(TextAt("InventorySellAugmentsPopup/Sell/Price"), FormatAmount(price));

    Send("InventorySellAugmentsPopup/Sell");
    EXPECT_EQ(Balance(Money::Cash), cash + price);
    // The count covers all augments for the intake, so 6 less the 3 sold leaves 3.
    EXPECT_EQ(TextAt("InventoryAugmentsScreen/Parts/Intake/Count"), "3");
}

TEST_F(Workshop, AugmentsAreFilteredByTheirRarity) {
    Boot("mid");
    Show("InventoryAugmentsScreen");
    const auto isListed = [](int32_t category) {
        const auto labels = NodeAt("InventoryAugmentsScreen")->FindAllInChildren<Label>();
        return std::ranges::any_of(labels, [&](const Ref<Label>& label) {
            // Hidden rows are passed over, since their labels can still hold a text.
            return label->GetNode()->IsActive() && label->GetText() == IntakeAugment(category)->displayname;
        });
    };
    EXPECT_TRUE(isListed(1) && isListed(2));
    Tap("InventoryAugmentsScreen/Filter");
    // Tiers belong to cars, so the filter leaves them out for augments.
    EXPECT_FALSE(IsShown("CarFilterPopup/Tiers"));
    const Ref<Node> chips = NodeAt("CarFilterPopup/Rarities");
    EXPECT_EQ(chips->FindInChildren<Label>()->GetText(), "Legendary");
    // The chips start with Legendary, and this is the fourth. It gets a name of its own so that
    // the tap below has a path to it.
    chips->Children()[3]->SetName("Uncommon");
    Tap("CarFilterPopup/Rarities/Uncommon");
    Tap("CarFilterPopup/Apply");
    EXPECT_TRUE(!isListed(1) && isListed(2));
}

TEST_F(Workshop, NothingIsSoldThatIsNotMissingOrNotForSale) {
    Boot("mid");
    Show("GetAllRequiredResourcesPopup.notForSale");
    EXPECT_FALSE(IsShown("GetAllRequiredResourcesPopup/Buy"));
    EXPECT_TRUE(IsShown("GetAllRequiredResourcesPopup/NotForSale"));

    Show("UpgradeScreen");
    Tap("UpgradeScreen/Need1");
    EXPECT_FALSE(IsOpen(PopupNames::ResourceInfoPopup)) << "the player has enough of it";
    // The same popup from two places: it sells what an upgrade lacks, but just informs when opened
    // from the inventory.
    for (const auto& [cell, canBuy] : {std::pair("UpgradeScreen/Need2", true),
                                       std::pair("InventoryResourcesScreen/Cells/ResourceTile", false)}) {
        Tap(cell);
        ASSERT_TRUE(IsOpen(PopupNames::ResourceInfoPopup));
        EXPECT_EQ(IsShown("ResourceInfoPopup/Buy"), canBuy);
        Tap("ResourceInfoPopup/Close");
        // Brings up the screen that the second pass taps on. The popup is closed by then.
        if (canBuy) Show("InventoryResourcesScreen");
    }
}

TEST_F(Workshop, APartSaysWhereItComesFrom) {
    Boot("mid");
    Await(m_preview->Prepare({.name = PopupNames::GetResourcesPopup}));
    // One resource for each kind of source: races with gold as another way, gold alone, and
    // crates.
    for (const auto& [part, source] :
         {std::pair("Microchip", "This part is won in races.\n\nYou can also buy it for gold."),
          std::pair("Pavone Microchip", "This part is only sold for gold."),
          std::pair("Master Engine Part", "This part is found in crates.")}) {
        Navigation::OpenPopup(PopupNames::GetResourcesPopup,
                              Make<ResourcePopupData>(CarUpgradesDatabase::GetResource(part), 2, true));
        Run(1);
        EXPECT_EQ(TextAt("GetResourcesPopup/Where"), source) << part;
        // Closed before the next round opens it again with another resource.
        Tap("GetResourcesPopup/Close");
    }
}

TEST_F(Workshop, DropRacesAreGroupedAndLeadToTheMap) {
    Boot("early");
    Show("ResourceInfoPopup");
    const auto list = NodeAt("ResourceInfoPopup/Races")->Find<ResourceRaceEventScrollRect>();
    EXPECT_FALSE(list->Rows().empty()) << "some race drops it";

    // Invents a drop of a given class and tier, so the grouping can be tested apart from the real
    // race list.
    const auto drop = [](CarClass carClass, int32_t tier) {
        return ResourceDrop{Make<RaceEventPayload>(carClass, tier, RaceEventType::Ladder, -1,
                                                   RaceEventOpenContext::WorldMap, false),
                            0.1f, 0.1f};
    };
    list->Init({drop(CarClass::OffRoad, 2), drop(CarClass::Road, 1), drop(CarClass::Road, 3),
                drop(CarClass::Road, 3), drop(CarClass::Road, 3)});
    std::string rows;
    // A row without drops is a heading and is written as class and tier; the others are written as
    // their number of drops.
    for (const ResourceDropGroup& row : list->Rows())
        rows +=
            row.drops.empty() ? Format("{0}{1} ", row.carClass, row.tier) : Format("{0} ", row.drops.size());
    // Higher tiers come first, and a row takes two drops at most, so the three of Road 3 fill a
    // row of 2 and a row of 1. The single OffRoad drop comes last, under a heading with tier 1.
    EXPECT_EQ(rows, "Road3 2 1 Road1 1 OffRoad1 1 ");
    // Counted from 0 over headings and rows alike, row 3 is the heading Road1.
    EXPECT_EQ(list->StartingIndex(), 3);
    // The lower chance is written first whatever the order of the arguments, and two equal ones
    // become a single number.
    EXPECT_EQ(FormatDropChance(0.5f, 0.25f), "25.00%-50.00%");
    EXPECT_EQ(FormatDropChance(0.1f, 0.1f), "10.00%");

    const auto chanceShown = [&](float chance) {
        ResourceDrop one = drop(CarClass::Road, 1);
        // Both chances are set alike, so the label shows one number and no range.
        one.firstChance = one.chance = chance;
        list->Init({one});
        Run(0.2);
        const auto item = list->FindInChildren<ResourceRaceEventItem>();
        return ResolvePath(*item->GetNode(), "Face/Chance")->Find<Label>()->GetText();
    };
    EXPECT_EQ(chanceShown(0), "later") << "the next race can't hold it";
    EXPECT_EQ(chanceShown(0.1f), "10.00%");
    list->FindInChildren<ResourceRaceEventItem>()->OnEventPress();
    // The press leads away through the splash, so the destination is read from the splash's data
    // while it is there.
    ASSERT_TRUE(RunUntil([] { return SplashScreenData::Current() != nullptr; }, 100));
    EXPECT_EQ(SplashScreenData::Current()->m_screenToFollow, ScreenNames::WorldMapScreen);
    // The map must also be told which race to open, so the pressed race's type has to arrive in
    // the parameter.
    EXPECT_EQ(SplashScreenData::Current()
                  ->m_screenToFollowParameter.As<Shared<RaceEventOpenPayload>>()
                  ->RaceEventType,
              RaceEventType::Ladder);
}

TEST_F(Workshop, ResourcesStandUnderTheirMakers) {
    Boot("mid");
    const auto rows = ResourceRowsOf(CarUpgradeType::Engine, 4);
    std::string shape;
    for (const ResourceRow& row : rows)
        shape += row.heading ? NameOf(*row.heading) + " " : std::to_string(row.resources.size()) + " ";
    // A heading for each maker, then rows of up to four. The five engine resources without a maker
    // therefore take a row of 4 and a row of 1.
    EXPECT_EQ(shape, "None 4 1 Pavone 1 Varga 1 ");
    EXPECT_EQ(rows[1].resources[0]->category, 5);

    Show("InventoryResourcesScreen");
    const auto list =
        Instantiate("ResourceList", NodeAt("InventoryResourcesScreen"))->Find<InventoryResourcesScrollRect>();
    Run(0.1);
    list->Init(rows);
    Run(0.1);
    // Item 1 is the first row below a heading and holds four resources. Item 0 is the heading and
    // must hold none.
    EXPECT_EQ(list->Items()[1]->GetNode()->FindAllInChildren<UpgradeScreenResourceItem>().size(), 4u);
    EXPECT_FALSE(list->Items()[0]->FindInChildren<UpgradeScreenResourceItem>());
}

// Needs no boot, since the check depends on its arguments alone.
TEST(CarDragging, OnlyALongDragTowardsTheDropAreaTakesTheCar) {
    struct Case {
        const char* name;
        Vector2 end;
        bool isTaken;
    };
    const Vector2 start(200, 100), screen(1000, 500);
    // Seen from the start, the corners lie between about 15 and 30 degrees. The drag to (240, 117)
    // runs at 23 degrees and aims inside. The one along the list is longer but runs at 0 degrees
    // and misses.
    const std::array<Vector2, 4> area{{{800, 300}, {800, 450}, {950, 450}, {950, 300}}};
    const Case cases[] = {
        {"towards it", {240, 117}, true},   {"too short", {206, 102}, false},
        {"away from it", {160, 83}, false}, {"along the list", {260, 100}, false},
        {"it stands still", start, false},
    };
    for (const Case& c : cases)
        EXPECT_EQ(CarDraggableScrollItem::IsValidDragDirection(start, c.end, screen, area), c.isTaken)
            << c.name;
}

TEST_F(Workshop, CarListBenchmark) {
    // Measures and prints without expecting anything, so it runs only when asked for.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Boot("veteran");
    const auto list = Show("TransferAugmentPopup")->FindInChildren<CarSelectScrollRect>();
    list->Init(Game::UserCarManager()->UserCars(), nullptr);
    // Two frames for each car, because every frame scrolls on by half a row.
    const int frames = 2 * list->ItemCount();
    size_t mostViews = 0;
    // Started after Init, so filling the list doesn't count towards the time for a frame.
    const Stopwatch watch;
    for (int frame = 0; frame < frames; ++frame) {
        list->Snap(static_cast<float>(frame) / 2);
        App::RunFrame();
        // The most rows that exist at one time. A figure far below the number of cars shows that
        // the list reuses its rows.
        mostViews = std::max(mostViews, list->Items().size());
    }
    std::printf("scroll through %d cars: %.2f ms a frame, at most %zu row views\n", list->ItemCount(),
                watch.Seconds() / frames * 1e3, mostViews);
}

}  // namespace
}  // namespace torvex::game
