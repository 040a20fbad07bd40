// The garage against the real backend: upgrades, trades, fusion, looks, augments, resources and the daily gift.
#include <cstdio>

#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "core/random.h"
#include "developer_page.h"
#include "game/customisation/car_customisations.h"
#include "game/data/levels.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/car_filters.h"
#include "game/player/daily_reward_manager.h"
#include "game/shop/resource_shop_manager.h"
#include "game/synced_player.h"
#include "recorded_analytics.h"

namespace torvex::game {
namespace {

// Runs the garage's managers against the backend and checks cars, money, parts and looks after
// each kind of action. A test gives the player what he needs, starts an action, lets the requests
// settle, and then compares the balance, the order of the announced events and the state of the
// cars. Many tests end by writing down everything the managers hold, restarting, and writing it
// down again: what the game worked out for itself must equal what the backend sends. A long random
// chain of actions applies the same comparison to combinations that the single tests don't reach.
constexpr const char *kCoupe = "Halden_Coupe_1_Star", *kBetterCoupe = "Halden_Coupe_2_Star",
                     *kTombo = "Mirasaki_Tombo_1_Star";
constexpr int kTimedLevel = 4;  // in the first tier, the first one that takes time
using Part = CarUpgradeType;

class GarageAtWork : public SyncedPlayer {
protected:
    static int Level(const Guid& car, Part type) {
        return Garage().GetUserCar(car)->getUpgradeTypeData(type).level();
    }

    // The missing resources are bought first, since the upgrade uses them up. With a timed upgrade
    // the level is still the old one afterwards; it rises when the time is over.
    void BuyMissingAndUpgrade(const Guid& id, Part type) {
        const int next = Level(id, type) + 1;
        const auto needs =
            Resources().GetUpgradeNeeds(*CarDatabase::GetByGUID(Garage().GetUserCar(id)->carId), type, next);
        // Two lists that belong together by position: the ids, and how many of each are missing.
        Resources().BuyResources(Map(needs, [](const ResourceNeed& need) { return need.resource->id; }),
                                 Map(needs, &ResourceNeed::Missing));
        Garage().UpgradeCar(id, type, next);
        Settle();
    }

    // A coupe, with the feeders and credits for its second star.
    std::pair<Guid, UserCarManager::Cars> PrepareFusion() {
        // The target must not be among its own feeders, so three cars are given and the target is
        // returned apart from the other two.
        const Guid target = GiveCar(kCoupe);
        Game::UserProfileManager()->DebugNetworkAdjustFusionCredits(Manufacturer::Halden, 60);
        const Guid first = GiveCar(kTombo), second = GiveCar(kBetterCoupe);
        return {target, {Garage().GetUserCar(first), Garage().GetUserCar(second)}};
    }

