// The garage's screens, tapped as a player would.
#include <malloc.h>

#include "caught_log.h"
#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/api/sync.h"
#include "game/data/tutorial.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/car_delivery.h"
#include "game/hub/hub.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "platform/device/device.h"
#include "ui/cars/car_card.h"
#include "ui/garage/fusion_screen.h"
#include "ui/garage/inventory_cars.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Cars = UserCarManager::Cars;
using Lock = FusionCarSelectScrollRect::Lock;

// The slot of each car is its place in the list, so a test can ask for a car by number and read
// the number back with SlotsOf. The random ids keep cars apart that are otherwise equal. Cars is a
// handle to its list, which is why a const one can still be filled.
Cars NumberedCars(int count) {
    const Cars cars = Cars::New();
    for (int i = 0; i < count; ++i) {
        cars.Add(Make<UserCar>());
        cars[i]->userCarId = Guid::Random();
        cars[i]->garageSlot = i;
    }
    return cars;
}

// Plain numbers compare in order and print readably when a check fails. They are also a copy, so
// an order noted here stays as it was when the list is sorted later.
std::vector<int> SlotsOf(const Cars& cars) {
    std::vector<int> slots;
    for (const Shared<UserCar>& car : cars) slots.push_back(car->garageSlot);
    return slots;
}

// The car that is asked for wins, wherever the selected one stands: focus 7 with selected 1 gives
// 7. Without a wish the selected car counts, and without either the first place, 0.
TEST(CarInventory, TheSelectedCarIsShownOnlyWhenNoOtherIsAskedFor) {
    struct Case {
        const char* name;
        int focus, selected, expected;  // -1 for none
    };
    const Case cases[] = {{"the selected car stands in a later row", 0, 4, 0},
                          {"the selected car stands in an earlier row", 7, 1, 7},
                          {"none is asked for", -1, 3, 3},
                          {"neither", -1, -1, 0}};
    const Cars cars = NumberedCars(8);
    // A place of -1 becomes a null car, which stands for "none" in the call below.
    const auto at = [&](int place) { return place < 0 ? nullptr : cars[place]; };
    for (const Case& c : cases)
        EXPECT_EQ(FindFocusedCar(cars, at(c.focus), at(c.selected)), c.expected) << c.name;
    // An empty list has no place to give, not even 0, so the answer is -1 although a car is asked
    // for.
    EXPECT_EQ(FindFocusedCar(Cars::New(), cars[0], nullptr), -1);
}

// The bar needs 100 points here. Of 40, 80 and 50, the 80 and the 40 make 120, so the 50 is saved:
// it would fill the bar too, but is worth more than the 40. Of 500 and 100, the 100 is enough
// alone and the 500 stays. The order of the used cars is checked as well, here the 80 before the
// 40.
TEST(CarInventory, AFusionSavesTheCarsThatItDoesntNeed) {
    struct Case {
        const char* name;
        std::vector<int> points, used, saved;  // the last two by their place in the first
    };
    const Case cases[] = {{"the middle one is spare", {40, 80, 50}, {1, 0}, {2}},
                          {"exactly enough", {60, 40}, {0, 1}, {}},
                          {"the best one is spare", {500, 100}, {1}, {0}}};
    for (const Case& c : cases) {
        std::vector<FodderCar> chosen;
        // The slot is the car's place, so it also picks the points that belong to it.
        for (const Shared<UserCar>& car : NumberedCars(static_cast<int>(c.points.size())))
            chosen.push_back({car, c.points[car->garageSlot]});
        const TrimmedFodder trimmed = TrimFodder(chosen, 100);
        EXPECT_EQ(SlotsOf(trimmed.used), c.used) << c.name;
        EXPECT_EQ(SlotsOf(trimmed.saved), c.saved) << c.name;
    }
}

