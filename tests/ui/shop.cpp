// The shop from the first car to store purchases, against the real backend and the local store.
#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "engine/uikit/scroll_view.h"
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/cars/car_controller.h"
#include "game/data/api/account.h"
#include "game/data/api/sync.h"
#include "game/garage/user_car_manager.h"
#include "game/garage/user_resources_manager.h"
#include "game/hub/shop_hub.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/shortfall_data.h"
#include "game/shop/resource_shop_manager.h"
#include "platform/device/device.h"
#include "platform/store/local_store.h"
#include "ui/cars/car_list.h"
#include "ui/rewards/rewards_popups.h"
#include "ui/sample_game.h"
#include "ui/shop/car_filter_tab.h"
#include "ui/shop/currency_packs.h"
#include "ui/shop/shop_items_pool.h"
#include "ui/shop/showroom.h"

namespace torvex::game {
namespace {

using Action = ShopCarsSelectOverlay::Action;

// The helpers here carry the tests from a booted player through the showroom to the store's sheet.
// A failed ASSERT inside a helper leaves only that helper, so the test body goes on after it and
// reports its own failures too.
class Shop : public SampleGame {
protected:
    // The sample is shown only once the store has answered, since the tests that follow read
    // prices and press Buy straight away.
    void Open(const std::string& player, const std::string& sample) {
        Boot(player);
        ASSERT_TRUE(RunUntil(IAPManager::IsStoreAvailable));
        ASSERT_TRUE(Show(sample));
    }
    static Ref<ShopCarsSelectOverlay> Showroom() {
        return ScreenManager::Get()
            ->GetOverlayInstance(OverlayNames::ShopCarsSelectOverlay)
            .As<ShopCarsSelectOverlay>();
    }
    // Goes through the validated store list and compares ImageName. A missing name throws instead
    // of giving back null, so callers can use the result without a check. Some tests write to the
    // car they get and expect the shop to show the change.
    static Shared<CarData> StoreCar(const std::string& name) {
        for (const Shared<CarData>& car : ShopCarsSelectData::GetValidatedUnsortedStoreCars())
            if (car->ImageName == name) return car;
        throw Error("the shop has no " + name);
    }
    static bool IsOpen(PopupNames name) { return ScreenManager::Get()->IsPopupOpen(name); }
    static int32_t Cash() { return Game::UserProfileManager()->Balance(Currency::Type::Cash); }
    // Counts the car controllers anywhere below the hub's car node: 0 while a car is still loading
    // or after the hall was cleared, and more than 1 when an earlier car was left standing.
    static int CarsInTheHall() {
        return static_cast<int>(ShopHub::Get()->ShopCarNode()->FindAllInChildren<CarController>().size());
    }

    // Answers the store's own question, and waits until the blocker has gone.
    void AnswerStore(void (StoreSheet::*choice)()) {
        // The sheet is looked up anew at each call, because it doesn't exist yet when the wait
        // begins.
        const auto sheet = [] { return Lifecycle::PersistentRoot().FindInChildren<StoreSheet>(); };
        ASSERT_TRUE(RunUntil([&] { return static_cast<bool>(sheet()); }));
        ((*sheet()).*choice)();
        // The text is copied at every poll while the popup is open, so m_outcome ends up with the
        // last words shown before it closed. Reading it afterwards would be too late, as the popup
        // is gone by then.
        EXPECT_TRUE(RunUntil([this] {
            if (IsOpen(PopupNames::IAPBlockerPopup)) m_outcome = TextAt("IAPBlockerPopup/Text");
            return !IsOpen(PopupNames::IAPBlockerPopup);
        }));
        Run(1);
    }
    void MoveClockTo(DateTime time) {
        // The debug call takes a distance and not a time: with the server at 12:00:00 and a target
        // of 12:00:30 it sends 30. A target in the past gives a negative number.
        Request(Api::DebugMoveClock, {(time - Game::ServerUtcDateTime()).TotalSeconds()}, kQuiet);
        // The client reads its server time from this answer, so it's asked for after the move. The
        // wait ends when the request is no longer pending, whether it succeeded or not.
        const RequestHandle request = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !request.IsWaiting(); });
        Run(1.5);
    }

    std::string m_outcome;  // what the blocker said last
};

