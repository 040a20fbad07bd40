// What the account's and the garage's endpoints refuse. A refusal changes nothing.
#include "backend/client.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;
using Part = CarUpgradeType;

// Names of the two balances, used both as stats for DebugChangeValue and as currencies for BuyCar.
constexpr const char *kCash = "hardCurrency2", *kGold = "hardCurrency1";

// Gives each test the same garage and the means to check a refusal: State writes down what the
// player owns, and ExpectRefused compares it before and after a request.
class Economy : public testing::Test {
protected:
    // A player with three cars, whose first has one open slot, and somebody else with a car and an augment.
    void SetUp() override {
        // The other player comes first, so that after the second LogIn all requests act for the
        // player under test.
        client.LogIn("ffffffffffffffffffffffffffffffff");
        foreignCar = GiveCar("Halden_Coupe_1_Star");
        foreignAugment = GiveAugment(1);
        client.LogIn();
        car = GiveCar("Halden_Coupe_1_Star");
        feeder = GiveCar("Halden_Coupe_2_Star");
        weakFeeder = GiveCar("Mirasaki_Tombo_1_Star");
        // Two upgrades open slot 0 and leave no timer running. The tests of augments and upgrades
        // rely on both.
        for (int i = 0; i < 2; ++i) client.Ask(Api::DebugUpgradeCar, {car, Part::Engine});
    }

    // Returns the id of the owned car, which differs from the Guid of its model. The model has to
    // exist, as the lookup isn't checked.
    Guid GiveCar(const std::string& model) {
        return client.Ask(Api::DebugBuyCar, {CarDatabase::GetByModel(model)->Guid})->userCar->userCarId;
    }
    // Takes the first kind of engine augment in the category, so the maker must have at least one
    // there. The id returned is that of the owned augment.
    Guid GiveAugment(int32_t category, Manufacturer maker = Manufacturer::None) {
        const Guid kind = CarUpgradesDatabase::GetAugments(Part::Engine, category)[maker].First()->id;
        return client.Ask(Api::DebugAddAugment, {kind})->userAugment->userAugmentId;
    }
    // Copies chosen fields out of the sync, as the rest may change without any request. Whatever
    // else a refused request could alter has to be added here, or ExpectRefused won't notice it.
    std::string State() {
        const auto sync = client.Ask(Api::Sync);
        SyncResponse owned;
        owned.user = sync->user;
        owned.userCars = sync->userCars;
        owned.userAugments = sync->userAugments;
        owned.userResources = sync->userResources;
        owned.userTiers = sync->userTiers;
        owned.fusionCredits = sync->fusionCredits;
        owned.unequippedCustomisations = sync->unequippedCustomisations;
        owned.dailyGift = sync->dailyGift;
        return ToJson(owned) + std::to_string(sync->fuel->remaining);
    }

    // The type_identity_t keeps the request out of type deduction, so Q comes from the endpoint
    // and callers can pass a braced list. The reason only has to occur somewhere in the body. A
    // status of 500 fails, as it would be an error and not a refusal.
    template <class Q, class T>
    void ExpectRefused(const char* reason, const Endpoint<Q, T>& endpoint,
                       const std::type_identity_t<Q>& request) {
        const std::string before = State();
        const auto reply = client.Send(endpoint, request);
        EXPECT_TRUE(reply.status >= 400 && reply.status <= 409) << endpoint.path << ": " << reason;
        EXPECT_NE(reply.body.find(reason), std::string::npos) << endpoint.path << ": " << reply.body;
        EXPECT_EQ(State(), before) << endpoint.path << ": " << reason;
    }
    // The same request with a new nonce.
    template <class Q, class T>
    void ExpectOnlyOnce(const char* reason, const Endpoint<Q, T>& endpoint,
                        const std::type_identity_t<Q>& request) {
        // This first request has to succeed. ExpectRefused takes its State afterwards, so the
        // repeat is measured against the changed garage.
        client.Ask(endpoint, request);
        ExpectRefused(reason, endpoint, request);
    }

    Client client;
    // The feeder alone is enough to fuse the car, while weakFeeder alone brings too few fusion
    // points.
    Guid car, feeder, weakFeeder, foreignCar, foreignAugment;
};

