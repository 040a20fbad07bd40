// The machine's clock was a year ahead once. Afterwards everything opens as if it had never been.
#include "backend/client.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/offers.h"
#include "game/data/api/races.h"
#include "game/data/api/seasons.h"
#include "game/data/api/sync.h"
#include "game/data/api/tutorial.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/sync_response.h"
#include "game/data/wire/user_car.h"

namespace torvex::backend {
namespace {

using namespace game;

constexpr double kYear = 365 * 86'400;

// Each test begins with the clock a year ahead and the player logged in there. It uses something
// up in that wrong year, goes back by exactly kYear and looks at what the stored times now do.
// After every leap the client logs in anew before it asks for anything.
class WrongClock : public testing::Test {
protected:
    void SetUp() override {
        client.LogIn();
        m_car = client.Ask(Api::ClaimFreeStarterCar, {CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid})
                    ->userCar->userCarId;
        client.Ask(Api::DebugSetTierCounters, {CarClass::Road, 1, RaceEventType::Boss, 7, 7});
        client.Later(kYear);
        client.LogIn();
    }
    // Fills up the fuel first, so that a refusal comes from the race's own limit and not from an
    // empty tank.
    int Start(const char* race) {
        client.Ask(Api::DebugSetFuel, {10});
        return client
            .Send(Api::StartRace, {RaceEventsDatabase::GetRaceEventByName(race)->ID, m_car, std::nullopt})
            .status;
    }
    // Whether it works again after so many hours, and not before the last of them.
    void ExpectOpenAfter(double hours, const std::function<int()>& status) {
        // What status asks for must already be used up in the wrong year, or the 409 can't come.
        // Going back leaves the stored time far in the future, and the wait is then counted in
        // full from now: for 24 hours the clock moves on by 86,401 seconds, one more than the
        // period.
        client.Later(-kYear);
        client.LogIn();
        EXPECT_EQ(status(), 409) << "it counts as done now";
        client.Later(hours * 3600 + 1);
        client.LogIn();
        EXPECT_EQ(status(), 200);
    }

    Client client;
    Guid m_car;
};

TEST_F(WrongClock, TheSeasonGoesOnWhereItWas) {
    // The pass is changed in the right year, so this test leaves the wrong one first and returns
    // to it later.
    client.Later(-kYear);
    client.LogIn();
    const Guid pass = client.Ask(Api::GetSeasonPass)->battlePass->id;
    client.Ask(Api::DebugSetPassIsPro, {pass, false});
    client.Ask(Api::DebugAddPassPoints, {pass, 900});
    client.Later(kYear);
    client.LogIn();
    // The year ahead has player data of its own, which must not take over the bought pass.
    EXPECT_FALSE(client.Ask(Api::GetSeasonPass)->battlePassPlayerData->isPro);
    client.Later(-kYear);
    client.LogIn();
    const auto season = client.Ask(Api::GetSeasonPass);
    EXPECT_EQ(season->battlePass->id, pass);
    EXPECT_TRUE(season->battlePassPlayerData->isPro);
    // The 900 points came on top of what the pass already had, so more is fine.
    EXPECT_GE(season->battlePassPlayerData->currentPoints, 900);
}

TEST_F(WrongClock, DailyRaces) {
    const char* race = "Road D Daily 1";
    ASSERT_EQ(Start(race), 200);
    // Divided by 60.0 and not 60, so that a period of 90 minutes gives 1.5 hours and not 1.
    ExpectOpenAfter(RaceEventsDatabase::GetRaceEventByName(race)->TimePeriodInMins / 60.0,
                    [&] { return Start(race); });
}

TEST_F(WrongClock, DoublePayouts) {
    const char* race = "Road D Double Easy 1";
    const auto data = RaceEventsDatabase::GetRaceEventByName(race);
    // Uses up every race that the period allows, as the race is refused only after the last.
    for (int i = 0; i < data->TimePeriodMaxRaces; ++i) ASSERT_EQ(Start(race), 200);
    ExpectOpenAfter(data->TimePeriodInMins / 60.0, [&] { return Start(race); });
}

TEST_F(WrongClock, DailyGifts) {
    const auto claim = [&] { return client.Send(Api::ClaimDailyGift, {}).status; };
    ASSERT_EQ(claim(), 200);
    ExpectOpenAfter(24, claim);
}

TEST_F(WrongClock, Adverts) {
    const auto watch = [&] { return client.Send(Api::GoldForAd, {}).status; };
    while (watch() == 200) client.Later(3600);
    ExpectOpenAfter(24, watch);
}

TEST_F(WrongClock, AdvertsAlsoWhenItWasAheadForWeeks) {
    const auto watch = [&] { return client.Send(Api::GoldForAd, {}).status; };
    while (watch() == 200) client.Later(3600);
    // The adverts were watched 365 days ahead. With 20 more days gone, the step back lands 20 days
    // after the start, and the stored times are still about 345 days in the future.
    client.Later(20 * 86'400);
    client.LogIn();
    ExpectOpenAfter(24, watch);
}

TEST_F(WrongClock, ThePartShop) {
    // Buys all that is left of the offer, with both currencies filled up before, so that a refusal
    // is never for lack of money.
    const auto buy = [&] {
        client.Ask(Api::DebugChangeValue, {"hardCurrency1", 1000});
        client.Ask(Api::DebugChangeValue, {"hardCurrency2", 100'000});
        const auto offer = client.Ask(Api::GetResourceShop)->resourceShopData;
        // When 5 of 5 are sold, left is 0. The request then still asks for one, so that it is the
        // shop that has to refuse it.
        const int32_t left = offer->amountAvailable - offer->amountPurchased;
        return client.Send(Api::BuyFromResourceShop, {offer->resourceId, offer->price, 0, std::max(left, 1)})
            .status;
    };
    ASSERT_EQ(buy(), 200);
    ExpectOpenAfter(24, buy);
}

TEST_F(WrongClock, Fuel) {
    client.Ask(Api::DebugSetFuel, {0});
    client.Later(-kYear);
    client.LogIn();
    // The tank was emptied at a time that is now a year ahead. Refilling must start from the step
    // back, or nothing would come for a year.
    client.Later(301);
    EXPECT_EQ(client.Ask(Api::Sync)->fuel->remaining, 1);
}

}  // namespace
}  // namespace torvex::backend
