#include "backend/client.h"
#include "game/data/api/account.h"
#include "game/data/api/inventory.h"
#include "game/data/api/offers.h"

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
    client.Ask(Api::DebugChangeValue, {"goldKeys", 1});
    EXPECT_EQ(buy("Fusion Crate"), 409);
    EXPECT_EQ(buy("Smash Gold Crate"), 409) << "it has no price";
    EXPECT_EQ(buy("Gold Crate", "cash"), 400);
    EXPECT_EQ(client.Send(Api::BuyLootCrate, {Guid::Random(), "keys"}).status, 404);
    EXPECT_EQ(buy("Gold Crate"), 200);
    client.Restart();
    EXPECT_EQ(buy("Gold Crate"), 409) << "the key is spent";
}

TEST(BackendAdverts, CapAndCooldownHold) {
    Client client;
    client.LogIn();
    for (const int cash : {600, 900, 1200}) EXPECT_EQ(client.Ask(Api::CashForAd)->rewardAmount, cash);
    EXPECT_TRUE(client.Ask(Api::CashForAd)->lootCratePrizes);
    EXPECT_EQ(client.Send(Api::CashForAd).status, 409);
    client.Ask(Api::DebugResetAdCapPeriod, {"cash"});
    EXPECT_EQ(client.Ask(Api::CashForAd)->rewardAmount, 600);

    client.Ask(Api::DebugSetFuel, {9});
    EXPECT_EQ(client.Ask(Api::FuelForAd)->fuel->remaining, 10) << "never above the tank";
    EXPECT_EQ(client.Send(Api::FuelForAd).status, 409);
    client.Ask(Api::DebugRemoveAdCooldown, {"fuel"});
    EXPECT_EQ(client.Send(Api::FuelForAd).status, 200);
}

}  // namespace
}  // namespace torvex::backend