TEST_F(Economy, NothingOfAnotherPlayerCanBeUsed) {
    const char* reason = "isn't yours";
    const Guid augment = GiveAugment(1);
    ExpectRefused(reason, Api::SellCar, {foreignCar});
    ExpectRefused(reason, Api::UpgradeCar, {foreignCar});
    ExpectRefused(reason, Api::SkipUpgradeTime, {foreignCar});
    ExpectRefused(reason, Api::ClaimFreeCarUpgrade, {foreignCar});
    ExpectRefused(reason, Api::FuseCar, {foreignCar, {feeder}});
    // The player's own feeder comes first in the list, so a fusion that took cars one by one would
    // lose it before the refusal.
    ExpectRefused(reason, Api::FuseCar, {car, {feeder, foreignCar}});
    ExpectRefused(reason, Api::SkipFusionTime, {foreignCar});
    ExpectRefused(reason, Api::ChangeFusionLock, {foreignCar, true});
    ExpectRefused(reason, Api::BuyCustomisations, {foreignCar});
    // An unknown customisation gets the same answer as one that belongs to somebody else.
    ExpectRefused(reason, Api::BuyCustomisations, {car, {}, {}, {}, {Guid::Random()}});
    ExpectRefused(reason, Api::EquipAugment, {foreignCar, augment});
    ExpectRefused(reason, Api::EquipAugment, {car, foreignAugment});
    ExpectRefused(reason, Api::SwapAugment, {car, foreignAugment});
    ExpectRefused(reason, Api::UnequipAugment, {car, foreignAugment});
    ExpectRefused(reason, Api::UnequipAllAugments, {foreignCar});
    // A sale is all or nothing: the player's own augment must still be there afterwards.
    ExpectRefused(reason, Api::SellAugments, {{augment, foreignAugment}});
}

TEST_F(Economy, TheFirstCarIsGivenOnceAndOnlyFromTheAffordableOnes) {
    const auto claim = [](const char* model) { return CarDatabase::GetByModel(model)->Guid; };
    const char* reason = "no starter car";
    ExpectRefused(reason, Api::ClaimFreeStarterCar, {claim("Larkspur_Swallowtail_1_Star")});  // too expensive
    ExpectRefused(reason, Api::ClaimFreeStarterCar, {claim("Halden_Coupe_2_Star")});  // not in the shop
    ExpectRefused(reason, Api::ClaimFreeStarterCar, {claim("Wisp_Lantern_1_Star")});  // costs gold
    ExpectOnlyOnce("claimed already", Api::ClaimFreeStarterCar, {claim("Halden_Coupe_1_Star")});
    // Taken after the claim, so the comparison shows that the new car and everything else in State
    // survive a restart.
    const std::string garage = State();
    client.Restart();
    EXPECT_EQ(State(), garage);
}

// Stars cost other cars, so they never make one worth less. No sale pays more than the car has cost.
TEST(CarSales, EveryCarIsWorthAPartOfItsPriceInCash) {
    constexpr int32_t kCashPerGold = 120;  // in the store
    int sold = 0;
    for (const Shared<CarData>& car : CarDatabase::All()) {
        if (!car->Sellable) continue;
        SCOPED_TRACE(car->ModelName);
        ++sold;
        EXPECT_GT(car->SaleCost, 0);
        // A car for 100 gold counts as 12000 cash, so it must sell for more than 6000 and less
        // than 12000. Cars without a price skip these bounds.
        if (const int32_t price = std::max(car->Cost, car->GoldCost * kCashPerGold); price > 0) {
            EXPECT_LT(car->SaleCost, price);
            EXPECT_GT(car->SaleCost, price / 2);
        }
        // The next star has to sell for more than this one. The last star has no successor, and
        // the lookup then gives null.
        if (const auto next = CarDatabase::GetByGUID(car->FuseNextCarId))
            EXPECT_GT(next->SaleCost, car->SaleCost);
    }
    // Keeps the test from passing on a list that is empty or has hardly any cars to sell.
    EXPECT_GT(sold, 100);
}

TEST_F(Economy, MoneyStopsAtTheLargestNumberThatTheGameReads) {
    constexpr int32_t kMost = std::numeric_limits<int32_t>::max();
    // From 5000 cash this adds kMost - 5010 and so ends at kMost - 10. The sale brings more than
    // 10 and would overflow an int32_t if it were simply added.
    client.Ask(Api::DebugChangeValue, {kCash, kMost - 10 - client.Ask(Api::Sync)->user->cash()});
    client.Ask(Api::SellCar, {weakFeeder});
    EXPECT_EQ(client.Ask(Api::Sync)->user->cash(), kMost);
}