    // All that the managers hold, in an order that doesn't depend on how it came.
    static std::string Everything() {
        std::string text = Format("{0} cash, {1} gold\n", Cash(), Gold());
        for (const Shared<UserCar>& car : Garage().UserCars()) {
            text += ToJson(*car) + "\n";
            // A car may have no augments at all, so their existence is asked first and an empty
            // list stands in.
            auto fitted = Map(Augments().GetAllEquippedAugments(car->userCarId).Exists()
                                  ? Augments().GetAllEquippedAugments(car->userCarId).All()
                                  : std::vector<Shared<UserAugment>>(),
                              [](const auto& augment) { return ToJson(*augment); });
            // The order of fitted and of loose augments depends on how they arrived, which differs
            // between play and a fresh sync. Sorting keeps that from looking like a difference.
            Sort(fitted);
            text += Join(fitted, " ");
        }
        for (const Part type : CarRules::kCarUpgradeTypes) {
            for (const auto& [maker, kinds] : CarUpgradesDatabase::GetAugments(type, 0))
                for (const auto& kind : kinds)
                    if (const auto row = Augments().GetInventoryAugment(kind->id)) {
                        auto loose = row->unequippedAugments;
                        Sort(loose);
                        text += Format("{0}: {1}/{2} {3}\n", kind->displayname, row->equipped, row->total,
                                       Join(loose, " "));
                    }
            text += Format("{0} resources: {1}\n", type, Resources().GetOwnedResources(type));
        }
        return text +
               Format("{0} credits, {1} loose items",
                      Game::UserProfileManager()->GetFusionCreditsForManufacturer(Manufacturer::Halden),
                      Garage().UnequippedCustomisations().size());
    }
    void ExpectSameAfterRestart() {
        // The text must be taken before the restart, while it still shows what the running game
        // worked out by itself.
        const std::string before = Everything();
        Restart();
        EXPECT_EQ(Everything(), before);
    }
};

// ---------------------------------------------------------------- upgrades

TEST_F(GarageAtWork, AnInstantUpgradeGivesThePromisedPP) {
    const Guid id = GiveCar(kCoupe);
    const int32_t before = Garage().CalculateSelectedUserCarPP();
    // The promise is worked out before the upgrade; afterwards the same call would speak of the
    // level after that.
    const int32_t promised = CarDataUtils::CalculateNextUpgradePP(Garage().GetUserCar(id));
    EventLog events;
    Garage().UpgradeCar(id, Part::Engine, 1);
    Settle();
    // An upgrade that takes no time still announces its start before its finish, so listeners to
    // either one get their event.
    EXPECT_EQ(events.Take(), "CashChanged CarUpgradeStarted CarUpgradeFinished");
    // The player starts with 3000 cash, and the first engine level costs 1700, which leaves 1300.
    EXPECT_EQ(Cash(), 3000 - 1700);
    EXPECT_GT(promised, before);
    EXPECT_EQ(Garage().CalculateSelectedUserCarPP(), promised);
}

TEST_F(GarageAtWork, TimedUpgradesFinishInTheFrameOfTheirTime) {
    GiveMoney(100000, 1000);
    const Guid id = GiveCar(kBetterCoupe), sold = GiveCar(kBetterCoupe);
    for (const auto& [car, type] : {std::pair{id, Part::Tyres}, {id, Part::Intake}, {sold, Part::Engine}}) {
        // The car is put at level 3, and the upgrade to level 4 then runs on the clock, so the
        // level still reads 3.
        GiveLevels(car, type, kTimedLevel - 1);
        BuyMissingAndUpgrade(car, type);
        EXPECT_EQ(Level(car, type), kTimedLevel - 1);
    }
    // Sold with its engine upgrade still running. The finish of that upgrade must not turn up
    // among those awaited below.
    Garage().SellCar(Garage().GetUserCar(sold));
    Settle();
    // The running upgrades have to survive a restart, so their timers are picked up from the
    // synced cars and not from the session that began them.
    Restart();

    std::vector<std::pair<Part, DateTime>> finished;
    const auto listening = EventRouter::Global().Subscribe(
        [&](const Value& payload) {
            // The event carries a list whose second entry is the part.
            finished.emplace_back(payload.As<List<Value>>()[1].As<Part>(), Game::ServerUtcDateTime());
        },
        {GameEventCode::UserCar_CarUpgradeFinished});
    const DateTime due = *Garage().GetUserCar(id)->upgradeTyresCompletionTime;
    ASSERT_TRUE(RunUntil([&] { return finished.size() == 2; }));
    EXPECT_EQ(finished[0].first, Part::Tyres);
    // A centre and a tolerance of 0.025 allow 0 to 0.05 seconds after the due time, and nothing
    // before it.
    EXPECT_NEAR((finished[0].second - due).TotalSeconds(), 0.025, 0.025);
    EXPECT_EQ(Level(id, Part::Intake), kTimedLevel);
}

TEST_F(GarageAtWork, TwoUpgradesThatAreDueFinishInOneFrame) {
    const Shared<UserCar> car = MakeCar(kCoupe);
    car->upgradeTyresLevel = car->upgradeIntakeLevel = 1;
    // Both parts get the very same time, so they fall due together.
    car->upgradeTyresCompletionTime = car->upgradeIntakeCompletionTime =
        Game::ServerUtcDateTime().AddSeconds(1);
    Receive({car});
    std::vector<std::pair<Part, int64_t>> finished;
    const auto listening = EventRouter::Global().Subscribe(
        [&](const Value& payload) {
            finished.emplace_back(payload.As<List<Value>>()[1].As<Part>(), Clock::Frame());
        },
        {GameEventCode::UserCar_CarUpgradeFinished});
    Run(2);
    ASSERT_EQ(finished.size(), 2u);
    // The pair takes its frame from the second entry, so one comparison checks that the intake
    // came first and that both finished in the same frame.
    EXPECT_EQ(finished[0], std::pair(Part::Intake, finished[1].second));
}

TEST_F(GarageAtWork, SkippingTakesGoldAndGivesTheLevelAtOnce) {
    GiveMoney(100000, 1000);
    const Guid id = GiveCar(kBetterCoupe);
    GiveLevels(id, Part::Engine, kTimedLevel - 1);
    BuyMissingAndUpgrade(id, Part::Engine);
    // Balance and price are noted before the skip, because the skip changes the balance and ends
    // the wait that was paid for.
    const int32_t gold = Gold(), price = *CostToSkipDatabase::Get()->TryGetCurrentSkipGoldCost(55);

    EventLog events;
    Garage().SkipUpgradeTime(id, Part::Engine, nullptr, kTimedLevel, price);
    Settle();
    // A skip is announced as such and then also as a finish, so whoever waits for the finish
    // needn't know about skipping.
    EXPECT_EQ(events.Take(), "GoldChanged CarUpgradeSkipped CarUpgradeFinished");
    EXPECT_EQ(Gold(), gold - price);
    EXPECT_EQ(Level(id, Part::Engine), kTimedLevel);
    ExpectSameAfterRestart();
}

TEST_F(GarageAtWork, WhatCanBeUpgraded) {
    const Shared<UserCar> car = MakeCar(kBetterCoupe);
    const CarData& model = *CarDatabase::GetByModel(kBetterCoupe);
    const auto cheapest = UserCarManager::GetUserCarCheapestUpgrade(car);
    EXPECT_TRUE(cheapest.isAffordable && UserCarManager::CanUpgradeUserCar(car, cheapest.cash));
    // One unit of cash less than the cheapest price must already be refused.
    EXPECT_FALSE(UserCarManager::CanUpgradeUserCar(car, cheapest.cash - 1));

    int32_t gold = 0;
    const auto needs = Resources().GetUpgradeNeeds(model, Part::Engine, kTimedLevel);
    for (const ResourceNeed& need : needs) gold += need.GoldForMissing();
    ASSERT_GT(gold, 0);
    // Leaves the player one gold short. With 30 gold and a need of 100, for example, 69 are added,
    // which makes 99.
    GiveMoney(0, gold - 1 - Gold());
    EXPECT_FALSE(UserCarManager::CanHaveAllUpgradeResources(model, Part::Engine, kTimedLevel));
    GiveMoney(0, 1);
    EXPECT_TRUE(UserCarManager::CanHaveAllUpgradeResources(model, Part::Engine, kTimedLevel));
    // Enough gold is no help for a resource that can't be bought. The change is made on the
    // database's own record, so the database is told to forget its contents at the end, or later
    // tests would meet it.
    needs[0].resource->purchasable = false;
    EXPECT_FALSE(UserCarManager::CanHaveAllUpgradeResources(model, Part::Engine, kTimedLevel));
    CarUpgradesDatabase::Forget();
}

// ---------------------------------------------------------------- trades

TEST_F(GarageAtWork, BuyingSwappingAndSelling) {
    const Guid first = GiveCar(kTombo);
    const CarData& model = *CarDatabase::GetByModel(kCoupe);
    EventLog events;
    Guid bought;
    // The new car's id is known once the purchase has been answered, so it is taken from the
    // callback and used after Settle.
    Garage().BuyCar(model, Currency::Type::Cash,
                    [&](const Shared<UserCar>& car) { bought = car->userCarId; });
    Settle();
    EXPECT_EQ(events.Take(), "CashChanged CarAdded");
    EXPECT_EQ(Cash(), 3000 - model.Cost);

    // The new car moves to the first place and the old one to the second. The selection belongs to
    // the place, so the selected car changes although nobody selected one.
    Garage().ChangeGarageSlot(bought, first);
    Settle();
    EXPECT_EQ(events.Take(), "GarageSlotChanged SelectedCarChanged");
    EXPECT_EQ(Garage().SelectedUserCar()->userCarId, bought) << "the selection stays on its place";

    GiveLevels(bought, Part::Engine, 2);
    const auto kind = GiveAugment(Part::Engine, 1);
    Augments().EquipAugment(bought, *Augments().GetInventoryAugment(kind->id), 0);
    // After the swap the first car stands on place 1, so the car to be sold is no longer the
    // selected one.
    Garage().SetSelectedUserCar(1);
    Settle();
    // Worked out after the upgrades and the fitting have settled, so that just the sale can change
    // the balance from here.
    const int32_t expected = Cash() + model.SaleCost + 510 + 1450;
    // Throws away the events of the preparation.
    events.Take();
    Garage().SellCar(Garage().GetUserCar(bought));
    Settle();
    EXPECT_EQ(events.Take(), "CashChanged CarRemoved AugmentsUnequippedBySell CarSold");
    EXPECT_EQ(Cash(), expected);
    EXPECT_EQ(Garage().SelectedUserCar()->userCarId, first);
    // A sale hands the fitted augment back to the inventory instead of taking it along.
    EXPECT_EQ(Augments().GetInventoryAugment(kind->id)->equipped, 0);
    // The car that is left is the last of its class and tier, and such a car has to stay.
    EXPECT_FALSE(Garage().CanSellUserCarInTier(CarClass::Road, 1));
    ExpectSameAfterRestart();
}

// ---------------------------------------------------------------- fusion

TEST_F(GarageAtWork, FodderLeavesOutWhatMustStay) {
    const Shared<CarData> lonely = CarDatabase::GetAllByCarClass(CarClass::Italy).First(),
                          higher = CarDatabase::GetAllByTier(2).First();
    // The lonely car must share the target's tier. Otherwise the tier, and not its being alone,
    // would keep it out.
    ASSERT_EQ(lonely->Tier, 1);
    const UserCarManager::Cars cars{MakeCar(kCoupe),
                                    MakeCar(kBetterCoupe),
                                    MakeCar(kTombo),
                                    MakeCar(kTombo),
                                    MakeCar(kTombo),
                                    MakeCar(kTombo),
                                    MakeCar(""),
                                    MakeCar(lonely->ModelName),
                                    MakeCar(higher->ModelName),
                                    MakeCar(higher->ModelName)};
    // With places equal to positions in the list, the text of places below reads directly as
    // positions.
    for (int i = 0; i < cars.Count(); ++i) cars[i]->garageSlot = i;
    // Three of the four equal cars are barred, each for its own reason: one is locked, one is in a
    // fusion, one has an upgrade running. The free one at position 2 shows that the model itself
    // is fine.
    cars[3]->fusionLocked = true;
    cars[4]->fusionCompletionTime = cars[5]->upgradeBoostCompletionTime =
        Game::ServerUtcDateTime().AddSeconds(60);
    Receive(cars);

    const auto slots = [](const UserCarManager::Cars& fodder) {
        return Join(Map(fodder, &UserCar::garageSlot));
    };
    // Car 2 comes before car 1. The two cars of the higher tier are missing although there is a
    // second of their kind, so it is their tier that keeps them out.
    EXPECT_EQ(slots(Garage().GetFusionFodderCars(cars[0])), "21") << "the cheapest first";
    EXPECT_EQ(slots(Garage().GetFusionFodderCars(cars[0], CarClass::None, Manufacturer::Halden)), "1");
    // The last argument lets the lonely car back into the list, so it can be shown even though it
    // isn't usual fodder.
    EXPECT_TRUE(Garage().GetFusionFodderCars(cars[0], CarFilters(), true).Contains(cars[7]));
    EXPECT_TRUE(Garage().CanFuseUserCar(cars[0]));
    EXPECT_FALSE(Garage().CanFuseUserCar(MakeCar("Halden_Coupe_3_Star")));
}

TEST_F(GarageAtWork, AFusionUsesUpItsFeedersAndWaitsForItsReveal) {
    // Made before the restart, so that the game comes up with the recorder already in place.
    const RecordedAnalytics analytics;
    Restart();
    auto [target, feeders] = PrepareFusion();
    GiveLevels(target, Part::Tyres, 1);
    // A feeder with levels and an augment shows what is lost in a fusion, while the target's tyre
    // level shows what is kept.
    GiveLevels(feeders[0]->userCarId, Part::Engine, 2);
    const auto kind = GiveAugment(Part::Engine, 2);
    Augments().EquipAugment(feeders[0]->userCarId, *Augments().GetInventoryAugment(kind->id), 0);
    Settle();

    EventLog events;
    bool isFused = false;
    Garage().FuseCar(Garage().GetUserCar(target), feeders, [&] { isFused = true; });
    Settle();
    EXPECT_TRUE(isFused);
    // The feeders are gone before the fusion is announced, so a listener to CarFused already sees
    // the garage without them.
    EXPECT_EQ(events.Take(), "CarRemoved CarRemoved RemoveFusionFeederCarAugments CarFused");
    EXPECT_EQ(analytics.Last("Fuse.Start").Text("FuseCreditsBal"), "60") << "before the fusion";
    EXPECT_EQ(Garage().NumUserCars(), 1);
    // The car has its new model at once, though the waiting time is still running; what waits is
    // the reveal.
    EXPECT_EQ(Garage().SelectedUserCarData()->ModelName, kBetterCoupe);
    EXPECT_EQ(Level(target, Part::Tyres), 1);
    // Unlike a sale, a fusion uses up the augments of its feeders.
    EXPECT_FALSE(Augments().GetInventoryAugment(kind->id));
    // Of the 60 credits given for the fusion, 50 are spent.
    EXPECT_EQ(Game::UserProfileManager()->GetFusionCreditsForManufacturer(Manufacturer::Halden), 10);
    EXPECT_FALSE(Garage().HasPendingFusionCompleteCars());
    // Ids are stored with a comma after each one, the last included.
    EXPECT_EQ(VantorPlayerPrefs::GetString("PendingFusionCars"), target.ToString() + ",");

    Later(301);
    // One entry that is no id, one of a car the player doesn't have, and the real one. After the
    // restart the first two must be gone without taking the third along.
    VantorPlayerPrefs::SetString("PendingFusionCars", Format("nonsense,{0},{1},", Guid::Random(), target));
    ExpectSameAfterRestart();
    EXPECT_EQ(Garage().GetPendingFusionCompleteCar(), Garage().GetUserCar(target));
    EXPECT_EQ(VantorPlayerPrefs::GetString("PendingFusionCars"), target.ToString() + ",");
}

TEST_F(GarageAtWork, RevealsAreOrderedAndEndWithASkipOrASale) {
    const Guid slow = GiveCar(kBetterCoupe), quick = GiveCar(kCoupe), sold = GiveCar(kTombo);
    for (const Guid& car : {slow, quick, sold}) Garage().DebugNetworkFuseCar(car);
    Settle();
    const auto pending = [] { return Map(Garage().PendingFusionUserCars(), &UserCar::userCarId); };
    // The order is not the one in which the fusions were begun, as the slow car was the first of
    // them.
    EXPECT_EQ(pending(), (std::vector{quick, sold, slow}));

    Garage().SellCar(Garage().GetUserCar(sold));
    bool isSkipped = false;
    // The first skip gets a response without content. It must not count as done, or the callback
    // would reveal a car that is still waiting.
    Script("api/game/garage/skipfusiontime", 200);
    Garage().SkipFuseCar(Garage().GetUserCar(quick), [&] { isSkipped = true; });
    Settle();
    EXPECT_FALSE(isSkipped) << "an empty response is no success";
    // The prepared response is used up, so the same call now reaches the backend and goes through.
    Garage().SkipFuseCar(Garage().GetUserCar(quick), [&] { isSkipped = true; });
    Settle();
    EXPECT_TRUE(isSkipped);
    EXPECT_LT(Gold(), 30);
    // The skipped car and the sold one have both left the list, each in its own way.
    EXPECT_EQ(pending(), std::vector{slow});
}

// ---------------------------------------------------------------- looks

TEST_F(GarageAtWork, ALooseCopyIsFreeAndTheRestIsPaid) {
    const Guid id = GiveCar(kCoupe);
    const auto options = Game::CarCustomisations().GetAvailableOptions(Garage().GetUserCar(id));
    // Items without a cash price are left out, as they couldn't show whether cash was taken.
    const auto forCash = [](const auto& item) { return item->Purchasable() && item->CashCost() > 0; };
    CarCustomisationRecords look(*options);
    EventLog events;
    Paths();
    Garage().BuyCustomisations(id, look);
    // The events are read without waiting first, so the change has to be announced within the call
    // itself.
    EXPECT_EQ(events.Take(), "CarCustomisationsChanged") << "the factory look needs no request";

    look.m_decal = Filter(options->m_decals, forCash).front();
    look.m_body_paint = Filter(Game::CarCustomisationDatabase()->CarPaintsTable().SelectByCustomisationSet(
                                   options->m_customisation_set->CustomisationSet()),
                               forCash)
                            .front();
    // The player now owns one loose copy of the decal but none of the paint.
    Garage().DebugAddUnequippedCustomisation(look.m_decal->Key());
    Settle();
    EXPECT_TRUE(Garage().HasUnequippedCustomisationApplicableToUserCar(Garage().GetUserCar(id)));
    Garage().BuyCustomisations(id, look);
    Settle();
    // Only the paint is paid for. The decal also has a cash price, so a charge for it would show
    // here.
    EXPECT_EQ(Cash(), 3000 - look.m_body_paint->CashCost());
    // The loose copy is used up by fitting it and can't pay for a second car.
    EXPECT_TRUE(Garage().UnequippedCustomisations().empty());
    EXPECT_TRUE(Garage().GetUserCar(id)->customisationsDecal.Contains(look.m_decal->Key()));
    ExpectSameAfterRestart();
}

// ---------------------------------------------------------------- augments and resources

TEST_F(GarageAtWork, AugmentsAreFittedMovedRemovedAndSold) {
    const Guid first = GiveCar(kCoupe), second = GiveCar(kTombo);
    for (const Guid& car : {first, second}) GiveLevels(car, Part::Engine, 2);
    GiveAugment(Part::Engine, 1);
    // Two of the same kind are given, so that one can be fitted while the other stays loose.
    const auto kind = GiveAugment(Part::Engine, 1);
    // Fitted and total, such as "1/2"; a kind without a row in the inventory reads "gone".
    const auto counts = [&] {
        const auto row = Augments().GetInventoryAugment(kind->id);
        return row ? Format("{0}/{1}", row->equipped, row->total) : "gone";
    };
    const int32_t pp = Garage().CalculateSelectedUserCarPP();
    EXPECT_FALSE(Augments().ExistValidAugment(Part::Engine, Manufacturer::Halden, {4, 5}));

    EventLog events;
    Augments().EquipAugment(first, *Augments().GetInventoryAugment(kind->id), 0);
    Settle();
    EXPECT_EQ(counts(), "1/2");
    EXPECT_EQ(Garage().CalculateSelectedUserCarPP(), pp + kind->pp);

    // Sells what is loose, which is just the second copy; the fitted one is not on that list.
    Augments().SellAugments(kind->id, Augments().GetInventoryAugment(kind->id)->unequippedAugments);
    Settle();
    EXPECT_EQ(counts(), "1/1");
    EXPECT_EQ(Cash(), 3000 + kind->cashsellprice);
    EXPECT_FALSE(Augments().ExistValidAugment(Part::Engine, Manufacturer::Halden, {}))
        << "the only one is on this car";

    // The move is a single call, and the counts stay the same because the augment is fitted before
    // and after.
    Augments().TransferAugment(second, Augments().GetUserAugment(first, Part::Engine, kind->id), 0);
    Settle();
    EXPECT_EQ(counts(), "1/1");
    EXPECT_EQ(Augments().GetNumEquippedAugments(second), 1);
    // The same augment now sits on the other car, so for the selected one it has become a choice
    // again.
    EXPECT_TRUE(Augments().ExistValidAugment(Part::Engine, Manufacturer::Halden, {1}));

    // It has to come off first, since what is sold is taken from the loose ones.
    Augments().UnequipAllAugments(second);
    Settle();
    Augments().SellAugments(kind->id, Augments().GetInventoryAugment(kind->id)->unequippedAugments);
    Settle();
    EXPECT_EQ(counts(), "gone");
    // The log has been running since the first fitting. The move appears in it as a removal
    // followed by a fitting.
    EXPECT_EQ(events.Take(),
              "AugmentEquipped CashChanged AugmentsSold AugmentUnequipped AugmentEquipped AugmentUnequipped "
              "CashChanged AugmentsSold");
    EXPECT_EQ(UserAugmentsManager::BuildUpgradeAugmentsDataAnalyticsName(*kind), "Engine_Common");
}

TEST_F(GarageAtWork, AnUnknownResourceTakesItsAmountAlong) {
    const auto plug = CarUpgradesDatabase::GetResource("Spark Plug");
    // An id that belongs to no resource is dropped together with the amount at the same position.
    // If just the id went, the plug would get 5 instead of 2.
    Resources().BuyResources({Guid(), plug->id}, {5, 2});
    Settle();
    EXPECT_EQ(Resources().GetResourceAmount(plug->id), 2);
    // Gold is taken for the two plugs alone, from the 30 the player starts with.
    EXPECT_EQ(Gold(), 30 - 2 * plug->goldprice);

    const auto none = Make<UserResource>();
    none->resourceId = plug->id;
    EventLog events;
    // The same message is sent twice: the first one is announced twice, the repeat once.
    for (const char* expected : {"ResourceChanged ResourceChanged", "ResourceChanged"}) {
        EventRouter::Route(GameEventCode::Network_ReceivedUserResource, none);
        EXPECT_EQ(events.Take(), expected);
    }
}

TEST_F(GarageAtWork, TheResourceShopSellsItsOfferAndFetchesTheNext) {
    ResourceShopManager& shop = *Game::ResourceShopManager();
    // Kept as a copy, because the shop replaces its current item further down and the two are
    // compared.
    const ResourceShopData offer = *shop.CurrentResourceShopItem();
    ASSERT_TRUE(shop.IsResourceShopItemAvailable() && shop.ShowNewResourceNotification());
    shop.NetworkBuyResourceShopItem(offer.resourceId, offer.price, 0, 2);
    Settle();
    EXPECT_EQ(Resources().GetResourceAmount(offer.resourceId), 2);
    EXPECT_EQ(shop.CurrentResourceShopItem()->amountPurchased, 2);

    // A bare screen is enough, as the shop goes by the name of what was opened.
    const Ref<VantorScreenBase> screen = Node::Make("Screen")->Add<VantorScreenBase>();
    screen->SetName(OverlayNames::ShopResourcesOverlay);
    EventRouter::Route(VantorUIEventCode::OverlayOpened, screen);
    EXPECT_FALSE(shop.ShowNewResourceNotification());
    // The stored date must lie on a full hour, in the twelve-hour form, whichever half of the day
    // the test runs in.
    EXPECT_TRUE(VantorPlayerPrefs::GetString("ResourceShopLastResourceDate").ends_with(":00:00 AM") ||
                VantorPlayerPrefs::GetString("ResourceShopLastResourceDate").ends_with(":00:00 PM"));

    screen->SetName(ScreenNames::SplashScreen);
    EventRouter::Route(VantorUIEventCode::ScreenHasTransitionedOut, screen);
    // The first fetch after the offer has run out is made to fail, so the shop has to try again by
    // itself.
    Script("api/game/resourceshop", 404);
    Later(4 * 3600);
    const double start = Clock::RealTime();
    EXPECT_TRUE(RunUntil([&] { return shop.IsResourceShopItemAvailable(); }));
    // The longer wait proves that the retry was held back; a shop that asked again at once would
    // be done well before.
    EXPECT_GT(Clock::RealTime() - start, 60) << "a failure doubles the pause";
    EXPECT_NE(shop.CurrentResourceShopItem()->resourceId, offer.resourceId);
    EXPECT_TRUE(shop.ShowNewResourceNotification());
    // The screen was made by the test outside the game's own flow, so the test takes it away.
    DestroyNow(screen->GetNode());
}

// ---------------------------------------------------------------- the daily gift

TEST_F(GarageAtWork, OneGiftADayThroughTheCalendar) {
    DailyRewardManager& gifts = *Game::DailyRewardManager();
    int unlocks = 0;
    const auto listening =
        EventRouter::Global().Subscribe([&] { ++unlocks; }, {GameUIEventCode::TopBar_Unlock});
    EXPECT_EQ(gifts.GetNextPrizeFocus().numDaysAway, 6);
    gifts.ClaimDailyReward();
    Settle();
    EXPECT_EQ(Cash(), 4500);
    EXPECT_FALSE(gifts.IsRewardAvailable());

    // A second claim on the same day gives nothing, but it must still release the top bar exactly
    // once, or the bar would stay locked.
    unlocks = 0;
    gifts.ClaimDailyReward();
    Settle();
    EXPECT_EQ(gifts.TotalRewardsClaimed(), 1);
    EXPECT_EQ(unlocks, 1);

    const int days = gifts.DailyRewardConfig()->consecutiveDays.Count();
    Later(86400);
    // Starts at 1 because the first day's gift has already been taken.
    for (int day = 1; day < days; ++day) {
        ASSERT_TRUE(gifts.IsRewardAvailable()) << day;
        gifts.ClaimDailyReward();
        // Unlocking the next gift by hand saves a day's wait in each round.
        gifts.DebugUnlockNextDailyReward();
        Settle();
    }
    EXPECT_EQ(gifts.DailyRewardConfig()->configStartDay, days) << "the next calendar came with the last gift";
    // The test gives no car itself, so both come from the calendar.
    EXPECT_EQ(Garage().NumUserCars(), 2);
    ExpectSameAfterRestart();
}

// ---------------------------------------------------------------- everything at once

TEST_F(GarageAtWork, AfterAnyChainOfActionsTheGameEqualsAFreshSync) {
    GiveMoney(5'000'000, 50'000);
    Game::UserProfileManager()->DebugNetworkAdjustFusionCredits(Manufacturer::Halden, 5000);
    for (int i = 0; i < 4; ++i) GiveLevels(GiveCar(kBetterCoupe), Part::Engine, 2);
    // A fixed seed makes the chain the same in each run, so a failure can be repeated.
    Random dice(7);
    const auto pick = [&](const auto& list) {
        // The upper bound of the dice may come up: with four entries, 1.0 would give index 4,
        // which is cut to 3. The list must not be empty, as the index would then be -1.
        return list[std::min<int>(int(dice.Range(0.0f, 1.0f) * float(std::ssize(list))),
                                  int(std::ssize(list)) - 1)];
    };

    EventLog events;
    std::string happened;
    for (int step = 0; step < 150; ++step) {
        // Both picks may fall on the same car. Pointless or refused actions are part of the chain
        // and must not upset the state either.
        const Shared<UserCar> car = pick(Garage().UserCars().All()), other = pick(Garage().UserCars().All());
        const Guid id = car->userCarId;
        const Part type = pick(std::array{Part::Engine, Part::Tyres});
        const auto fitted = Augments().GetEquippedAugments(other->userCarId, Part::Engine);
        // Built anew in each step, because the actions refer to the cars and the part picked for
        // this step.
        const std::vector<std::function<void()>> actions{
            [&] { Garage().BuyCar(*CarDatabase::GetByModel(kCoupe), Currency::Type::Cash); },
            [&] { GiveLevels(GiveCar(kBetterCoupe), Part::Engine, 2); },
            [&] { Garage().SellCar(car); },
            [&] { Garage().ChangeGarageSlot(id, other->userCarId); },
            [&] { BuyMissingAndUpgrade(id, type); },
            [&] { BuyMissingAndUpgrade(id, Part::Engine); },
            [&] { Garage().SkipUpgradeTime(id, Part::Engine, nullptr, 0, 0); },
            [&] { Garage().LockCar(car, step % 4 == 0); },
            [&] { Garage().FuseCar(car, {other}); },
            [&] { Garage().SkipFuseCar(car); },
            [&] {
                // The augment is given and fitted in one action, its number running through 1, 2
                // and 3 with the step.
                Augments().EquipAugment(
                    id, *Augments().GetInventoryAugment(GiveAugment(Part::Engine, 1 + step % 3)->id), 0);
            },
            [&] { fitted.IsEmpty() ? void() : Augments().TransferAugment(id, fitted.First(), 0); },
            [&] { fitted.IsEmpty() ? void() : Augments().UnequipAugment(fitted.First()); },
            [&] { Later(100); },
        };
        pick(actions)();
        // Settling before the next pick means that it chooses from the cars that are really there.
        Settle();
        happened += events.Take() + " ";
    }
    // Without this check, a chain whose actions were mostly refused would pass the final
    // comparison and prove little.
    for (const char* event :
         {"CarSold", "CarFused", "CarUpgradeFinished", "AugmentEquipped", "AugmentUnequipped"})
        EXPECT_NE(happened.find(event), std::string::npos) << "the chain never got to " << event;
    // Leaves time for upgrades and fusions that are still running, so their ends are compared as
    // well.
    Later(3600);
    ExpectSameAfterRestart();
}

TEST_F(GarageAtWork, TheCarsPageUpgradesAndFuses) {
    const Guid id = GiveCar(kCoupe);
    const OpenDeveloperPage page("Cars");
    OpenDeveloperPage::Press(Format("0 - {0} Halden Coupe 1* (T1) HERO SELECTED", id));
    // Each button needs the state the one before has left, so the order counts and each press is
    // settled.
    for (const char* button : {"Upgrade to max", "Fuse 2*", "Reduce Fusion Time", "Skip Fusion"}) {
        OpenDeveloperPage::Press(button);
        Settle();
    }
    EXPECT_EQ(Level(id, Part::Tyres), 3);
    // The page offers the next fusion, so it has noticed that the car now has its second star.
    EXPECT_TRUE(OpenDeveloperPage::Shows("Fuse 3*"));

    // The second request follows without settling, while the first is still under way. It must be
    // turned down with one line in the log.
    Garage().DebugNetworkDegradeCar(id, Part::Tyres);
    Garage().DebugNetworkUpgradeCar(id, Part::Engine);
    EXPECT_EQ(LinesWith("already in progress"), 1);
}

TEST_F(GarageAtWork, InventoryBenchmark) {
    // Runs on request only, as it prints times and checks nothing.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Receive(ManyCars(300));
    const auto augments = List<Shared<UserAugment>>::New();
    const auto resources = List<Shared<UserResource>>::New();
    for (int i = 0; i < 500; ++i) {
        const Part type = CarRules::kCarUpgradeTypes[i % 6];
        augments.Add(Make<UserAugment>());
        // Six parts and five kinds go round together, so the pairs repeat after 30 rounds: number
        // 37 is part 1 with kind 2, like number 7.
        augments.Last()->augmentId = CarUpgradesDatabase::GetAugments(type, Manufacturer::None)[i % 5]->id;
        // The first 300 augments are fitted, one to a car, and 300 resources come along; the other
        // 200 augments stay loose.
        if (i < 300) {
            augments.Last()->userCarId = Garage().UserCars()[i]->userCarId;
            resources.Add(Make<UserResource>());
            resources.Last()->resourceId =
                (*CarUpgradesDatabase::Resources().Find(type))[Manufacturer::None][i % 5]->id;
            resources.Last()->amount = 1;
        }
    }
    // The messages are built beforehand, so the time covers taking them in and not making them.
    std::printf("take in 500 augments and 300 resources %8.2f ms   (aim: under 2 ms)\n", Measure([&] {
                    EventRouter::Route(GameEventCode::Network_ReceivedUserAugments, augments);
                    EventRouter::Route(GameEventCode::Network_ReceivedUserResources, resources);
                }));
    const Shared<UserCar> target = MakeCar(CarDatabase::GetAllByTier(6).First()->ModelName);
    std::printf("list the fodder among 300 cars %8.2f ms   (aim: under 2 ms)\n",
                Measure([&] { Garage().GetFusionFodderCars(target); }));
}

}  // namespace
}  // namespace torvex::game
