// Purchases from the store's sheet to the backend and back, and adverts.
#include "game/data/api/store.h"
#include "backend/store.h"
#include "core/text.h"
#include "core/time_text.h"
#include "engine/app/display.h"
#include "engine/uikit/rectangle.h"
#include "game/data/api/garage.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/synced_player.h"
#include "platform/ads/house_adverts.h"
#include "platform/store/iap_manager.h"
#include "platform/store/local_store.h"
#include "platform/store/store_strategies.h"
#include "recorded_analytics.h"

namespace torvex::game {
namespace {

// kCreditPath is compared with the path of a request and given to Script, so it must match the
// path to which the game sends its receipts.
constexpr const char *kGoldPack = "torvex_racing_gold_1", *kPackage = "torvex_racing_offer_front_row",
                     *kCreditPath = "api/game/store/credit";
constexpr int kGoldInPack = 100;

// Purchases go through IAPManager and the StoreSheet as a player would make them. A test then
// compares the order of the events and the gold gained, often once more after a restart, to show
// that nothing is lost or credited twice.
class Store : public SyncedPlayer {
protected:
    void SetUp() override {
        Boot();
        // Starting the game causes store events too. They are thrown away here so that the first
        // Buy returns just its own.
        m_events.Take();
        m_goldBefore = Gold();
    }
    // Returns the store's events.
    std::string Buy(const std::string& product, void (StoreSheet::*choose)() = &StoreSheet::OnBuy) {
        // Starts the purchase, waits for the sheet, presses the chosen button and lets the game
        // run until the purchase has ended. EXPECT is used because ASSERT can't be used in a
        // function that returns a value.
        EXPECT_TRUE(IAPManager::StartIAPPurchase(product));
        EXPECT_TRUE(RunUntil([] { return bool(First<StoreSheet>()); }));
        (*First<StoreSheet>().*choose)();
        EXPECT_TRUE(RunUntil([] { return !IAPManager::IsIAPPurchaseInProgress(); }, 40'000));
        // Events that follow the end of the purchase still belong to it. Without this second they
        // would turn up in the next Take.
        Run(1);
        return m_events.Take();
    }
    // Purchases that are still open are handed over after a start, and the two seconds leave time
    // for them to be credited.
    void RestartAndWait() {
        Restart();
        Run(2);
    }
    void WaitForThePackage() {
        // Ticks count from a Monday, so the remainder is 0 on Mondays and 5 on Saturdays. On a
        // Wednesday, 12 - 2 = 10 days lead to the Saturday of the following week. The step is 6 to
        // 12 days, so a second call on a Saturday moves on by a whole week.
        const int64_t daysSinceMonday = Game::ServerUtcDateTime().Ticks() / SingleDay.Ticks() % 7;
        Later(static_cast<double>(12 - daysSinceMonday) * 86'400);  // the offer runs on Saturdays
        Await(Request(Api::DebugChangeValue, {"level", 7}, kQuiet));
    }
    int GoldGained() const { return Gold() - m_goldBefore; }
    template <class T>
    Shared<T> AskStore(const char* path, const std::string& body) {
        // Talks to the backend directly, past IAPManager. A purchase made this way exists at the
        // store while the game knows nothing of it, just as if the game had been cut off.
        Shared<T> response;
        m_pipeline->Run({{{"POST", path, "", {}, body, "127.0.0.1"},
                          [&](const backend::HttpReply& reply) { response = ParseJson<T>(reply.body); }}});
        return response;
    }

    RecordedAnalytics m_analytics;
    EventLog m_events{"IAP_"};
    // Gold at the start of the test. A test that has bought something else meanwhile may set it
    // anew.
    int m_goldBefore = 0;
};

TEST_F(Store, APackArrivesAndIsReported) {
    // Cancelling must end the purchase with no validation and no gold.
    EXPECT_EQ(Buy(kGoldPack, &StoreSheet::OnCancel), "PurchaseStarted PurchaseCancelled");
    EXPECT_EQ(GoldGained(), 0);

    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted PurchaseComplete ValidationSucceeded");
    EXPECT_EQ(GoldGained(), kGoldInPack);
    EXPECT_EQ(m_analytics.Last("Purchase.Complete").Text("IAPsMade"), "1");

    Buy(kGoldPack);
    EXPECT_EQ(m_analytics.Last("Purchase.Complete").Text("IAPsMade"), "2");
    // The conversion is reported for the first purchase alone, while "IAP" is reported for each.
    EXPECT_EQ(m_analytics.Count("Spend.Conversion"), 1);
    EXPECT_EQ(m_analytics.Count("IAP"), 2);
    RestartAndWait();
    EXPECT_EQ(GoldGained(), 2 * kGoldInPack);
}

TEST_F(Store, GoodsReachGarageTierAndFuelAndAreSoldOnce) {
    // Needs a car in the database that is sold through the store, as the iterator is dereferenced
    // at once.
    const Shared<CarData> car =
        *std::ranges::find_if(CarDatabase::All(), [](const auto& one) { return !one->IAPid.empty(); });
    const auto free = Request(Api::BuyCar, {car->Guid}, kQuiet);
    Await(free);
    EXPECT_FALSE(free.HasSucceeded()) << "it has no price in cash or gold";

    const int tank = Game::FuelManager()->MaxFuel();
    // These goods can be owned just once. The second try starts and then fails without a
    // validation, unlike a gold pack, which can be bought again.
    for (const std::string& product : {car->IAPid, std::string("torvex_racing_permanent_fuel"),
                                       std::string("torvex_racing_super_boost_1")}) {
        EXPECT_EQ(Buy(product), "PurchaseStarted PurchaseComplete ValidationSucceeded") << product;
        EXPECT_EQ(Buy(product), "PurchaseStarted PurchaseFailed") << product;
    }
    ASSERT_EQ(Garage().NumUserCars(), 1);
    EXPECT_EQ(Garage().UserCars()[0]->carId, car->Guid);
    EXPECT_TRUE(Game::UserTierManager()->GetUserTier(CarClass::Road, 1)->purchasedSuperBoost);
    EXPECT_GT(Game::FuelManager()->MaxFuel(), tank);
    // An unknown product is refused before a sheet opens.
    EXPECT_FALSE(IAPManager::StartIAPPurchase("no_such_product"));
}

TEST_F(Store, APurchaseThatWasCutOffIsCreditedOnceAtTheNextStart) {
    // The store has taken the purchase, but no receipt has reached the game's backend yet.
    const auto purchase = AskStore<StorePurchase>(
        StorePaths::kBuy, ToJson(StoreBuyRequest{VantorCore::DeviceIdentifier(), kGoldPack}));
    // The first start credits the open purchase and the second must find nothing left to credit,
    // so the gain is 100 both times.
    for (int start = 0; start < 2; ++start) {
        RestartAndWait();
        EXPECT_EQ(GoldGained(), kGoldInPack);
    }

    // The same receipt is sent once more by hand. What counts is the gold, so the answer to the
    // request isn't checked.
    StoreCreditRequest receipt{kGoldPack, purchase->transactionId, purchase->purchaseData,
                               purchase->signature};
    Await(Request(Api::StoreCredit, receipt, kQuiet));
    EXPECT_EQ(GoldGained(), kGoldInPack) << "a receipt counts once";
}

// The store hands it over again at each start until it hears of the credit. The sync has brought the car by then.
TEST_F(Store, ACarWhoseConfirmationGotLostStandsInTheGarageOnce) {
    const Shared<CarData> car =
        *std::ranges::find_if(CarDatabase::All(), [](const auto& one) { return !one->IAPid.empty(); });
    // The credit succeeds and only the confirmation to the store fails. The player notices
    // nothing, but the store still regards the purchase as open.
    Script(StorePaths::kConfirm, 500);
    EXPECT_EQ(Buy(car->IAPid), "PurchaseStarted PurchaseComplete ValidationSucceeded");
    ASSERT_EQ(Garage().NumUserCars(), 1);
    RestartAndWait();
    // The store hands the purchase over again and it is validated a second time, yet the garage
    // must still hold one car.
    EXPECT_EQ(m_events.Take(), "StoreUnavailable StoreAvailable PurchaseRestored ValidationSucceeded");
    EXPECT_EQ(Garage().NumUserCars(), 1);
}

TEST_F(Store, AnOfferWhosePurchaseWasCutOffArrivesOnce) {
    WaitForThePackage();
    AskStore<StorePurchase>(StorePaths::kBuy,
                            ToJson(StoreBuyRequest{VantorCore::DeviceIdentifier(), kPackage}));
    RestartAndWait();
    // The exact contents vary, so the first start is measured and the second is compared with it.
    const int gold = GoldGained(), cars = Garage().NumUserCars();  // its crate may hold a second car
    EXPECT_GE(gold, 300);
    EXPECT_GE(cars, 1);
    RestartAndWait();
    EXPECT_EQ(GoldGained(), gold);
    EXPECT_EQ(Garage().NumUserCars(), cars);
}

// It is credited, but the answer gets lost. What a sync has brought before the next one isn't added to it.
TEST_F(Store, APackageArrivesWithItsCarsOnceTheLineIsBack) {
    // The first round lets the repeated credit bring the goods, the second lets a sync bring them
    // first. Both must end with the same gain before and after a restart.
    for (const bool syncsFirst : {false, true}) {
        SCOPED_TRACE(syncsFirst);
        WaitForThePackage();
        m_events.Take();
        EventLog claims("Offers_OfferClaimed");
        const int cars = Garage().NumUserCars(), gold = Gold();
        // m_tamper spoils an answer after the backend has done its work, so the package is
        // credited although the game can't read that. The path is compared first, so other
        // requests don't use up isFirst.
        m_tamper = [isFirst = true](const std::string& path, std::string& body) mutable {
            if (path == kCreditPath && std::exchange(isFirst, false)) body = "<html>";
        };
        EXPECT_EQ(Buy(kPackage), "PurchaseStarted ValidationFailed");
        EXPECT_EQ(Garage().NumUserCars(), cars);
        if (syncsFirst) Game::RetrySync();
        Run(10);
        EXPECT_EQ(m_events.Take(), "ValidationSucceeded");
        // If the sync has already brought the goods, the later validation closes the purchase
        // without announcing the offer as claimed.
        EXPECT_EQ(claims.Take(), syncsFirst ? "" : "OfferClaimed");
        const int carsGained = Garage().NumUserCars() - cars, goldGained = Gold() - gold;
        EXPECT_GE(carsGained, 1);
        EXPECT_GE(goldGained, 300);
        RestartAndWait();
        EXPECT_EQ(Garage().NumUserCars() - cars, carsGained);
        EXPECT_EQ(Gold() - gold, goldGained);
    }
}

// The sync takes him back to the copy, and with it opens what he has bought since.
TEST_F(Store, WhoGoesOnWithACopyOfHisSaveHasAtOnceWhatHeHasPaidForSince) {
    // The copy is made before the purchase, so it can't hold the 100 gold. They must come from
    // what the backend knows of the purchase.
    ASSERT_TRUE(m_pipeline->CopyDatabase());
    Buy(kGoldPack);
    // The game has to end before the database is edited. The edit changes the first character of
    // the registered value, so the player's record no longer matches the one the game has known.
    EndGame();
    backend::Store(DataFolder() + "/backend/torvex.db")
        .Do("UPDATE player SET data = replace(data, '\"registered\":\"2', '\"registered\":\"x') /* full scan "
            "*/");
    Boot();
    Run(2);
    EXPECT_EQ(GoldGained(), kGoldInPack);
}

TEST_F(Store, AChangedReceiptIsRefused) {
    // Without this wait the start's own handover could pick up the purchase made next and credit
    // it honestly, and the gold at the end wouldn't be 0.
    Run(1);  // the store has handed over what was open
    const auto purchase = AskStore<StorePurchase>(
        StorePaths::kBuy, ToJson(StoreBuyRequest{VantorCore::DeviceIdentifier(), kGoldPack}));
    const std::string dearer = "torvex_racing_gold_6";
    // The order number is real and the signature belongs to the cheap pack. The signed text now
    // names the dearer one, so the signature no longer fits.
    const StoreCreditRequest forged{
        dearer, purchase->transactionId,
        ToJson(JsonObject{{"orderId", purchase->transactionId}, {"productId", dearer}}), purchase->signature};
    // Stays 0 if the request succeeds, so an accepted receipt fails the check for 400.
    int status = 0;
    Await(Request(Api::StoreCredit, forged, kQuiet).OnFailure([&](const RequestFailure& failure) {
        status = failure.status;
    }));
    EXPECT_EQ(status, 400);
    Settle();
    // Neither the dearer pack nor the cheap one may be credited.
    EXPECT_EQ(GoldGained(), 0);
}

TEST_F(Store, ARefusalClosesThePurchaseAndALostAnswerKeepsItOpen) {
    // A clear refusal ends the matter: the purchase is closed and a restart doesn't try it again.
    for (const int status : {409, 404}) {  // 404: the product has left the catalogue meanwhile
        Script(kCreditPath, status);
        EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted PurchaseFailed");
        RestartAndWait();
        EXPECT_EQ(GoldGained(), 0) << status;
        m_events.Take();
    }

    m_events.Take();
    // Script answers in place of the backend, so here nothing has been credited. An answer that
    // can't be read is no refusal, and the purchase stays open for the next try.
    Script(kCreditPath, 200, "<html>");
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted ValidationFailed");
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted PurchaseComplete ValidationSucceeded");
    RestartAndWait();
    EXPECT_EQ(GoldGained(), kGoldInPack) << "the second try took over the open purchase";
}

// The player has paid: he neither waits for minutes nor hears that he hasn't.
TEST_F(Store, APackThatIsPaidWhileTheLineBreaksArrivesAsSoonAsItIsBack) {
    // More broken connections than the game tries while Buy waits, so the purchase leaves the
    // sheet unvalidated and later tries use up the rest.
    for (int i = 0; i < 12; ++i) Script(kCreditPath, kHangUp);
    const double start = Clock::RealTime();
    // The player is told that the validation failed, not the purchase, and within 20 seconds.
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted ValidationFailed");
    EXPECT_LT(Clock::RealTime() - start, 20);
    EXPECT_EQ(GoldGained(), 0);
    EXPECT_TRUE(RunUntil([&] { return GoldGained() > 0; }, 60'000));
    Run(1);
    EXPECT_EQ(m_events.Take(), "ValidationSucceeded");
    EXPECT_TRUE(IAPManager::HasValidatedDeferredProductIDs()) << "the hub tells of it";
    RestartAndWait();
    EXPECT_EQ(GoldGained(), kGoldInPack);
}

TEST_F(Store, WhatIsPaidArrivesAlsoWhenTheStoresOwnAnswerGetsLost) {
    // The store has booked the purchase but its answer can't be read. The game must find the open
    // purchase and still finish within the same Buy, as if nothing had happened.
    m_tamper = [isFirst = true](const std::string& path, std::string& body) mutable {
        if (path == StorePaths::kBuy && std::exchange(isFirst, false)) body = "<html>";
    };
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted PurchaseComplete ValidationSucceeded");
    EXPECT_EQ(GoldGained(), kGoldInPack);

    AskStore<StorePurchase>(StorePaths::kBuy,
                            ToJson(StoreBuyRequest{VantorCore::DeviceIdentifier(), kGoldPack}));
    // Now the first question for open purchases fails after the start. The gold must come all the
    // same, without another restart.
    Script(StorePaths::kOpen, 500);
    RestartAndWait();
    EXPECT_TRUE(RunUntil([&] { return GoldGained() == 2 * kGoldInPack; }));
}

TEST_F(Store, WhatIsPaidWhileTheLineStaysAwayArrivesOnceItIsBack) {
    // The count goes down only for the buy path, so up to two answers to a purchase are spoiled.
    // Together with the two failed questions for open purchases, the game can't learn that the
    // player has paid.
    m_tamper = [lost = 2](const std::string& path, std::string& body) mutable {
        if (path == StorePaths::kBuy && lost-- > 0) body = "<html>";
    };
    for (int i = 0; i < 2; ++i) Script(StorePaths::kOpen, 500);
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted PurchaseFailed");
    EXPECT_EQ(GoldGained(), 0);
    // The purchase was reported as failed, yet the gold comes by itself once the store answers
    // again. It is 100 and stays 100 after a restart, so one purchase is credited and not two.
    EXPECT_TRUE(RunUntil([&] { return GoldGained() == kGoldInPack; }));
    RestartAndWait();
    EXPECT_EQ(GoldGained(), kGoldInPack);
}

// The first is credited, but its answer gets lost; the second isn't credited yet when the first is closed.
TEST_F(Store, OfTwoOpenPurchasesOfOnePackEachIsClosedForItself) {
    m_tamper = [isFirst = true](const std::string& path, std::string& body) mutable {
        if (path == kCreditPath && std::exchange(isFirst, false)) body = "<html>";
    };
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted ValidationFailed");
    // Both purchases are of the same product, so the product's name can't tell them apart. If
    // closing the first also closed the second, the gain would stop at 100 instead of 200.
    Script(kCreditPath, 200, "<html>");
    EXPECT_EQ(Buy(kGoldPack), "PurchaseStarted ValidationFailed");
    EXPECT_TRUE(RunUntil([&] { return GoldGained() == 2 * kGoldInPack; }, 5'000));
    RestartAndWait();
    EXPECT_EQ(GoldGained(), 2 * kGoldInPack);
}

TEST_F(Store, WhatIsPaidLaterComesWithALaterStart) {
    EXPECT_EQ(Buy(kGoldPack, &StoreSheet::OnPayLater), "PurchaseStarted PurchaseDeferred");
    // Another purchase is made while the first is still unpaid. The gold is measured anew after
    // it, so that just the deferred pack counts below.
    Buy("torvex_racing_gold_1_offer");
    m_goldBefore = Gold();
    RestartAndWait();
    // The pack isn't paid yet, so this start has nothing to tell of.
    EXPECT_FALSE(IAPManager::HasValidatedDeferredProductIDs());

    // By now the payment has gone through, and the next start credits the pack and keeps its
    // product for display until it is cleared.
    Later(200);
    RestartAndWait();
    EXPECT_EQ(GoldGained(), kGoldInPack);
    EXPECT_EQ(IAPManager::GetValidatedDeferredProductIDs(), kGoldPack);
    IAPManager::ClearValidatedDeferredProductIDs();
    EXPECT_FALSE(IAPManager::HasValidatedDeferredProductIDs());
}

TEST_F(Store, PricesAreThoseOfTheCountry) {
    // An empty country gets the dollar price.
    const std::pair<const char*, const char*> prices[] = {
        {"DE", "1,99 €"}, {"BR", "R$ 9,99"}, {"US", "$1.99"}, {"", "$1.99"}};
    for (const auto& [country, price] : prices) {
        const StoreProductsRequest request{VantorCore::DeviceIdentifier(), country, "en"};
        EXPECT_EQ(AskStore<StoreProductsResponse>(StorePaths::kProducts, ToJson(request))
                      ->products.at(0)
                      .formattedPrice,
                  price);
    }
    // The symbol is what remains without the number and keeps its space, so that it can be put
    // before or after another amount. A price with no symbol, or with no number as in "free",
    // gives the fallback.
    const std::pair<const char*, const char*> symbols[] = {
        {"$4.99", "$"}, {"4,99 €", " €"}, {"R$ 9,99", "R$ "}, {"499", "XXX"}, {"free", "XXX"}};
    for (const auto& [price, symbol] : symbols) EXPECT_EQ(CurrencySymbolOf(price, "XXX"), symbol);
}

TEST_F(Store, TheCatalogueHasAllPacksAndEveryCarsProduct) {
    const IAPManager& store = *IAPManager::Get();
    for (const auto* packs :
         {&store.CashIAPProducts(), &store.GoldIAPProducts(), &store.GoldSaleIAPProducts()})
        EXPECT_EQ(packs->size(), 6u);
    // An empty id means that the car isn't sold that way, and it passes. Each id that is set must
    // be on offer.
    for (const Shared<CarData>& car : CarDatabase::All())
        for (const std::string& product : {car->IAPid, car->SaleIAPid})
            EXPECT_TRUE(product.empty() || IAPManager::IsIAPAvailable(product)) << product;
}

TEST_F(Store, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // Measures the whole way: the request, the backend's list and the reading of the answer. The
    // time is printed and not checked.
    std::printf("The catalogue is listed and read in %.2f ms\n", Measure([&] {
                    AskStore<StoreProductsResponse>(
                        StorePaths::kProducts,
                        ToJson(StoreProductsRequest{VantorCore::DeviceIdentifier(), "DE", "de"}));
                }));
}

TEST(HouseAdvertList, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    size_t largest = 0;  // bytes, and as many again where it is drawn
    for (const HouseAdvertSpot& spot : Resources::Load<HouseAdvertList>("HouseAdverts")->m_spots) {
        const Shared<Texture> picture = Resources::Load<Texture>(spot.m_picture);
        // Four bytes for each pixel. The sides are widened before they are multiplied, so a large
        // picture can't overflow an int.
        largest = std::max(largest, size_t(picture->Width()) * size_t(picture->Height()) * 4);
    }
    std::printf("A loaded advert holds up to %zu KB\n", largest / 1024);
}

// ---------------------------------------------------------------- adverts

class Adverts : public FreshDevice {
protected:
    // FailsToLoad and the handler lists are static and outlive the test. Handlers left behind
    // would write into a fixture that is gone, and the flag would make the next test's adverts
    // fail.
    ~Adverts() override {
        HouseAdverts::FailsToLoad = false;
        VantorAds::IncentivePerformed.Remove(m_onPaid);
        VantorAds::AdClosed.Remove(m_onClosed);
        VantorAds::ErrorOccured.Remove(m_onError);
    }

    static VantorAds& Start(bool isAgeRestricted = false) {
        VantorAds::Create()->Initialize(false, isAgeRestricted);
        return *VantorAds::Get();
    }

    // The handlers append to this string, so it is declared before them and exists when they are
    // registered. Each entry ends with a space, which lets a test count them.
    std::string m_story;
    // Registered while the fixture is built and so before Start(), which means that events during
    // the start are caught too.
    const uint64_t m_onPaid = VantorAds::IncentivePerformed.Add(
        [this](const std::string& placement, int32_t) { m_story += "paid:" + placement + " "; });
    const uint64_t m_onClosed = VantorAds::AdClosed.Add([this] { m_story += "closed "; });
    const uint64_t m_onError =
        VantorAds::ErrorOccured.Add([this](VantorAds::ShowAdResult result, const auto&) {
            m_story += Format("error:{0} ", static_cast<int>(result));
        });
};

TEST_F(Adverts, PayOnlyWhenWatchedToTheEnd) {
    VantorAds& ads = Start();
    // Closing after 3 seconds pays nothing. After 9 seconds the reward comes, and it comes before
    // the closing is reported.
    for (const auto& [seconds, story] : {std::pair{3, "closed "}, {9, "paid:Fuel closed "}}) {
        ASSERT_TRUE(RunUntil([&] { return ads.IsRewardedVideoAvailable(); }));
        ASSERT_TRUE(ads.ShowRewardedVideo("Fuel"));
        Run(seconds);
        // The advert stays open after its end until it is closed.
        EXPECT_TRUE(ads.IsShowingAd());
        First<HouseAdvertView>()->OnClose();
        Run(0.2);
        // Reads the story and empties it, so the second round is compared by itself.
        EXPECT_EQ(std::exchange(m_story, ""), story);
        EXPECT_FALSE(ads.IsShowingAd());
    }
}

TEST_F(Adverts, PromiseNothingWithoutAReward) {
    using AdType = VantorAds::AdType;
    Start();
    // Goes to the network directly, past VantorAds, because the test is about what the view shows.
    // An interstitial has no reward, so it must show no hint and offer "Next" instead of
    // "Collect".
    const Ref<HouseAdverts> network = First<HouseAdverts>();
    for (const AdType type : {AdType::k_rewardedVideo, AdType::k_interstitial}) {
        network->Load(type);
        ASSERT_TRUE(RunUntil([&] { return network->IsReady(type); }));
        network->Show(type, "Fuel");
        Run(0.2);
        const Ref<HouseAdvertView> view = First<HouseAdvertView>();
        const bool isPaid = type == AdType::k_rewardedVideo;
        EXPECT_EQ(view->GetNode()->FindNode("Running/Hint")->IsActive(), isPaid);
        Run(9);
        EXPECT_EQ(view->GetNode()->FindNode("Collect")->FindInChildren<Label>()->GetText(),
                  isPaid ? "Collect" : "Next");
        view->OnClose();
        Run(0.2);
    }
}

TEST_F(Adverts, FailedLoadsAreRepeatedEverMoreSlowly) {
    HouseAdverts::FailsToLoad = true;
    VantorAds& ads = Start();
    std::vector<int> waits;
    std::optional<double> lastFailure;
    const auto token = VantorAds::AdAvailabilityChanged.Add([&](VantorAds::AdType, bool) {
        // The first failure has none before it to measure from, so eight failures give seven
        // waits. The cast cuts off fractions, which leaves 2, 4, 8 and so on up to the limit of
        // 64.
        if (const auto last = std::exchange(lastFailure, Clock::Time()))
            waits.push_back(static_cast<int>(Clock::Time() - *last));
        // The third wait is noted at the fourth failure. The error must be in the story by then
        // and not before.
        EXPECT_EQ(m_story.empty(), waits.size() < 3) << "the error comes with the fourth failure";
    });
    RunUntil([&] { return waits.size() == 7; }, 20'000);
    // The handler refers to local variables, so it must go before the test ends.
    VantorAds::AdAvailabilityChanged.Remove(token);
    EXPECT_EQ(waits, (std::vector{2, 4, 8, 16, 32, 64, 64}));
    // One space means one entry: the error is reported once and not repeated with the later
    // failures.
    EXPECT_EQ(std::ranges::count(m_story, ' '), 1);

    HouseAdverts::FailsToLoad = false;
    // The loads go on trying by themselves, so an advert must arrive without another call.
    EXPECT_TRUE(RunUntil([&] { return ads.IsRewardedVideoAvailable(); }));
}

TEST_F(Adverts, ChildrenSeeNone) {
    VantorAds& ads = Start(true);
    Run(1);
    EXPECT_FALSE(ads.ShowRewardedVideo("Fuel"));
    EXPECT_FALSE(ads.ShowBanner());
    // Each refused call reports its own error, so the same number stands there twice.
    EXPECT_EQ(m_story, "error:10002 error:10002 ");
}

TEST_F(Adverts, FollowConsentThatWasGivenBeforeAndAfterTheirStart) {
    using Mode = PrivacyConsent::ConsentTypes;
    const std::string service = AdsDataProcessors::GetDPSNames().front();
    // The consent state is shared by the whole process, so it is emptied here and again at the
    // end.
    PrivacyConsent::Clear();
    // Set before the network exists, so Start() has to pass it on.
    PrivacyConsent::SetConsentStateFor(service, Mode::CCPA, true);
    Start();
    const Ref<HouseAdverts> network = First<HouseAdverts>();
    EXPECT_TRUE(network->DoNotSell);
    // Changes after the start must reach the network in both directions. For GDPR, true means
    // private and therefore no consent.
    for (const bool isPrivate : {true, false}) {
        PrivacyConsent::SetConsentStateFor(service, Mode::GDPR, isPrivate);
        EXPECT_EQ(network->HasUserConsent, !isPrivate);
    }
    // Limited tracking outweighs the single settings: both are set to the easier value next, and
    // the network must still not sell and have no consent.
    Privacy::EnableLimitTracking(true);  // "deny all"
    PrivacyConsent::SetConsentStateFor(service, Mode::CCPA, false);
    PrivacyConsent::SetConsentStateFor(service, Mode::GDPR, false);
    EXPECT_TRUE(network->DoNotSell && !network->HasUserConsent) << "an easier mode takes nothing back";
    PrivacyConsent::Clear();
}

TEST_F(Adverts, TheBannerSitsAtTheBottomAndMakesWayForPopups) {
    Start();
    const Ref<BannerObject> banner = InstantiateAs<BannerObject>("TestBanner");
    banner->OnScreenOpened();
    banner->CreateBannerFixedPositions(false);
    Run(0.2);
    const Ref<HouseAdvertView> view = First<HouseAdvertView>();
    ASSERT_TRUE(view);
    // Corner 0 is the lower left one and corner 2 the upper right one.
    const auto corners = view->m_plate->WorldCorners();
    EXPECT_NEAR(corners[0].y, 0, 1);
    // Left and right edge add up to the screen's width only if the banner is centred. On a screen
    // 1000 wide with a density of 2 it runs from 180 to 820, which is 640 pixels or 320 after
    // dividing by the density.
    EXPECT_NEAR(corners[0].x + corners[2].x, Display::Size().x, 1);
    EXPECT_NEAR((corners[2].x - corners[0].x) / HouseAdverts::ScreenDensity(), 320, 1);

    banner->HideForPopup();
    EXPECT_FALSE(view->GetNode()->IsActive());
    banner->ShowForPopup();
    EXPECT_TRUE(view->GetNode()->IsActive());

    // With true the banner takes the whole width instead of 320 units. The view is looked up
    // again, since a new banner has been asked for.
    banner->CreateBannerFixedPositions(true);
    Run(0.2);
    const auto wide = First<HouseAdvertView>()->m_plate->WorldCorners();
    EXPECT_NEAR(wide[2].x - wide[0].x, Display::Size().x, 1);
    EXPECT_NEAR(wide[0].y, 0, 1);
    // Destroyed at once, so that no banner remains for the next test.
    DestroyNow(banner->GetNode());
}

}  // namespace
}  // namespace torvex::game