TEST_F(Economy, WithoutMoneyNothingIsBought) {
    const Guid plug = CarUpgradesDatabase::GetResource("Spark Plug")->id;
    client.Ask(Api::DebugChangeValue, {kCash, -3000});
    // This takes all the gold there is: DeveloperRequestsAreCheckedAndNeedDeveloperMode shows that
    // -31 is refused.
    client.Ask(Api::DebugChangeValue, {kGold, -30});
    // Leaves room in the tank, so that it is the money that TopUpFuel and RefillFuel lack.
    client.Ask(Api::DebugSetFuel, {9});
    // Starts a fusion, as SkipFusionTime would otherwise be refused for having nothing to skip.
    client.Ask(Api::DebugFuseCar, {weakFeeder});
    // Unlike the two upgrades in SetUp, four leave a timer running on the engine, which
    // SkipUpgradeTime needs below.
    for (int i = 0; i < 4; ++i) client.Ask(Api::DebugUpgradeCar, {feeder, Part::Engine});
    const auto offer = client.Ask(Api::GetResourceShop)->resourceShopData;

    const char* reason = "Not enough";
    ExpectRefused(reason, Api::BuyCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid, kCash});
    ExpectRefused(reason, Api::UpgradeCar, {car, Part::Tyres});
    ExpectRefused(reason, Api::SkipUpgradeTime, {feeder, Part::Engine});
    ExpectRefused(reason, Api::SkipFusionTime, {weakFeeder});
    ExpectRefused(reason, Api::BuyCustomisations, {car, {"Halden_Coupe_Decal_Stripe_Jet"}});
    ExpectRefused(reason, Api::BuyResource, {plug, 1});
    ExpectRefused(reason, Api::BuyResources, {{plug}, {1}});
    // The price goes back as it was offered, since another one would be refused before the money
    // is looked at.
    ExpectRefused(reason, Api::BuyFromResourceShop, {offer->resourceId, offer->price, 0, 1});
    ExpectRefused(reason, Api::TopUpFuel, {});
    ExpectRefused(reason, Api::RefillFuel, {});

    client.Later(24 * 3600);  // a wait that ends before the request arrives
    client.LogIn();
    // Both timers have run out by now, so skipping succeeds without money and returns the idle
    // car.
    EXPECT_FALSE(client.Ask(Api::SkipUpgradeTime, {feeder, Part::Engine})->userCar->anyUpgradeTimerActive());
    EXPECT_FALSE(client.Ask(Api::SkipFusionTime, {weakFeeder})->userCar->fusionCompletionTime);
}

TEST_F(Economy, RulesOfTradesAndUpgrades) {
    // Enough cash that none of the refusals below can come from a lack of it.
    client.Ask(Api::DebugChangeValue, {kCash, 100000});
    ExpectRefused("not for sale", Api::BuyCar, {CarDatabase::GetByModel("Halden_Coupe_2_Star")->Guid, kCash});
    ExpectRefused("that currency", Api::BuyCar,
                  {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid, kGold});
    ExpectRefused("Not enough resources", Api::UpgradeCar, {car, Part::Engine});
    ExpectRefused("isn't being upgraded", Api::SkipUpgradeTime, {car, Part::Engine});
    ExpectOnlyOnce("has been claimed", Api::ClaimFreeCarUpgrade, {car});
    // The order matters from here: the car is brought to its maximum, then fused, and each state
    // blocks UpgradeCar for a reason of its own.
    client.Ask(Api::DebugUpgradeCarToMax, {car});
    ExpectRefused("fully upgraded", Api::UpgradeCar, {car, Part::Engine});
    client.Ask(Api::DebugFuseCar, {car});
    ExpectRefused("being fused", Api::UpgradeCar, {car, Part::Engine});
    // Lets the fusion end, so that the car can take upgrades again and the next one can start its
    // timer.
    client.Later(301);
    client.Ask(Api::DebugUpgradeCar, {car, Part::Engine});
    ExpectRefused("being upgraded already", Api::UpgradeCar, {car, Part::Engine});

    ExpectRefused("doesn't fit", Api::BuyCustomisations, {weakFeeder, {"Halden_Coupe_Decal_Stripe_Jet"}});
    // The two lists stand for two currencies. The same decal is refused in the second and sold in
    // the first.
    ExpectRefused("that currency", Api::BuyCustomisations, {car, {}, {"Halden_Coupe_Decal_Stripe_Jet"}});
    client.Ask(Api::BuyCustomisations, {car, {"Halden_Coupe_Decal_Stripe_Jet"}});
    const std::string withDecal = State();
    client.Ask(Api::BuyCustomisations, {car, {"Halden_Coupe_Decal_Stripe_Jet"}});
    EXPECT_EQ(State(), withDecal) << "what the car has is free";

    ExpectOnlyOnce("isn't yours", Api::SellCar, {feeder});
    // Leaves the player with a single road car, which then can't be sold.
    client.Ask(Api::SellCar, {weakFeeder});
    ExpectRefused("last road car", Api::SellCar, {car});
}