// Tests boot an account, add cars with Give, tap, and let Settle wait for the answers. Garage()
// then tells what the account holds, while Listed, Focused and Picker read what a screen shows, so
// that screen has to be there when they are called. Comparing the two sides shows whether the
// screens follow the account.
class GarageScreens : public SampleGame {
protected:
    static UserCarManager& Garage() { return *Game::UserCarManager(); }
    static bool IsOpen(PopupNames popup) { return ScreenManager::Get()->IsPopupOpen(popup); }
    static bool IsOn(ScreenNames screen) { return ScreenManager::Get()->IsCurrentScreen(screen); }
    static bool CanPress(const std::string& path) {
        return NodeAt(path)->Find<VantorButton>()->IsInteractable();
    }
    static Shared<CarData> ModelOf(const Shared<UserCar>& car) { return CarDatabase::GetByGUID(car->carId); }
    // The cars as the list shows them, after its filter and sort, while Garage().UserCars() has
    // the whole collection in its own order. This is a reference into the list, so keep
    // SlotsOf(Listed()) for a later comparison.
    static const Cars& Listed() {
        return NodeAt("InventoryCarsScreen/Cars")->Find<InventoryCarSelectScrollRect>()->Cars();
    }
    static Shared<UserCar> Focused() {
        return NodeAt("InventoryCarsScreen/Focused")->Find<CarSelectElement>()->UserCar();
    }
    static FusionCarSelectScrollRect& Picker() {
        return *NodeAt("FusionScreen/Fodder")->Find<FusionCarSelectScrollRect>();
    }

    // Sends one more request and waits for its end. As requests are answered in turn, those sent
    // before it are through by then as well. The second after it lets the screens take up the
    // result.
    void Settle() {
        const RequestHandle last = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !last.IsWaiting(); });
        Run(1);
    }
    // For taps that send a request. A plain Tap would let the next check run before the answer has
    // come.
    void Send(const std::string& path) {
        Tap(path);
        Settle();
    }
    // A bought car is added at the end of the collection, so after Settle the last one is the new
    // one. The car comes from the manager's own list and isn't made anew, so tests can set its
    // times and the game sees them.
    Shared<UserCar> Give(const std::string& model) {
        Garage().DebugNetworkBuyCar(CarDatabase::GetByModel(model)->Guid);
        Settle();
        return Garage().UserCars()[Garage().NumUserCars() - 1];
    }
    // In the hub, with every other story told.
    void BootBeforeLesson(FTUEStory lesson, int cars) {
        Boot("new");
        // A new account has its lessons before it, and these would get in the way of the taps.
        // Completing the last step of a story counts it as told, so the loop does that for each
        // story but the one under test. None is a member of the enum but no story.
        for (const auto& [name, number] : DescribeEnum(FTUEStory{}).Members())
            if (const auto story = static_cast<FTUEStory>(number);
                story != FTUEStory::None && story != lesson)
                Game::FTUEManager()->CompleteFTUEStep(story, GetFirstAndLastStoryStep(story).second, nullptr,
                                                      true);
        for (int i = 0; i < cars; ++i) Give("Halden_Coupe_1_Star");
        Await(m_preview->Prepare({.name = PopupNames::MessagePopup}));
    }
    // The list's items have one name, so the card gets its own for the tap.
    void TapCard(const std::string& list, const Shared<UserCar>& car) {
        for (const Ref<CarSelectElement>& card : NodeAt(list)->FindAllInChildren<CarSelectElement>()) {
            // Cards can be without a car. The ids are compared, not the pointers, so another
            // object for the same car is found too.
            if (!card->UserCar() || card->UserCar()->userCarId != car->userCarId) continue;
            const std::string name = card->GetNode()->Name();
            card->GetNode()->SetName("Wanted");
            Tap(list + "/Wanted");
            // The old name has to come back, or the next call would leave two cards named "Wanted"
            // and the tap could reach the wrong one.
            return card->GetNode()->SetName(name);
        }
        ADD_FAILURE() << "the car has no card in " << list;
    }
    void TapCar(const Shared<UserCar>& car) { TapCard("InventoryCarsScreen/Cars", car); }
    // Some cars bring up a question before they are taken, such as one that can't be won again.
    // This answers yes, so a test of the question itself uses TapCard.
    void Pick(const Shared<UserCar>& car) {
        TapCard("FusionScreen/Fodder", car);
        if (IsOpen(PopupNames::ConfirmationPopup)) Tap("ConfirmationPopup/Confirm");
    }
    // The credits belong to one manufacturer, so the cars to be fused with them have to be of
    // Halden. A negative amount takes credits away.
    void AddCredits(int32_t amount) {
        Game::UserProfileManager()->DebugNetworkAdjustFusionCredits(Manufacturer::Halden, amount);
        Settle();
    }
    // The inventory is shown first, so that it lies under the fusion screen and is there to return
    // to when the fusion has begun. The car goes along as the one to be fused.
    void OpenFusion(const Shared<UserCar>& car) {
        Show("InventoryCarsScreen");
        Navigation::GoToScreen(ScreenNames::FusionScreen, car);
        Settle();
    }
};

