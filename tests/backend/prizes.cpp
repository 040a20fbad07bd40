// The backend draws what the game's tables promise.
#include "backend/rules/prizes.h"
#include "game/data/cars/car_data.h"

namespace torvex::backend {
namespace {

using namespace game;

// Chances of a crate's rows, added up as the game shows them, beside those of 100,000 draws.
TEST(Prizes, CratesKeepTheirOdds) {
    constexpr int kDraws = 100'000;
    Random dice(4);
    for (const Shared<LootCrateData>& crate : LootCratesDatabase::Asset()->Data) {
        SCOPED_TRACE(crate->m_displayName);
        std::map<RewardType, double> expected;
        std::map<Guid, double> ofResource;
        for (const RollsData& roll : crate->m_rolls) {
            expected[RewardType::Car] += roll.car;
            expected[RewardType::Augment] += roll.augment;
            const ResourceRollData* weights =
                LootCrateDataUtils::GetResourceRollDataForRoll(crate, roll.roll);
            for (size_t i = 0; weights && i < weights->categories.size(); ++i)
                for (const ResourceChanceData& row : crate->Resources(static_cast<int>(i)))
                    ofResource[row.resourceid] += static_cast<double>(row.chance) * weights->categories[i] /
                                                  100 * roll.resource / 100 * row.quantity;
        }
        std::map<RewardType, double> drawn;
        std::map<Guid, double> resources;
        for (int i = 0; i < kDraws; ++i) {
            const Drawn prize = RollCrate(crate, dice);
            drawn[RewardType::Car] += static_cast<double>(prize.cars.size());
            drawn[RewardType::Augment] += static_cast<double>(prize.augments.size());
            for (const auto& [id, amount] : prize.resources) resources[id] += amount;
        }
        for (const auto& [kind, chance] : expected)
            EXPECT_NEAR(drawn[kind] * 100 / kDraws, chance, 0.5) << NameOf(kind);
        for (const auto& [id, chance] : ofResource) EXPECT_NEAR(resources[id] * 100 / kDraws, chance, 2.5);
    }
}

TEST(Prizes, ACertainCarComesBeforeTheRarities) {
    const auto crate = Make<LootCrateData>();
    const Guid certain = CarDatabase::Get(3)->Guid;
    crate->m_rolls.resize(1);
    crate->m_rolls[0].roll = 1;
    crate->m_rolls[0].car = 100;
    crate->m_carRolls = {{1, certain.ToString(), {100}}};
    crate->m_carCommonData = {{CarDatabase::Get(0)->Guid, "", 100}};
    Random dice(1);
    EXPECT_EQ(RollCrate(crate, dice).cars, std::vector{certain});
    crate->m_carRolls[0].overridecar = "no car";
    EXPECT_EQ(RollCrate(crate, dice).cars, std::vector{CarDatabase::Get(0)->Guid});
}

}  // namespace
}  // namespace torvex::backend