TEST_F(Economy, RulesOfFusion) {
    ExpectRefused("fusion credits", Api::FuseCar, {car, {feeder}});
    // Enough credits for the maker of the car, so the refusals below come from the other rules.
    client.Ask(Api::DebugAdjustFusionCredits, {Manufacturer::Halden, 500});
    ExpectRefused("fusion points", Api::FuseCar, {car, {weakFeeder}});
    // Ten times the same car would bring enough points if each mention counted. After the first
    // mention the car no longer counts as the player's.
    ExpectRefused("isn't yours", Api::FuseCar, {car, std::vector(10, weakFeeder)});
    ExpectRefused("itself", Api::FuseCar, {car, {feeder, car}});
    ExpectRefused("can't be fused into", Api::FuseCar,
                  {car, {GiveCar(CarDatabase::GetAllByTier(2).First()->ModelName)}});
    ExpectRefused("all its stars", Api::FuseCar, {GiveCar("Halden_Coupe_3_Star"), {feeder}});
    client.Ask(Api::ChangeFusionLock, {feeder, true});
    ExpectRefused("locked", Api::FuseCar, {car, {feeder}});
    client.Ask(Api::ChangeFusionLock, {feeder, false});
    // A car with a running fusion can't be fed to another, even beside a feeder that would be
    // enough alone.
    client.Ask(Api::DebugFuseCar, {weakFeeder});
    ExpectRefused("being worked on", Api::FuseCar, {car, {feeder, weakFeeder}});
    // The repeat names a feeder that is gone, yet the answer is about the fusion, so the state of
    // the car is checked before the feeders.
    ExpectOnlyOnce("being fused", Api::FuseCar, {car, {feeder}});
    ExpectOnlyOnce("isn't being fused", Api::SkipFusionTime, {car});
}

TEST_F(Economy, AFusionNeedsAnIdleCarAndLeavesARoadCarInEachTier) {
    const CarDatabase::Cars models = CarDatabase::GetAllByTier(2);
    // The target needs a next star, or the request would be refused for that instead. Feeding it
    // all three cars from SetUp would leave their tier without a road car.
    const auto model =
        std::ranges::find_if(models, [](const auto& data) { return data->FuseNextCarId.IsValid(); });
    ExpectRefused("last road car", Api::FuseCar, {GiveCar((*model)->ModelName), {car, feeder, weakFeeder}});

    // Ends with a fused car whose engine is being upgraded. The words "This car" in the reason
    // tell the target's own work from that of a feeder.
    client.Ask(Api::DebugUpgradeCarToMax, {car});
    client.Ask(Api::DebugFuseCar, {car});
    client.Ask(Api::DebugSkipFusionTime, {car});
    client.Ask(Api::DebugUpgradeCar, {car, Part::Engine});
    ExpectRefused("This car is being worked on", Api::FuseCar, {car, {feeder}});
}

TEST_F(Economy, RulesOfAugments) {
    const Guid augment = GiveAugment(1);
    // The feeder has no open slot at all, while the car has slot 0 and no other.
    ExpectRefused("isn't open", Api::EquipAugment, {feeder, augment, 0});
    ExpectRefused("isn't open", Api::EquipAugment, {car, augment, 1});
    ExpectRefused("isn't open", Api::EquipAugment, {car, augment, -1});
    ExpectRefused("doesn't fit", Api::EquipAugment, {car, GiveAugment(5), 0});
    // Tries each foreign maker that has an augment in this category. The check for empty lists is
    // needed because GiveAugment takes the first kind.
    for (const auto& [maker, kinds] : CarUpgradesDatabase::GetAugments(Part::Engine, 3))
        if (maker != Manufacturer::None && maker != Manufacturer::Halden && !kinds.IsEmpty())
            ExpectRefused("another maker", Api::EquipAugment, {car, GiveAugment(3, maker), 0});
    ExpectRefused("on no car", Api::SwapAugment, {car, augment, 0});
    // Named twice, the augment is gone by the second mention. The whole sale is refused and the
    // augment stays.
    ExpectRefused("isn't yours", Api::SellAugments, {{augment, augment}});
    // Puts the augment into slot 0, which the next three checks build on: the slot is taken, the
    // augment can't be sold, and it can be taken off once.
    ExpectOnlyOnce("on a car already", Api::EquipAugment, {car, augment, 0});
    ExpectRefused("taken", Api::EquipAugment, {car, GiveAugment(2), 0});
    ExpectRefused("can't be sold", Api::SellAugments, {{augment}});
    ExpectOnlyOnce("isn't on that car", Api::UnequipAugment, {car, augment});
}