TEST_F(GarageScreens, TheHubLeadsToEachInventoryAndBack) {
    Boot("mid");
    Show("CarScreen");
    // A popup that opens over the hub would take the tap meant for the tile.
    Navigation::CloseAllPopups();
    Run(1);
    Tap("CarScreen/Tiles/Garage");
    EXPECT_EQ(TextAt("InventoryHomeScreen/Cars/Count"), "12");
    EXPECT_EQ(TextAt("InventoryHomeScreen/Augments/Count"), "6");

    for (const auto& [tile, screen] : {std::pair("Cars", ScreenNames::InventoryCarsScreen),
                                       std::pair("Augments", ScreenNames::InventoryAugmentsScreen),
                                       std::pair("Resources", ScreenNames::InventoryResourcesScreen),
                                       std::pair("Credits", ScreenNames::InventoryFusionCreditsScreen)}) {
        Tap(std::string("InventoryHomeScreen/") + tile);
        EXPECT_TRUE(IsOn(screen)) << tile;
        PressBack();
        // The next tile is tapped on this screen, so going on without it would make the later
        // tiles fail too.
        ASSERT_TRUE(IsOn(ScreenNames::InventoryHomeScreen)) << tile;
    }
    PressBack();
    EXPECT_TRUE(IsOn(ScreenNames::CarScreen));
}

TEST_F(GarageScreens, FingersDontTurnTheHubsCameraBehindAList) {
    Boot("mid");
    Show("CarScreen");
    Navigation::CloseAllPopups();
    Run(1);
    // A reference, not a copy: each check below reads what the camera's switch says at that
    // moment.
    const bool& areEnabled = Hub::Get()->DefaultCamera()->ControlsEnabled;
    EXPECT_TRUE(areEnabled);
    Tap("CarScreen/Tiles/Garage");
    Tap("InventoryHomeScreen/Cars");
    Tap("InventoryCarsScreen/Filter");
    // Closing a popup must not hand the camera back while the list is still open. That happens
    // after two steps back, from the list to the inventory's home and on to the hub.
    Tap("CarFilterPopup/Apply");
    EXPECT_FALSE(areEnabled);
    PressBack();
    PressBack();
    EXPECT_TRUE(areEnabled);
}

TEST_F(GarageScreens, APartThatIsFittedMeanwhileLetsTheCarBeFused) {
    Boot("early");
    const Shared<UserCar> car = Give("Halden_Coupe_1_Star");
    // An engine still being fitted for 60 s blocks the fusion. The time is set before the screen
    // opens, so the button starts out disabled.
    car->upgradeEngineCompletionTime = Game::ServerUtcDateTime().AddSeconds(60);
    Show("InventoryCarsScreen");
    TapCar(car);
    EXPECT_FALSE(CanPress("InventoryCarsScreen/Fuse"));
    car->upgradeEngineCompletionTime.reset();
    // Clearing the time changes the car alone. This event tells the open screen to look again, and
    // the button has to follow without another visit.
    EventRouter::Route(GameEventCode::UserCar_CarUpgradeFinished, List<Value>{car, CarUpgradeType::Engine});
    EXPECT_TRUE(CanPress("InventoryCarsScreen/Fuse"));
}

