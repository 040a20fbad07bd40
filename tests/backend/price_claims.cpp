// What the shop says about its prices is worked out from the tables, so no changed price makes it untrue.
#include <regex>

#include "backend/rules/offers.h"
#include "backend/tables.h"
#include "core/files.h"
#include "game/data/cars/car_data.h"
#include "game/data/levels.h"
#include "game/data/offer_rules.h"
#include "platform/data/store_records.h"

namespace torvex::backend {
namespace {

using namespace game;

// Holds just those columns of the season pass sheet that a price depends on: what a level of the
// paid pass gives and the gold it costs to skip it.
struct PassPriceRow {
    REGISTERED_VALUE(PassPriceRow)
    std::string type;
    int32_t amount = 0, costToSkip = 0;
};
DESCRIBE_VALUE(PassPriceRow) {
    KEYS("proRewardType", type, "proRewardAmount", amount, "costToSkip", costToSkip);
}

// Turns the amounts of the game into dollars by way of the store's own packs, so that each test
// can set a claim against a real price.
class PriceClaims : public testing::Test {
protected:
    // In dollars.
    double Dollars(const std::string& product) const {
        // The product must be in the sheet. Prices are kept there as text.
        return std::stod(std::ranges::find(m_products, product, &StoreProductRow::id)->price);
    }
    // Outside sales, the smallest first.
    std::vector<StoreProductRow> PacksOf(const std::string& currency) const {
        std::vector<StoreProductRow> packs;
        // Keeps the order of the sheet, which therefore has to list the packs of a currency from
        // small to large. Sale packs are told by the end of their id.
        std::ranges::copy_if(m_products, std::back_inserter(packs), [&](const StoreProductRow& product) {
            return product.item == currency && !product.id.ends_with("_offer");
        });
        return packs;
    }
    // The cheapest packs that hold so much.
    double Worth(const std::string& currency, int32_t amount) const {
        // Tries each pack as the next purchase and prices the rest the same way; going over the
        // amount is fine. With packs of 100 for $1 and 500 for $4, 450 costs $4, not $5.
        // Quantities must be above zero, or the rest would never shrink.
        if (amount <= 0) return 0;
        double least = std::numeric_limits<double>::infinity();
        for (const StoreProductRow& pack : PacksOf(currency))
            least = std::min(least, std::stod(pack.price) + Worth(currency, amount - pack.quantity));
        return least;
    }

    // Must stay above the two references, which are set from it in the order of declaration.
    const Tables m_tables{TORVEX_SOURCE "/content/tables"};
    const std::vector<StoreProductRow>& m_products = m_tables.Rows<StoreProductRow>("StoreProducts");
    const std::vector<PassPriceRow>& m_levels = m_tables.Rows<PassPriceRow>("SeasonPassLevels");
};

TEST_F(PriceClaims, TheLargestPackIsTheBestValue) {
    for (const char* currency : {"Cash", "Gold", "GoldKey", "SilverKey", "BronzeKey"}) {
        const auto packs = PacksOf(currency);
        // Each pack must beat the one before it, which makes the last one the best.
        for (size_t i = 1; i < packs.size(); ++i)
            EXPECT_LT(std::stod(packs[i].price) / packs[i].quantity,
                      std::stod(packs[i - 1].price) / packs[i - 1].quantity)
                << packs[i].id;
    }
}

TEST_F(PriceClaims, ThePassIsWorthAsManyTimesItsPriceAsItSays) {
    double worth = 0;
    // The pass and the store name the same currency differently, hence the pairs.
    for (const auto& [reward, currency] :
         {std::pair("GoldKeys", "GoldKey"), std::pair("SilverKeys", "SilverKey"), std::pair("Gold", "Gold"),
          std::pair("Cash", "Cash")}) {
        int32_t amount = 0;
        for (const PassPriceRow& level : m_levels) amount += level.type == reward ? level.amount : 0;
        worth += Worth(currency, amount);
    }
    const std::string popup =
        *ReadFile(TORVEX_SOURCE "/content/templates/ui/season_pass/TorvexPassProPassPopup.yaml");
    std::smatch times;
    // The match points into popup, so that string has to outlive it.
    ASSERT_TRUE(std::regex_search(popup, times, std::regex("m_proPassButtonValueString: \"(\\d+)\"")));
    // If the popup said 5 and the pass cost $9.99, the rewards would have to be worth at least
    // $49.95.
    EXPECT_GE(worth, std::stod(times[1]) * Dollars("torvex_racing_torvex_pass_pro"));
}

TEST_F(PriceClaims, TheVeteranPassAsksNoMoreForItsLevelsThanTheirGoldCosts) {
    int32_t gold = 0;
    // Adds up the skip costs of the first levels in the sheet, as many as the veteran pass
    // unlocks.
    for (int i = 0; i < m_tables.Number("SeasonPass", "levelsUnlockedWithVeteranPass"); ++i)
        gold += m_levels[static_cast<size_t>(i)].costToSkip;
    const double worth = Worth("Gold", gold);
    EXPECT_LE(Dollars("torvex_racing_torvex_pass_veteran_upgrade"), worth);
    EXPECT_LE(Dollars("torvex_racing_torvex_pass_veteran"), Dollars("torvex_racing_torvex_pass_pro") + worth);
}

TEST_F(PriceClaims, OffersNameRealReductions) {
    int named = 0;
    for (const Shared<Offer>& offer :
         PublishedOffers(m_tables, *DateTime::ParseIso("2026-03-07T12:00:00Z"))) {
        EXPECT_EQ(offer->optionalText.value_or("").find('%'), std::string::npos)
            << *offer->name << ": nothing works this share out";
        std::smatch prices;
        // From "for 10,500, not 12,500" this takes 10,500 and 12,500, leaving out the comma
        // between them. The first must be the offer's price and the second the car's usual cost.
        if (!std::regex_search(*offer->name, prices, std::regex("for ([\\d,]+), not ([\\d,]+)"))) continue;
        ++named;
        EXPECT_EQ(prices[1], Format("{0:N0}", PriceOf(*offer).amount)) << *offer->name;
        EXPECT_EQ(prices[2], Format("{0:N0}", CarDatabase::GetByGUID(offer->carId)->Cost)) << *offer->name;
    }
    // If the names were worded differently, nothing would match and the checks above would be
    // skipped without notice.
    EXPECT_EQ(named, 1);
}

TEST_F(PriceClaims, AShorterWaitNeverCostsMoreToSkip) {
    const auto& table = *CostToSkipDatabase::Get();
    // Compares every second of a day with the one before, and stops at the first drop in price so
    // as not to report thousands.
    for (int seconds = 2; seconds <= 86'400; ++seconds)
        ASSERT_GE(*table.TryGetCurrentSkipGoldCost(static_cast<float>(seconds)),
                  *table.TryGetCurrentSkipGoldCost(static_cast<float>(seconds - 1)))
            << seconds << " s";
}

}  // namespace
}  // namespace torvex::backend