// A plain TEST without the fixture: the index is worked out from numbers alone, so no player or
// store is booted.
TEST(ShopPacks, TheWindowBeginsAtTheSmallestPackThatCovers) {
    const std::vector<int32_t> five{100, 500, 1200, 2500, 6500};
    // With a window of 3 over five packs the last possible start is 5 - 3 = 2. A target of 450 is
    // first covered by 500, at index 1, and 501 by 1200, at index 2. 3000 is first covered by
    // 6500, at index 4, which is held back to 2 so that the window stays full. 10'000 is covered
    // by none and also gives 2. Fewer packs than the window, or no packs, give 0.
    const std::tuple<std::vector<int32_t>, int32_t, int> cases[] = {
        {five, 0, 0},    {five, 450, 1},    {five, 500, 1},       {five, 501, 2},
        {five, 3000, 2}, {five, 10'000, 2}, {{100, 500}, 450, 0}, {{}, 5, 0}};
    for (const auto& [packs, target, first] : cases)
        EXPECT_EQ(MiniShopPopup::GetFirstIndex(packs, target, 3), first) << target;
}

TEST_F(Shop, PooledTilesAreLentOutAndComeBack) {
    Boot("new");
    // Two sheets serve merely as parents: one is where the pool keeps its idle tiles, the other is
    // the borrower's list.
    const Ref<Node> parent = Instantiate("RewardSheet"), list = Instantiate("RewardSheet");
    ShopItemsPool<RefundedResourceItem> pool(2, "RefundedResourceItem", parent);
    const auto first = pool.CreateObject(list), second = pool.CreateObject(list);
    // The pool holds two tiles and doesn't grow. A third request gets null, which a caller has to
    // expect.
    EXPECT_EQ(pool.CreateObject(list), nullptr);
    EXPECT_TRUE(first->GetNode()->IsActive() && first->GetNode()->Parent() == list);
    // Giving a tile back switches it off and hangs it under the pool's own parent again. The next
    // request gets that same object, and the tile that is still lent out isn't touched.
    pool.DestroyObject(first);
    EXPECT_TRUE(!first->GetNode()->IsActive() && first->GetNode()->Parent() == parent);
    EXPECT_EQ(pool.CreateObject(list), first);
    EXPECT_TRUE(second->GetNode()->IsActive());
}

TEST_F(Shop, ANewPlayerIsLedToAnAffordableCarAndTakesItFree) {
    Open("new", "ShopScreen");
    Run(1);
    // A player without a car gets the first-time overlay in place of free browsing, so the taps
    // below have to follow its order: tier, showroom, overlay, Buy.
    EXPECT_TRUE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::FTUEShopCarsFilterOverlay));
    Tap("ShopCarsFilterOverlay/Tier2");
    EXPECT_FALSE(Showroom()) << "only the first tier can be tapped";
    Tap("ShopCarsFilterOverlay/Tier1");
    Run(3);
    const Ref<CarSelectScrollRect> list = Showroom()->FindInChildren<CarSelectScrollRect>();
    EXPECT_EQ(list->ItemCount(), 3);
    Tap("FTUEShopCarsSelectOverlay/Tap");

    // Read before the tap, so that the comparison after the purchase shows that nothing was
    // charged.
    const int32_t cash = Cash();
    Tap("ShopCarsSelectOverlay/Buy");
    // The purchase goes through the backend, so the car turns up some frames after the tap. Only
    // then may UserCars()[0] be read.
    ASSERT_TRUE(RunUntil([] { return Game::UserCarManager()->NumUserCars() == 1; }));
    EXPECT_EQ(Game::UserCarManager()->UserCars()[0]->carId, list->GetCarData(0)->Guid);
    EXPECT_EQ(Cash(), cash);
    EXPECT_TRUE(HasChosenStarterCar());
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::CarDeliveryScreen); }));
}

TEST_F(Shop, AdviceChangesOnceTheTierHasACar) {
    Open("early", "ShopScreen");
    // The tier is set directly on the player's data, which spares the test the whole campaign up
    // to the last tier.
    Game::UserTierManager()->CurrentCampaignUserTier()->tierIndex = 5;
    // The overlay is refreshed before each reading, because the advice is chosen when the content
    // is filled in and wouldn't follow a change of the garage by itself.
    const auto advice = [] {
        ScreenManager::Get()->GetOverlayInstance(OverlayNames::ShopCarsFilterOverlay)->RefreshContent({});
        return TextAt("ShopCarsFilterOverlay/Advice");
    };
    EXPECT_EQ(advice(), "The last shelf. Don't look at the price first.");
    Game::UserCarManager()->DebugNetworkBuyCar(CarDatabase::GetAllByTier(5).First()->Guid);
    // The wait is needed before the second reading: until the bought car is in the garage, the
    // tier still counts as empty and the first advice would stand.
    ASSERT_TRUE(RunUntil([] { return Game::UserCarManager()->HasUserCarInTier(CarClass::Road, 5); }));
    EXPECT_EQ(advice(), "Don't touch the paint. Buy it first.");
}