TEST_F(GarageScreens, HeroCarsStayFirstAndOnlyTheSortOutlivesTheVisit) {
    Boot("mid");
    Show("InventoryCarsScreen");
    const std::vector<int> all = SlotsOf(Garage().UserCars());
    std::vector<int> unsorted = all;
    // Unsorted, the five hero cars keep their places and the others come last first: places 0 to
    // 4, then 11 down to 5.
    std::reverse(unsorted.begin() + 5, unsorted.end());
    EXPECT_EQ(SlotsOf(Listed()), unsorted);

    Tap("InventoryCarsScreen/Filter");
    Tap("CarFilterPopup/Locked");
    // Closing the popup drops the choice, so all twelve cars remain; the same choice with Apply
    // leaves five.
    Tap("CarFilterPopup/Close");
    EXPECT_EQ(Listed().Count(), 12);
    Tap("InventoryCarsScreen/Filter");
    Tap("CarFilterPopup/Locked");
    Tap("CarFilterPopup/Apply");
    EXPECT_EQ(TextAt("InventoryCarsScreen/Quantity"), "5 of 12");
    Tap("InventoryCarsScreen/Filter");
    Tap("CarFilterPopup/Reset");
    EXPECT_EQ(SlotsOf(Listed()), unsorted);

    Tap("InventoryCarsScreen/Sort");
    // One key counts at a time: choosing PP takes the sort from Tier, whose row shows its bare
    // name again. The second tap on PP turns its direction to low to high.
    for (const char* row : {"Tier", "PP", "PP"}) Tap(std::string("CarSortPopup/Keys/") + row);
    EXPECT_EQ(TextAt("CarSortPopup/Keys/Tier"), "Tier");
    EXPECT_EQ(TextAt("CarSortPopup/Keys/PP"), "PP (low to high)");
    Tap("CarSortPopup/Apply");
    const std::vector<int> sorted = SlotsOf(Listed());
    EXPECT_TRUE(std::equal(all.begin(), all.begin() + 5, sorted.begin()));
    // The hero cars stand outside the sort, so the comparison starts with places 5 and 6.
    for (int i = 6; i < 12; ++i)
        EXPECT_LE(CarDataUtils::CalculatePP(Listed()[i - 1]), CarDataUtils::CalculatePP(Listed()[i]));

    // Leaves with both a filter and a sort in force. On return the order equals the sorted one
    // with all its cars, which shows that the filter is gone and the sort has stayed.
    Tap("InventoryCarsScreen/Filter");
    Tap("CarFilterPopup/Locked");
    Tap("CarFilterPopup/Apply");
    PressBack();
    Tap("InventoryHomeScreen/Cars");
    EXPECT_EQ(SlotsOf(Listed()), sorted);
    Tap("InventoryCarsScreen/Sort");
    Tap("CarSortPopup/Reset");
    EXPECT_EQ(SlotsOf(Listed()), unsorted);
}

TEST_F(GarageScreens, AStandardCarSwapsOnlyWithAHeroCarAndIsThenSelected) {
    Boot("mid");
    Show("InventoryCarsScreen");
    // Hero cars fill places 0 to 4, so 5 is the first standard car and 1 the second hero car. Both
    // are noted now, as the swap changes the order.
    const Shared<UserCar> standard = Listed()[5], hero = Listed()[1];
    TapCar(standard);
    Tap("InventoryCarsScreen/Swap");
    EXPECT_FALSE(CanPress("InventoryCarReorderOverlay/Confirm"));
    // While a partner is being chosen, the cards that can be tapped are the hero cars and the car
    // to be swapped.
    for (const auto& card : NodeAt("InventoryCarsScreen/Cars")->FindAllInChildren<CarSelectElement>())
        EXPECT_EQ(card->Find<VantorButton>()->IsInteractable(),
                  card->UserCar() == standard || Garage().IsHeroCar(card->UserCar()->userCarId));
    TapCar(hero);
    // Cancelling after a partner was chosen must forget it and bring the focus back to the
    // standard car, so the second try starts afresh.
    Tap("InventoryCarReorderOverlay/Cancel");
    EXPECT_EQ(Focused(), standard);

    Tap("InventoryCarsScreen/Swap");
    TapCar(hero);
    Send("InventoryCarReorderOverlay/Confirm");
    EXPECT_EQ(Garage().GetHeroCarIndex(standard->userCarId), 1);
    EXPECT_EQ(Garage().SelectedUserCar()->userCarId, standard->userCarId);
    EXPECT_EQ(Focused()->userCarId, standard->userCarId);
    EXPECT_TRUE(IsShown("InventoryCarsScreen/Sell"));
}

TEST_F(GarageScreens, TheLastDeliveredCarLeadsToTheGarageAndItsLesson) {
    BootBeforeLesson(FTUEStory::CarInventory, 7);
    const Shared<UserCar> hero = Garage().UserCars()[0], last = Garage().UserCars()[6];
    // With a hero car selected, the focus at the end can't come from the old selection; the
    // delivery has to have set it to its last car.
    Garage().SetSelectedUserCar(hero);
    for (const Shared<UserCar>& car : {Garage().UserCars()[5], last})
        Game::Get()->AddPendingCar(PendingCarsToReveal::LevelUpCars, car->userCarId);
    GoToCarDelivery(PendingCarsToReveal::LevelUpCars);
    Run(14);
    // The way to the garage belongs to the last car delivered. Two are pending, so the first has
    // Next in its place.
    EXPECT_FALSE(IsShown("CarDeliveryScreen/Garage"));
    Tap("CarDeliveryScreen/Next");
    Run(2);
    Tap("CarDeliveryScreen/Skip");
    Run(3);
    ASSERT_TRUE(IsInCarInventoryTutorial());
    Tap("CarDeliveryScreen/Garage");
    ASSERT_TRUE(RunUntil([] { return IsOn(ScreenNames::InventoryCarsScreen); }, 600));
    Run(3);
    EXPECT_EQ(Focused(), last);

    Tap("InventoryCarsScreen/Swap");
    // Inside the lesson the swap can't be cancelled, while outside it Cancel works. The lesson
    // ends when the player is back in the hub.
    EXPECT_FALSE(CanPress("InventoryCarReorderOverlay/Cancel"));
    TapCar(hero);
    Send("InventoryCarReorderOverlay/Confirm");
    EXPECT_EQ(Garage().GetHeroCarIndex(last->userCarId), 0);
    Run(2);
    Tap("FTUEInventoryCarsScreenOverlay/Tap");
    Send("InventoryCarsScreen/Back");
    EXPECT_TRUE(IsOn(ScreenNames::CarScreen));
    EXPECT_FALSE(IsInCarInventoryTutorial());
}