TEST_F(Economy, RulesOfResources) {
    const auto plug = CarUpgradesDatabase::GetResource("Spark Plug");
    client.Ask(Api::DebugChangeValue, {kGold, 100000});
    ExpectRefused("at least 1", Api::BuyResource, {plug->id, 0});
    // The amounts add up to 0, but each is checked by itself, so the valid first one isn't bought
    // either.
    ExpectRefused("below 0", Api::BuyResources, {{plug->id, plug->id}, {1, -1}});
    ExpectRefused("one amount", Api::BuyResources, {{plug->id}, {1, 1}});
    ExpectRefused("no such resource", Api::BuyResource, {Guid::Random(), 1});
    // The first purchase fills the store of plugs, so even one more is too many.
    ExpectOnlyOnce("hold that many", Api::BuyResource, {plug->id, plug->maxamount});

    client.Later(60);
    auto offer = client.Ask(Api::GetResourceShop)->resourceShopData;
    // Plugs no longer fit, so this moves on by one offer of four hours at a time until another
    // part is for sale.
    for (; offer->resourceId == plug->id; offer = client.Ask(Api::GetResourceShop)->resourceShopData)
        client.Later(4 * 3600);
    // The request carries the price that the player saw. One that differs by 1 counts as an offer
    // that is over.
    ExpectRefused("has ended", Api::BuyFromResourceShop, {offer->resourceId, offer->price - 1, 0, 1});
    client.Ask(Api::DebugUnlockTier, {CarClass::Road, 2});
    // Buys the whole stock at once, so the repeat finds nothing left.
    ExpectOnlyOnce("sold out", Api::BuyFromResourceShop,
                   {offer->resourceId, offer->price, 0, offer->amountAvailable});
    client.Later(4 * 3600);
    ExpectRefused("has ended", Api::BuyFromResourceShop, {offer->resourceId, offer->price, 0, 1});
}

TEST_F(Economy, WhoLooksAtTheSameHourSeesAllPartsInTheShop) {
    std::set<std::pair<Guid, std::string>> offers;
    // Twelve visits, 24 hours apart, must meet twelve different offers. If twelve offers of four
    // hours simply took turns, the round would last two days and this player would see just two of
    // them.
    for (int day = 0; day < 12; ++day, client.Later(86'400), client.LogIn()) {
        const auto offer = client.Ask(Api::GetResourceShop)->resourceShopData;
        offers.emplace(offer->resourceId, OrEmpty(offer->currencyType));
    }
    EXPECT_EQ(offers.size(), 12);  // two rows for each of six parts
}

TEST_F(Economy, DeveloperRequestsAreCheckedAndNeedDeveloperMode) {
    ExpectOnlyOnce("has been claimed", Api::ClaimDailyGift, {});
    ExpectRefused("out of range", Api::DebugChangeValue, {kGold, -31});
    // Added to the gold already held, this would go beyond the range of an int32_t.
    ExpectRefused("out of range", Api::DebugChangeValue, {kGold, std::numeric_limits<int32_t>::max()});
    ExpectRefused("no such stat", Api::DebugChangeValue, {"flags", 1});
    // Tier 6 doesn't exist, whereas tier 2 in the next check exists but hasn't been unlocked.
    ExpectRefused("no such tier", Api::DebugUnlockTier, {CarClass::Road, 6});
    ExpectRefused("not open", Api::DebugSetTierFlags, {CarClass::Road, 2});
    ExpectRefused("out of range", Api::DebugSetTierCounters, {CarClass::Road, 1, RaceEventType::Boss, -1, 0});
    ExpectRefused("tank", Api::DebugSetFuel, {11});

    // Restarts without developer mode. Debug requests then get 404, as if there were no such
    // endpoints, even with valid arguments.
    client.Restart(false);
    EXPECT_EQ(client.Send(Api::DebugChangeValue, {kGold, 1}).status, 404);
    EXPECT_EQ(client.Send(Api::DebugUpgradeCarToMax, {car}).status, 404);
}

}  // namespace
}  // namespace torvex::backend