TEST_F(Shop, WhoLacksKeysLearnsHowTheyAreWon) {
    Boot("mid");
    ASSERT_TRUE(RunUntil(IAPManager::IsStoreAvailable));
    // Silver keys are sold in packs, so the mini shop opens and adds the hint on how to win them.
    MiniShopPopupData::Show(Currency::Type::SilverKey, 2);
    Run(1);
    EXPECT_EQ(TextAt("MiniShopPopup/HowToWin"),
              Localise(MiniShopPopupData::HowToWin(Currency::Type::SilverKey)));
    Tap("MiniShopPopup/Close");

    // With nothing to sell, an empty mini shop would be of no use. The same call opens a message
    // with the hint instead.
    MiniShopPopupData::Show(Currency::Type::FusionKey, 2);  // no pack holds any
    Run(1);
    EXPECT_FALSE(IsOpen(PopupNames::MiniShopPopup));
    EXPECT_EQ(TextAt("MessagePopup/Body"), Localise(LocalisationKeys::LOOT_CRATE_FUSION_EARN_MORE));
}

TEST_F(Shop, AShortfallIsClosedByAPackAndThenTheCarIsBought) {
    Open("early", "ShopScreen.showroom");
    const Shared<CarData> car = StoreCar("Makoto_Tsubaki");
    // Taken before anything is bought, because both the popup's text and the final balance are
    // worked out from it.
    const int32_t missing = car->Cost - Cash();
    Showroom()->SelectCar(car);
    Tap("ShopCarsSelectOverlay/Buy");
    EXPECT_EQ(TextAt("MiniShopPopup/Missing"), FormatAmount(missing));
    // The first pack on offer is the one that closes the gap, in line with the window rule tested
    // above.
    EXPECT_EQ(TextAt("MiniShopPopup/First/Quantity"), "33,000");

    Tap("MiniShopPopup/First");
    AnswerStore(&StoreSheet::OnBuy);
    EXPECT_FALSE(IsOpen(PopupNames::MiniShopPopup));
    // The pack only fills the purse. The car has to be asked for again, and now that the cash
    // suffices the answer is a confirmation and not the mini shop.
    Tap("ShopCarsSelectOverlay/Buy");
    Tap("ConfirmationPopup/Confirm");
    EXPECT_TRUE(RunUntil([] { return IsOpen(PopupNames::RewardsPopup); }));
    // The old balance cancels out. With a cost of 40,000 and 10,000 in hand, 30,000 are missing;
    // the pack makes it 43,000 and the car leaves 13,000 - 10,000 = 3,000, which is 33,000 -
    // 30,000.
    EXPECT_EQ(Cash(), 33'000 - missing);
    EXPECT_TRUE(Game::Get()->HasPendingCarToReveal(PendingCarsToReveal::PrizeCars));
    // Ownership is looked at only after a full sync, so that it rests on the data that the backend
    // sends. Before that, the car is known as one waiting to be revealed.
    Await(Game::DoDataUpdateAndSync(false));
    EXPECT_TRUE(Game::UserCarManager()->OwnsTypeOfCar(car->Guid));
}

TEST_F(Shop, ACarForRealMoneyIsBoughtOnce) {
    Open("early", "ShopScreen.sale");
    Tap("ShopCarsSelectOverlay/Buy");
    // Only the end of the text is compared, so what stands before the last line may differ from
    // car to car.
    EXPECT_TRUE(TextAt("ConfirmationPopup/Body").ends_with("\nIts races open with tier C."));
    Tap("ConfirmationPopup/Confirm");
    AnswerStore(&StoreSheet::OnBuy);
    EXPECT_TRUE(IsOpen(PopupNames::RewardsPopup));
    // The showroom is still open behind the reward popup and has to change by itself: Owned takes
    // the place of Buy, which leaves no button for a second purchase.
    EXPECT_TRUE(IsShown("ShopCarsSelectOverlay/Owned"));
    EXPECT_FALSE(IsShown("ShopCarsSelectOverlay/Buy"));
}

TEST_F(Shop, TheBlockerClosesAfterEveryOutcome) {
    Open("early", "ShopScreen.packs");
    const auto open = [](const char* product) {
        Navigation::OpenPopup(PopupNames::IAPBlockerPopup, Make<IAPBlockerPopupData>(product));
    };
    // Everything is done twice, so that an outcome which leaves the popup or its listeners in a
    // bad state shows up in the second round.
    for (int round = 0; round < 2; ++round) {
        for (const auto choice : {&StoreSheet::OnBuy, &StoreSheet::OnCancel, &StoreSheet::OnPayLater}) {
            // A payment put off is still open when the next round begins. Each round therefore
            // puts off a product of its own, cash_3 first and cash_2 then, while cash_1 is bought
            // and cancelled again and again.
            open(choice == &StoreSheet::OnPayLater && round == 1 ? "torvex_racing_cash_2"
                 : choice == &StoreSheet::OnPayLater             ? "torvex_racing_cash_3"
                                                                 : "torvex_racing_cash_1");
            AnswerStore(choice);
            if (choice == &StoreSheet::OnBuy) EXPECT_EQ(m_outcome, "Here you are: 12,000 cash");
        }
        // The store can't answer for an unknown product, so no sheet is awaited here. The popup
        // has to report the failure, leave it up long enough to be read, and close without a tap.
        open("no such product");
        Run(1);
        EXPECT_EQ(TextAt("IAPBlockerPopup/Text"), Localise(LocalisationKeys::PURCHASE_FAILED));
        Run(4);
        EXPECT_FALSE(IsOpen(PopupNames::IAPBlockerPopup));

        Device::SetNetworkReachable(false);
        open("torvex_racing_cash_1");
        Run(1);
        EXPECT_EQ(TextAt("IAPBlockerPopup/Text"), Localise(LocalisationKeys::PURCHASE_FAILED)) << "offline";
        Run(4);
        EXPECT_FALSE(IsOpen(PopupNames::IAPBlockerPopup));
        // An empty optional ends the override. Without it, the rest of this round and the whole
        // next one would run offline.
        Device::SetNetworkReachable(std::nullopt);

        // No sheet is answered in this part. The popup must hold on with its spinner showing until
        // an outcome arrives, and the event is routed by hand to stand for one that comes from
        // elsewhere.
        for (const GameEventCode outcome :
             {GameEventCode::IAP_PurchaseFailed, GameEventCode::IAP_RestoreFinished}) {
            open("");
            Run(3);
            EXPECT_TRUE(IsOpen(PopupNames::IAPBlockerPopup));
            const auto wheel = NodeAt("IAPBlockerPopup/Spinner")->FindAllInChildren<Image>();
            EXPECT_TRUE(!wheel.empty() && wheel.front()->IsActiveAndEnabled()) << "it isn't frozen";
            EventRouter::Route(outcome, std::string("torvex_racing_cash_1"));
            // Longer than the waits above, because the outcome's text stays up for a while before
            // the popup goes.
            Run(4.5);
            EXPECT_FALSE(IsOpen(PopupNames::IAPBlockerPopup));
        }
    }
}

TEST_F(Shop, ASuperBoostStartsTheRaceThatItIsFor) {
    Open("mid", "SuperBoostRaceIAPPopup");
    // Cancel comes first on purpose. The two checks at the top then run once on the fresh popup
    // and once after the cancelled purchase, which must have started no race and left the popup
    // open for another try.
    for (const auto choice : {&StoreSheet::OnCancel, &StoreSheet::OnBuy}) {
        EXPECT_FALSE(RaceController::RaceEventPayload());
        EXPECT_TRUE(IsOpen(PopupNames::SuperBoostRaceIAPPopup));
        Tap("SuperBoostRaceIAPPopup/Buy");
        AnswerStore(choice);
    }
    EXPECT_FALSE(IsOpen(PopupNames::SuperBoostRaceIAPPopup));
    EXPECT_TRUE(RaceController::RaceEventPayload()->PlayerSuperBoostModeActive);
}

TEST_F(Shop, ASuperBoostThatIsPaidLaterStartsItToo) {
    Open("mid", "SuperBoostRaceIAPPopup");
    Tap("SuperBoostRaceIAPPopup/Buy");
    AnswerStore(&StoreSheet::OnPayLater);
    EXPECT_TRUE(IsOpen(PopupNames::SuperBoostRaceIAPPopup));
    // Stands for a payment that is credited later. The flag has to be set before the event is
    // routed, since the event only tells listeners to look at the tier again.
    Game::UserTierManager()->GetUserTier(CarClass::Road, 2)->purchasedSuperBoost = true;
    EventRouter::Route(GameEventCode::UserTier_TierChanged);
    Run(1);
    // The race doesn't start on its own here: the player may be busy with something else by now,
    // so he is asked first.
    Tap("ConfirmationPopup/Confirm");
    EXPECT_TRUE(RaceController::RaceEventPayload()->PlayerSuperBoostModeActive);
}

TEST_F(Shop, AGoldSaleComesAndGoesWhileTheShopIsOpen) {
    Open("mid", "ShopScreen.packs");
    // Asked for anew each time, because once the clock has passed one sale the period is that of
    // the next.
    const auto sale = [] { return *Game::LiveConfigManager()->GoldSalePeriod(); };
    // The sale shows in three places: the badge on the tab, the banner, and the mark on the first
    // gold item. Comparing all three at once catches one that lags behind the others.
    const auto looks = [] {
        return std::tuple(IsShown("ShopScreen/Money/Badge"), IsShown("ShopCurrencyOverlay/SaleBanner"),
                          NodeAt("ShopCurrencyOverlay/Gold")
                              ->FindInChildren<StoreItem>()
                              ->GetNode()
                              ->FindNode("Face/Field/Sale")
                              ->IsActive());
    };
    // The backend's clock may stand inside a sale when the test begins. One second past its end
    // gives a known start outside.
    if (Game::LiveConfigManager()->IsGoldOnSale()) MoveClockTo(sale().End.AddSeconds(1));
    EXPECT_EQ(looks(), std::tuple(false, false, false));
    MoveClockTo(sale().Start.AddSeconds(1));
    EXPECT_EQ(looks(), std::tuple(true, true, true));
    // Takes one sale pack out of the store's list, to see how the offers cope with a product that
    // is missing.
    std::erase_if(IAPManager::Get()->m_IAPProducts, [](const auto& product) {
        return product->m_sProductIdentifier == "torvex_racing_gold_3_offer";
    });
    // Every pack offered must hold half as much again as its regular one: 150 against 100 gives
    // 150 * 2 = 100 * 3. Multiplying both sides avoids the rounding of a division. A regular pack
    // paired with itself would fail, so the one without its offer can't slip in at the old
    // quantity.
    const std::vector<PackOffer> packs = PacksOf(Currency::Type::Gold);
    EXPECT_EQ(packs.size(), 5);
    for (const auto& [pack, regularPack] : packs)
        EXPECT_EQ(pack->m_nQuantity * 2, regularPack->m_nQuantity * 3) << pack->m_sProductIdentifier;
    MoveClockTo(sale().End.AddSeconds(1));
    EXPECT_EQ(looks(), std::tuple(false, false, false));
}

TEST_F(Shop, NoCarLeadsToClubsThatAreClosed) {
    Open("veteran", "ShopScreen.prize");
    // The setting is text and not a bool. It's changed after the screen is open, so it must be
    // read at the moment of the press.
    Game::LiveConfigVars()->ClubsEnabled = "false";
    // Called directly in place of a tap on the button. With clubs closed, the player gets a
    // message and stays in the shop.
    Showroom()->OnCarNonPurchasable();
    Run(1);
    EXPECT_TRUE(IsOpen(PopupNames::MessagePopup));
    EXPECT_TRUE(ScreenManager::Get()->IsScreenOpen(ScreenNames::ShopScreen));
}

TEST_F(Shop, EachCarHasOneAction) {
    Boot("early");
    // Built by hand, so that the date alone decides between the first two results.
    const Shared<CarData> coming = Make<CarData>();
    coming->Purchasable = true;
    coming->PurchasableDate = "2099-01-01T00:00:00Z";
    EXPECT_EQ(ShopCarsSelectOverlay::ActionFor(*coming), Action::AvailableInFuture);
    // A date that can't be read counts as no date, and the car stays on sale. A typing error in
    // the data therefore doesn't lock a car away.
    coming->PurchasableDate = "soon";
    EXPECT_EQ(ShopCarsSelectOverlay::ActionFor(*coming), Action::Buy);
    const std::pair<const char*, Action> cases[] = {{"Kalder_Caribou", Action::LockedOffRoad},
                                                    {"Pip_City", Action::LockedItaly},
                                                    {"Halden_Coupe", Action::Buy},
                                                    {"Tarn_Fellrunner", Action::NotPurchasable}};
    for (const auto& [name, action] : cases)
        EXPECT_EQ(ShopCarsSelectOverlay::ActionFor(*StoreCar(name)), action) << name;
}

TEST_F(Shop, QuickTapsLeaveOneCarAndTheWayBackLeadsToTheTiles) {
    Open("mid", "ShopScreen.showroom");
    const auto cars = ShopCarsSelectData::GetValidatedUnsortedStoreCars();
    for (int i = 0; i < 30; ++i) {
        Showroom()->SelectCar(cars[i]);
        // The pauses go 0, 0.04, 0.08 and round again, so that a new choice falls into different
        // stages of the previous car's loading.
        Run(0.04 * (i % 3));
    }
    Run(2);
    // Exactly one car, and below it the last one chosen: a load that finishes late must not add
    // its car or replace the newer one. It's an ASSERT because the next line uses the controller
    // that it finds.
    ASSERT_EQ(CarsInTheHall(), 1);
    EXPECT_EQ(ShopHub::Get()->ShopCarNode()->FindInChildren<CarController>()->CarData, cars[29]);

    PressBack();
    EXPECT_EQ(CarsInTheHall(), 0);
    EXPECT_TRUE(IsShown("ShopScreen/Tabs"));
    const auto tiles = NodeAt("ShopCarsFilterOverlay")->FindAllInChildren<ShopFilterTile>();
    EXPECT_GT(tiles.size(), 9u);
    // A tile that leads to an empty showroom must not be offered.
    for (const Ref<ShopFilterTile>& tile : tiles)
        EXPECT_FALSE(tile->Cars().IsEmpty()) << tile->GetNode()->Path();

    // Opened without any cars. There is nothing to buy, but the player still needs a way out.
    Navigation::OpenOverlay(OverlayNames::ShopCarsSelectOverlay, Make<ShopCarsSelectData>());
    Run(1);
    EXPECT_FALSE(IsShown("ShopCarsSelectOverlay/Buy"));
    EXPECT_TRUE(IsShown("ShopCarsSelectOverlay/Back"));

    // The showroom must also recover from the empty list when a car is chosen afterwards.
    Showroom()->SelectCar(cars[0]);
    Run(1);
    ASSERT_EQ(CarsInTheHall(), 1);
    // This clears the overlays without the Back button. The car stands in the hub and not in the
    // overlay, so it has to be removed on this path as well.
    EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
    Run(0.2);
    EXPECT_EQ(CarsInTheHall(), 0);
}

TEST_F(Shop, ACarThatARaceOfTheMapPaysLeadsThere) {
    Open("mid", "ShopScreen.showroom");
    Showroom()->SelectCar(StoreCar("Monomark_Tuppence"));  // a boss has it
    Run(1);
    // A reference into the player's selected car, so that writing to it starts and ends the fusion
    // without the backend.
    auto& inFusionUntil = Game::UserCarManager()->SelectedUserCar()->fusionCompletionTime;
    inFusionUntil = Game::ServerUtcDateTime().AddSeconds(3600);
    Tap("ShopCarsSelectOverlay/Elsewhere");
    EXPECT_TRUE(IsOpen(PopupNames::ConfirmCarFusionSkipPopup)) << "no race takes a car in fusion";
    Tap("ConfirmCarFusionSkipPopup/Cancel");
    // With the fusion gone, the same button goes straight on to the map.
    inFusionUntil.reset();
    Tap("ShopCarsSelectOverlay/Elsewhere");
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::WorldMapScreen); }));
}