TEST_F(GarageScreens, TheDeliverysLessonCantBeLeftBeforeItShows) {
    BootBeforeLesson(FTUEStory::CarInventory, 6);
    const CaughtLog log;
    // A single pending car is also the last one, so the button to the garage comes without a Next
    // before it.
    Game::Get()->AddPendingCar(PendingCarsToReveal::LevelUpCars, Garage().UserCars()[5]->userCarId);
    GoToCarDelivery(PendingCarsToReveal::LevelUpCars);
    ASSERT_TRUE(RunUntil([] { return IsOn(ScreenNames::CarDeliveryScreen); }, 600));
    ASSERT_TRUE(RunUntil([] { return IsShown("CarDeliveryScreen/Garage"); }, 2000));
    const auto errors = CaughtLog::errors;
    // Goes to the screen directly, at the moment when the button has come but the lesson has yet
    // to show. Leaving then must do no harm: afterwards the button still leads to the inventory,
    // no veil is left over it, and the log has no new errors.
    ScreenManager::Get()->CurrentScreen()->OnBackButton();
    Run(4);
    Tap("CarDeliveryScreen/Garage");
    Run(4);
    EXPECT_TRUE(IsOn(ScreenNames::InventoryCarsScreen));
    EXPECT_FALSE(IsShown("FTUECarDeliveryScreenOverlay/Veil"));
    EXPECT_EQ(CaughtLog::errors, errors);
}

TEST_F(GarageScreens, AnInterruptedLessonGoesOnFromTheInventorysHome) {
    BootBeforeLesson(FTUEStory::CarInventory, 6);
    // Starts the lesson's first step without its screens, as if the game had been left in the
    // middle of it.
    Game::FTUEManager()->StartFTUEStep(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, true);
    Settle();
    Show("InventoryHomeScreen");
    Run(2);
    // The lesson wants the cars, so the tile for the credits leads nowhere and the home screen
    // stays.
    Tap("InventoryHomeScreen/Credits");
    ASSERT_TRUE(IsOn(ScreenNames::InventoryHomeScreen));
    Tap("InventoryHomeScreen/Cars");
    Run(2);
    Tap("InventoryCarsScreen/Swap");
    EXPECT_TRUE(IsShown("InventoryCarReorderOverlay/Confirm"));
}

TEST_F(GarageScreens, ASalePaysWhatItShowsAndTheLastRoadCarOfATierStays) {
    Boot("early");
    Show("InventoryCarsScreen");
    // This account starts with a single car, so there is nothing to swap it with and it can't be
    // sold.
    EXPECT_FALSE(CanPress("InventoryCarsScreen/Sell"));
    EXPECT_FALSE(CanPress("InventoryCarsScreen/Swap"));

    const Shared<UserCar> spare = Give("Halden_Coupe_1_Star");
    Give(CarDatabase::GetAllByTier(2).First()->ModelName);
    // Leaving and coming back makes the list anew, with the two cars that were given while it was
    // open.
    PressBack();
    Tap("InventoryHomeScreen/Cars");
    Send("InventoryCarsScreen/Lock");
    EXPECT_TRUE(Focused()->fusionLocked);

    TapCar(spare);
    const std::string price = TextAt("InventoryCarsScreen/Sell/Price");
    const int32_t cash = Game::UserProfileManager()->Balance(Currency::Type::Cash);
    Tap("InventoryCarsScreen/Sell");
    Send("ConfirmationPopup/Confirm");
    // The balance's change goes through the same formatting as the button's text, so the two
    // strings have to be equal. One sale leaves two of three cars.
    EXPECT_EQ(FormatAmount(Game::UserProfileManager()->Balance(Currency::Type::Cash) - cash), price);
    EXPECT_EQ(Listed().Count(), 2);

    // The two cars left are of different tiers and each is the last of its own, so a message comes
    // where the question was before.
    Tap("InventoryCarsScreen/Sell");
    EXPECT_TRUE(IsOpen(PopupNames::MessagePopup));
}

