/*
 * Drives a backend through a Client and checks what it pays out for loot crates and watched
 * adverts. Each test logs in, sets up keys, parts, fuel or time with Debug requests and Later,
 * then makes the request under test. Ask gives the parsed reply, while Send gives the status that
 * a refusal is checked by.
 */
#include "backend/client.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/offers.h"
#include "game/data/api/sync.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/wire/prizes.h"

namespace torvex::backend {
namespace {

using namespace game;

TEST(BackendCrates, OnlyShopCratesOpenAndOnlyForTheirOwnKeys) {
    Client client;
    client.LogIn();
    const auto buy = [&](const char* name, const char* currency = "keys") {
        return client.Send(Api::BuyLootCrate, {LootCratesDatabase::GetLootCrateByName(name)->m_ID, currency})
            .status;
    };
    // This one key has to outlast the four refusals below, or the purchase that should succeed
    // would fail.
    client.Ask(Api::DebugChangeValue, {"goldKeys", 1});
    EXPECT_EQ(buy("Fusion Crate"), 409);
    EXPECT_EQ(buy("Smash Gold Crate"), 409) << "it has no price";
    EXPECT_EQ(buy("Gold Crate", "cash"), 400);
    EXPECT_EQ(client.Send(Api::BuyLootCrate, {Guid::Random(), "keys"}).status, 404);
    EXPECT_EQ(buy("Gold Crate"), 200);
    // The restart shows that the spending was stored and not just held in memory.
    client.Restart();
    EXPECT_EQ(buy("Gold Crate"), 409) << "the key is spent";
}

TEST(BackendCrates, PartsThatDontFitTheStoreArePaidInCash) {
    Client client;
    client.LogIn();
    const Shared<LootCrateData> crate = LootCratesDatabase::GetLootCrateByName("Bronze Crate");
    // With every part at its maxamount, whichever one the crate draws has to be refunded.
    for (const auto* parts : {&crate->m_resourceCommon, &crate->m_resourceUncommon})
        for (const ResourceChanceData& part : *parts)
            for (int i = CarUpgradesDatabase::GetResource(part.resourceid)->maxamount; i > 0; --i)
                client.Ask(Api::DebugAddResource, {part.resourceid});

    client.Ask(Api::DebugChangeValue, {"bronzeKeys", 1});
    const auto cash = [&] { return client.Ask(Api::Sync)->user->hardCurrency2; };
    const int32_t before = cash();
    const auto opened = client.Ask(Api::BuyLootCrate, {crate->m_ID, "keys"});
    int32_t refunded = 0;
    for (const auto& [part, money] : opened->refunds->userResources) refunded += money;
    EXPECT_GT(refunded, 0);
    // The crate may hold cash too: a refund of 300 and a prize of 500 must raise the balance by
    // 800.
    EXPECT_EQ(cash() - before, refunded + opened->lootCratePrizes->prizes->cash);
}

TEST(BackendAdverts, CapAndCooldownHold) {
    Client client;
    client.LogIn();
    for (const int cash : {600, 900, 1200}) EXPECT_EQ(client.Ask(Api::CashForAd)->rewardAmount, cash);
    EXPECT_TRUE(client.Ask(Api::CashForAd)->lootCratePrizes);
    EXPECT_EQ(client.Send(Api::CashForAd).status, 409);
    client.Ask(Api::DebugResetAdCapPeriod, {"cash"});
    EXPECT_EQ(client.Ask(Api::CashForAd)->rewardAmount, 600);

    // At 9 of 10 there is room for one unit. The tank is then full, so the last 200 shows that a
    // full tank is no reason to refuse.
    client.Ask(Api::DebugSetFuel, {9});
    EXPECT_EQ(client.Ask(Api::FuelForAd)->fuel->remaining, 10) << "never above the tank";
    EXPECT_EQ(client.Send(Api::FuelForAd).status, 409);
    client.Ask(Api::DebugRemoveAdCooldown, {"fuel"});
    EXPECT_EQ(client.Send(Api::FuelForAd).status, 200);
}

TEST(BackendAdverts, ANewDayLiftsTheCapAndItsCooldown) {
    Client client;
    client.LogIn();
    constexpr double kHour = 3600, kDay = 24 * kHour;
    const auto first = client.Ask(Api::FuelForAd)->rewardedAd->playerdata->lastAdWatched;
    const double toMidnight = kDay - std::fmod(first->ToUnixSeconds(), kDay);
    const auto watchAfter = [&](double seconds) {
        client.Later(seconds);
        client.LogIn();
        return client.Send(Api::FuelForAd).status;
    };
    // Hours of the next UTC day: 22.7, 23.3 and 23.9 pass, 23.95 doesn't. Then 24.1 passes just
    // 0.2 hours after the last advert, and 24.2 fails.
    EXPECT_EQ(watchAfter(toMidnight + 22.7 * kHour), 200);
    EXPECT_EQ(watchAfter(0.6 * kHour), 200);
    EXPECT_EQ(watchAfter(0.6 * kHour), 200) << "at six to twelve";
    EXPECT_EQ(watchAfter(0.05 * kHour), 409);
    EXPECT_EQ(watchAfter(0.15 * kHour), 200) << "the new day's first";
    EXPECT_EQ(watchAfter(0.1 * kHour), 409);
}

}  // namespace
}  // namespace torvex::backend