TEST_F(Shop, ACarThatAnEventPaysLeadsThere) {
    Open("mid", "ShopScreen.showroom");
    const Shared<CarData> car = StoreCar("Auric_Solidus");
    // Every car reward gets a random id, so that no running event pays the car under test. Rewards
    // of other types are left as they are.
    for (const Shared<EventBase>& event : Game::PVELadderManager()->GetUnlockedActiveEvents())
        for (const auto& reward : event.As<LadderEvent>()->rewards)
            if (reward->rewardType == RewardType::Car) reward->rewardId = Guid::Random().ToString();
    Showroom()->SelectCar(car);
    Run(1);
    Tap("ShopCarsSelectOverlay/Elsewhere");
    EXPECT_TRUE(IsOpen(PopupNames::MessagePopup)) << "no event has it";
    Tap("MessagePopup/Confirm");

    const auto ladder = Game::PVELadderManager()->GetUnlockedActiveEvents().front().As<LadderEvent>();
    // The first reward is turned into this car while the showroom stays open and the car isn't
    // chosen again. The second tap must find it, so the rewards are searched at each press.
    ladder->rewards[0]->rewardType = RewardType::Car;
    ladder->rewards[0]->rewardId = car->Guid.ToString();
    Tap("ShopCarsSelectOverlay/Elsewhere");
    EXPECT_TRUE(RunUntil([] { return ScreenManager::Get()->IsScreenOpen(ScreenNames::WorldMapScreen); }));
}