TEST_F(GarageScreens, SalesAndFusionsWarnOfCarsThatAreWonOnce) {
    Boot("early");
    const Shared<UserCar> prize = Give("Monomark_Tuppence_2_Star");
    OpenFusion(Give("Halden_Coupe_1_Star"));
    // Pick would confirm the question at once, but its text is to be read here.
    TapCard("FusionScreen/Fodder", prize);
    EXPECT_EQ(TextAt("ConfirmationPopup/Body"),
              "This is your last spare Monomark Tuppence. Use it up?\nYou can't win it again.");
    PressBack();

    const std::pair<const char*, const char*> cases[] = {
        {"Monomark_Tuppence_2_Star", "Sell the Monomark Tuppence?\nYou can't win it again."},
        {"Monomark_Tuppence_3_Star", "Sell the Monomark Tuppence?\nYou can't win it again."},
        {"Halden_Coupe_2_Star", "Sell the Halden Coupe?"}};
    for (const auto& [model, question] : cases) {
        const Shared<UserCar> car = Give(model);
        // The screen is shown again in each round, so that the car just given has a card. The
        // question is then left with Back, which sells nothing.
        Show("InventoryCarsScreen");
        TapCar(car);
        Tap("InventoryCarsScreen/Sell");
        EXPECT_EQ(TextAt("ConfirmationPopup/Body"), question);
        PressBack();
    }
}

TEST_F(GarageScreens, AFusionSavesSpareCarsAndASkipRevealsTheNewCar) {
    Boot("early");
    const Shared<UserCar> target = Give("Halden_Coupe_1_Star"), weak = Give("Mirasaki_Tombo_1_Star"),
                          strong = Give("Halden_Coupe_2_Star"), unused = Give("Halden_Coupe_3_Star");
    // Read before the fusion, as the popup at the end has to show the model that follows this one.
    const Shared<CarData> model = ModelOf(target);
    // One credit short, so that a full bar alone can't enable the button; a single credit more
    // does it further down.
    AddCredits(model->FusionCreditsRequiredToFuse - 1);
    OpenFusion(target);

    Pick(weak);
    // The weak car leaves the bar unfilled, so others can still be added. With the strong one it
    // is full, and the rest are locked for that reason.
    EXPECT_EQ(Picker().LockOf(*unused), Lock::None);
    Pick(strong);
    EXPECT_EQ(Picker().LockOf(*unused), Lock::FullBar);
    EXPECT_FALSE(CanPress("FusionScreen/Fuse"));
    AddCredits(1);
    Tap("FusionScreen/Fuse");
    Send("ConfirmCarFusionPopup/Confirm");
    // The strong car fills the bar alone, so the weak one is saved although it was picked first. A
    // popup tells the player of this before the one that offers the skip.
    EXPECT_TRUE(Garage().GetUserCar(weak->userCarId));
    EXPECT_FALSE(Garage().GetUserCar(strong->userCarId));

    Tap("CarsNotNeededToFusePopup/Confirm");
    const std::string price = TextAt("ConfirmCarFusionSkipPopup/Confirm/Price");
    const int32_t gold = Game::UserProfileManager()->Balance(Currency::Type::Gold);
    Send("ConfirmCarFusionSkipPopup/Confirm");
    EXPECT_EQ(FormatAmount(gold - Game::UserProfileManager()->Balance(Currency::Type::Gold)), price);
    EXPECT_TRUE(IsOn(ScreenNames::InventoryCarsScreen));
    EXPECT_EQ(NodeAt("FusionCompletePopup/Car")->Find<CarSelectElement>()->CarData()->Guid,
              model->FuseNextCarId);
    EXPECT_TRUE(Garage().PendingFusionUserCars().empty());
    Tap("FusionCompletePopup/Confirm");
    EXPECT_FALSE(IsOpen(PopupNames::FusionCompletePopup));
}