TEST_F(Shop, ACarOfTheCratesLeadsThereAndTheWayBackToIt) {
    Open("veteran", "ShopScreen.showroom");
    const auto cars = ShopCarsSelectData::GetValidatedSortedStoreCarsByTier(2);
    const auto dunlin = std::ranges::find(cars, StoreCar("Tarn_Dunlin"));
    // The overlay takes a list and a position in it. The distance from the start of the list gives
    // the position, provided that the car is in tier 2.
    Navigation::OpenOverlay(OverlayNames::ShopCarsSelectOverlay,
                            Make<ShopCarsSelectData>(cars, static_cast<int32_t>(dunlin - cars.begin())));
    Run(1);
    const auto isOpen = [](OverlayNames tab) { return ScreenManager::Get()->IsOverlayOpen(tab); };
    // Two visits, because the way back has to be laid anew each time and must still lead to the
    // same car.
    for (const char* visit : {"first", "second"}) {
        SCOPED_TRACE(visit);
        Tap("ShopCarsSelectOverlay/Elsewhere");
        ASSERT_TRUE(RunUntil([&] { return isOpen(OverlayNames::ShopLootOverlay); }));
        EXPECT_FALSE(isOpen(OverlayNames::ShopCarsSelectOverlay));
        Navigation::CloseAllPopups();  // the introduction
        Run(1);
        PressBack();
        EXPECT_TRUE(isOpen(OverlayNames::ShopCarsSelectOverlay));
        EXPECT_EQ(TextAt("ShopCarsSelectOverlay/Facts/Model"), "Dunlin");
    }
    // One more Back reaches the tiles. The crates must not come up again, so the two visits may
    // not have piled up behind the showroom.
    PressBack();
    EXPECT_TRUE(isOpen(OverlayNames::ShopCarsFilterOverlay));
}

TEST_F(Shop, ATabBeginsAtTheTopEachTime) {
    Open("mid", "ShopScreen");
    for (const auto& [tab, overlay] :
         {std::pair("Cars", "ShopCarsFilterOverlay"), {"Money", "ShopCurrencyOverlay"}}) {
        Tap(Format("ShopScreen/{0}", tab));
        const Ref<ScrollView> list = NodeAt(overlay)->FindInChildren<ScrollView>();
        // First the list is moved away from the top, and the next line makes sure that it did
        // move. A list too short to scroll would otherwise pass without testing anything.
        list->ScrollTo(1);
        EXPECT_GT(list->Offset().y, 0) << tab;
        Tap("ShopScreen/Parts");
        Tap(Format("ShopScreen/{0}", tab));
        EXPECT_EQ(list->Offset(), Vector2(0)) << tab;
    }
}

TEST_F(Shop, ACarThatHasJustComeBackIsNewForAWeek) {
    Open("mid", "ShopScreen");
    const Ref<VantorScreenBase> tab =
        ScreenManager::Get()->GetOverlayInstance(OverlayNames::ShopCarsFilterOverlay);
    // This car's date is cleared so that it can't raise the mark on the shared tile. Only the date
    // set in the loop decides.
    StoreCar("Pavone_Imperatrice")->PurchasableDate.clear();
    // Days count backwards from now: -1 gives now + 86,400 seconds, so the car comes only tomorrow
    // and isn't new. 1 and 6 days ago lie within the week, 8 days ago is past it.
    for (const auto& [days, isNew] : {std::pair(-1, false), {1, true}, {6, true}, {8, false}}) {
        StoreCar("Pavone_Fiammetta")->PurchasableDate =
            ToIso8601(Game::ServerUtcDateTime().AddSeconds(-86'400.0 * days));
        tab->RefreshContent({});
        EXPECT_EQ(IsShown("ShopCarsFilterOverlay/Visitors/New"), isNew) << days;
    }
}

TEST_F(Shop, EveryCarHasItsDay) {
    Boot("early");
    const int count = ShopCarsSelectData::GetValidatedUnsortedStoreCars().Count();
    std::set<Guid> seen;
    // Takes as many days in a row as there are cars, beginning at a multiple of their number: 40
    // cars would give days 12,000 to 12,039. The set reaches the full count only if no car comes
    // twice. The 5 seconds put each time just after midnight UTC.
    for (int day = 300 * count; day < 301 * count; ++day)
        seen.insert(CarOfTheDayElement::GetCarDataOfDay(DateTime::FromUnixSeconds(day * 86'400.0 + 5))->Guid);
    EXPECT_EQ(std::ssize(seen), count);
}

TEST_F(Shop, TheMakerPickerAnnouncesOneChoiceAndCloses) {
    Boot("early");
    std::vector<Manufacturer> heard;
    // Listens to the router from outside the popup, as the shop would, and keeps every
    // announcement, so that a doubled one shows in the list.
    const RouterSubscription listening = EventRouter::Global().Subscribe(
        {m_preview.Get(), [&](const Value& maker) { heard.push_back(maker.As<Manufacturer>()); }},
        std::vector{EventCode(GameUIEventCode::ManufacturerSelected)});
    for (const std::string button : {"First", "All"}) {
        ASSERT_TRUE(Show("ManufacturerSelectPopup"));
        // The makers' tiles are made at run time, so the first is given a name by which Tap can
        // find it. This is repeated in each round because the popup is opened anew.
        NodeAt("ManufacturerSelectPopup/Makers")->Children().front()->SetName("First");
        Tap("ManufacturerSelectPopup/" + button);
        EXPECT_FALSE(ScreenManager::Get()->IsPopupOpen(PopupNames::ManufacturerSelectPopup));
    }
    // One entry for each tap, in order. All is announced as None, which listeners have to take as
    // no filter.
    EXPECT_EQ(heard, (std::vector{Manufacturer::Arden, Manufacturer::None}));
}

TEST_F(Shop, APartIsBoughtFromItsTab) {
    Open("mid", "ShopScreen");
    Tap("ShopScreen/Parts");
    EXPECT_FALSE(ScreenManager::Get()->IsOverlayOpen(OverlayNames::ShopCarsFilterOverlay));
    // Remembered before the purchase, so that the last check asks for the part that was on offer
    // when Buy was tapped. It expects exactly 1, so the player must start with none.
    const Guid resource = Game::ResourceShopManager()->CurrentResourceShopItem()->resourceId;
    Tap("ShopResourcesOverlay/Buy");
    Tap("ResourceShopConfirmationPopup/Buy");
    EXPECT_TRUE(RunUntil([&] { return Game::UserResourcesManager()->GetResourceAmount(resource) == 1; }));
}

using ShopBenchmark = Shop;

// What the main thread has worked. A headless frame also waits for files, which a shown one doesn't.
double WorkedSeconds() {
    // This clock counts only the processor time of the calling thread, so time spent blocked on
    // files isn't in it. 2 s and 500,000,000 ns give 2.5.
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

TEST_F(ShopBenchmark, FromTapToCar) {
    Open("mid", "ShopScreen.showroom");
    // Two different clocks: the wait is real time as the player feels it, the frame is the
    // processor time of this thread.
    double longestFrame = 0, longestWait = 0;
    for (const Shared<CarData>& car : ShopCarsSelectData::GetValidatedSortedStoreCarsByTier(4)) {
        const Stopwatch wait;
        Showroom()->SelectCar(car);
        // The frame comes before the first look at the hall, so at least one is measured for each
        // car. The limit of 10 seconds keeps a car that never arrives from hanging the run.
        do {
            const double start = WorkedSeconds();
            App::RunFrame();
            longestFrame = std::max(longestFrame, WorkedSeconds() - start);
        } while (CarsInTheHall() == 0 && wait.Seconds() < 10);
        longestWait = std::max(longestWait, wait.Seconds());
    }
    // The figures are only printed. Nothing is compared with the aim, so a slow machine doesn't
    // fail the test.
    std::printf("from tap to car, at most %.0f ms; longest frame %.1f ms   (aim: under 33 ms)\n",
                longestWait * 1e3, longestFrame * 1e3);
}

}  // namespace
}  // namespace torvex::game