TEST_F(GarageScreens, AFusionGoesOnWhenItsPopupClosesAndIsRevealedWhenItRunsOut) {
    Boot("early");
    const Shared<UserCar> target = Give("Halden_Coupe_1_Star"), fodder = Give("Halden_Coupe_2_Star");
    AddCredits(ModelOf(target)->FusionCreditsRequiredToFuse);
    OpenFusion(target);
    // Enough credits but no cars in the bar: the button needs both.
    EXPECT_FALSE(CanPress("FusionScreen/Fuse"));
    Pick(fodder);
    Tap("FusionScreen/Fuse");
    Send("ConfirmCarFusionPopup/Confirm");
    // Cancel refuses the skip and not the fusion, which runs on while the player is back in the
    // inventory.
    Tap("ConfirmCarFusionSkipPopup/Cancel");
    Run(1);
    ASSERT_TRUE(IsOn(ScreenNames::InventoryCarsScreen));
    EXPECT_FALSE(IsOpen(PopupNames::FusionCompletePopup));

    TapCar(target);
    Tap("InventoryCarsScreen/Skip");
    // Moves the end to the present while the skip popup is open. The reveal has to come by itself,
    // and the card's button turns from Skip back to Fuse.
    target->fusionCompletionTime = Game::ServerUtcDateTime();
    Run(1.5);
    EXPECT_TRUE(IsOpen(PopupNames::FusionCompletePopup));
    EXPECT_TRUE(IsShown("InventoryCarsScreen/Fuse"));
}

TEST_F(GarageScreens, FusionIsExplainedOnTheFirstVisitOnly) {
    // Two cars join the one of the new account, so there is something to fuse when the lesson
    // begins.
    BootBeforeLesson(FTUEStory::Fusion, 2);
    Show("InventoryCarsScreen");
    Send("InventoryCarsScreen/Fuse");
    EXPECT_TRUE(IsOpen(PopupNames::FusionHelpPopup));
    Tap("FusionHelpPopup/Close");
    PressBack();
    Send("InventoryCarsScreen/Fuse");
    EXPECT_TRUE(IsOn(ScreenNames::FusionScreen));
    EXPECT_FALSE(IsOpen(PopupNames::FusionHelpPopup));
}

TEST_F(GarageScreens, ThePickerGuardsTheLastCarOfATier) {
    Boot("early");
    const Shared<UserCar> first = Garage().UserCars()[0], second = Give("Halden_Coupe_1_Star");
    const auto models = CarDatabase::GetAllByTier(2);
    // The car to be fused is taken from another tier, so it doesn't count as a remaining car of
    // the tier under test. It also needs a model to become, hence the search for a valid next one.
    OpenFusion(Give((*std::ranges::find_if(models, [](const auto& car) {
                        return car->FuseNextCarId.IsValid();
                    }))->ModelName));
    // Of two cars in the tier either may go. Once the second is picked, the first is the last one
    // left and gets locked, and a tap on it changes nothing.
    EXPECT_EQ(Picker().LockOf(*first), Lock::None);
    Pick(second);
    EXPECT_EQ(Picker().LockOf(*first), Lock::LastCarOnTier);
    Pick(first);
    EXPECT_FALSE(Picker().IsSelected(*first));

    Tap("FusionScreen/Filter");
    Tap("CarFilterPopup/Duplicate");
    Tap("CarFilterPopup/Apply");
    // A filter changes what is listed and not what is picked, so the points of the second car
    // still count.
    EXPECT_EQ(Picker().FusionPoints(), CarDataUtils::CalculateFusionPointsConversionValue(second));

    Tap("FusionScreen/Filter");
    Tap("CarFilterPopup/Tiers/TierChip");
    Tap("CarFilterPopup/Apply");
    EXPECT_EQ(TextAt("FusionScreen/Fodder/Empty"), "No car fits. Drop a filter.");
}

TEST_F(GarageScreens, ARefusedFusionTakesNothingAndCanBeTriedAgain) {
    Boot("early");
    const Shared<UserCar> target = Give("Halden_Coupe_1_Star"), fodder = Give("Halden_Coupe_2_Star");
    AddCredits(ModelOf(target)->FusionCreditsRequiredToFuse);
    OpenFusion(target);
    Pick(fodder);
    Tap("FusionScreen/Fuse");
    // The credit goes after the button was pressed, with the question already open, so the request
    // itself is refused and not the tap.
    AddCredits(-1);
    const CaughtLog log;
    Send("ConfirmCarFusionPopup/Confirm");
    // One car from the start and two given make three: neither the car nor its fodder is gone.
    EXPECT_EQ(Garage().NumUserCars(), 3);
    // The notice of the failed request lies above the question, which has to be still there for
    // the second try.
    Navigation::CloseOverlay(OverlayNames::NetworkRequestOverlay);
    Run(1);
    ASSERT_TRUE(IsOpen(PopupNames::ConfirmCarFusionPopup));

    AddCredits(1);
    Send("ConfirmCarFusionPopup/Confirm");
    EXPECT_EQ(Garage().NumUserCars(), 2);
    EXPECT_TRUE(IsOpen(PopupNames::ConfirmCarFusionSkipPopup));
}

TEST_F(GarageScreens, TheSlotPopupAnnouncesTheHeroCarFirst) {
    Boot("mid");
    Show("SelectCarSlotsPopup");
    List<Value> announced;
    // Keeps what the popup sends to the rest of the game, so the test can look into it. The
    // payload has to be a list of values, as it is used without a check.
    const RouterSubscription listener = EventRouter::Global().Subscribe(
        {&*m_preview, [&](const Value& payload) { announced = *payload.If<List<Value>>(); }},
        std::vector{EventCode(GameUIEventCode::CarsSelectedForSlot)});
    EXPECT_FALSE(CanPress("SelectCarSlotsPopup/Confirm"));
    Tap("SelectCarSlotsPopup/Slot3/Car");
    Tap("SelectCarSlotsPopup/Confirm");
    ASSERT_EQ(announced.Count(), 2);
    // Slots count from 1 and the list from 0, so Slot3 is the car at 2. The second car announced,
    // at 11, wasn't tapped: it is the standard car that the popup offers by itself.
    EXPECT_EQ(announced[0].If<Shared<UserCar>>(), Garage().UserCars()[2]);
    EXPECT_EQ(announced[1].If<Shared<UserCar>>(), Garage().UserCars()[11]);
}

TEST_F(GarageScreens, GoingHomeReleasesTheImagesOfTheVisit) {
    Boot("mid");
    Show("CarScreen");
    Navigation::CloseAllPopups();
    Run(1);
    Tap("CarScreen/Tiles/Garage");
    Tap("InventoryHomeScreen/Cars");
    bool isReleased = false;
    // Asks for a picture of a listed car and notes when it is released. The flag is captured by
    // reference, so it has to live until then.
    ScreenImages::Get()->ResourcesLoad(
        ModelOf(Listed()[5])->ImageName + "_Panel",
        {.requester = m_preview, .ImageReleasedAction = [&] { isReleased = true; }});
    PressBack();
    Tap("InventoryHomeScreen/Credits");
    PressBack();
    // Moving between the inventory's screens is still the same visit and keeps its images. The
    // next Back leaves for the hub and lets them go.
    EXPECT_FALSE(isReleased);
    PressBack();
    EXPECT_TRUE(isReleased);
}

TEST_F(GarageScreens, InventoryBenchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const auto megabytes = [] {
        malloc_trim(0);  // or the allocator keeps what was freed
        return static_cast<double>(Device::MemoryUsed()) / 1e6;
    };
    Boot("veteran");
    Show("CarScreen");
    Run(1);
    const double before = megabytes();
    const auto visit = [this](ScreenNames screen) {
        Navigation::GoToScreen(screen);
        Run(1);
    };
    // The home screen is loaded first, so that its own cost doesn't fall into the time measured
    // for the list.
    visit(ScreenNames::InventoryHomeScreen);

    const Stopwatch watch;
    Navigation::GoToScreen(ScreenNames::InventoryCarsScreen);
    RunUntil([] { return IsOn(ScreenNames::InventoryCarsScreen); });
    // One more frame, so that the time includes the first one with the screen in place. The helper
    // above can't be used here, as its second of running would be counted too.
    App::RunFrame();
    const double secondsToOpen = watch.Seconds();

    const auto list = NodeAt("InventoryCarsScreen/Cars")->Find<InventoryCarSelectScrollRect>();
    // Stops at each row for a moment so that its cards can load their images; the memory read
    // after this is that of a list seen to its end.
    for (int row = 0; row < list->ItemCount(); ++row) {
        list->Snap(static_cast<float>(row));
        Run(0.1);
    }
    const double during = megabytes();
    // Goes back in the same steps as a player, and the memory "after" is read in the print below,
    // once the hub is there again.
    visit(ScreenNames::InventoryHomeScreen);
    visit(ScreenNames::CarScreen);
    ASSERT_TRUE(IsOn(ScreenNames::CarScreen));
    std::printf("inventory of %d cars: opens in %.1f ms; memory %.0f MB before, %.0f during, %.0f after\n",
                Garage().NumUserCars(), secondsToOpen * 1e3, before, during, megabytes());
}

}  // namespace
}  // namespace torvex::game
