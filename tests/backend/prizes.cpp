// The backend draws what the game's tables promise.
#include "backend/rules/prizes.h"
#include "backend/tables.h"
#include "core/files.h"
#include "game/data/cars/car_data.h"
#include "game/data/looks/customisation_rows.h"

namespace torvex::backend {
namespace {

using namespace game;

// One prize: its kind, which thing it is, and how much of it.
using Prize = std::tuple<RewardType, Guid, int64_t>;
using Odds = std::map<Prize, double>;  // percent

int64_t NumberOf(const std::string& look) { return static_cast<int64_t>(std::hash<std::string>()(look)); }

// As the tables promise them.
Odds OddsOf(const Shared<LootCrateData>& crate, const RollsData& roll) {
    using enum RewardType;
    using Utils = LootCrateDataUtils;
    Odds odds;
    const auto amounts = [&](RewardType kind, int32_t chance, auto rowOf) {
        const AmountRollData* row = rowOf(crate, roll.roll);
        for (size_t i = 0; row && i < row->amounts.size(); ++i)
            odds[{kind, {}, static_cast<int64_t>(row->amounts[i])}] += row->probs[i] / 100 * chance;
    };
    amounts(Cash, roll.cash, Utils::GetCashRollDataForRoll);
    amounts(Gold, roll.gold, Utils::GetGoldRollDataForRoll);
    amounts(XP, roll.xp, Utils::GetXPRollDataForRoll);
    amounts(BronzeKeys, roll.bronzekeys, Utils::GetBronzeKeysRollDataForRoll);
    amounts(SilverKeys, roll.silverkeys, Utils::GetSilverKeysRollDataForRoll);
    amounts(GoldKeys, roll.goldkeys, Utils::GetGoldKeysRollDataForRoll);
    amounts(ResourceKeys, roll.resourcekeys, Utils::GetResourceKeysRollDataForRoll);
    amounts(FusionKeys, roll.fusionkeys, Utils::GetFusionKeysRollDataForRoll);
    amounts(CustomisationCredits, roll.customisationcredits, Utils::GetCustomisationCreditsRollDataForRoll);
    for (const FusionCreditsData& row : crate->m_fusionCreditsData)
        odds[{FusionCredits, {}, row.amount * 100 + int(row.manufacturer)}] +=
            row.chance / 100 * roll.fusioncredits;

    for (int rarity = 0; rarity < kRarities; ++rarity) {
        if (const auto* weights = Utils::GetCarRollDataForRoll(crate, roll.roll))
            for (const auto& row : crate->Cars(rarity))
                odds[{Car, row.carid, 1}] += row.chance * weights->tiers.at(rarity) / 1e4 * roll.car;
        if (const auto* weights = Utils::GetAugmentRollDataForRoll(crate, roll.roll))
            for (const auto& row : crate->Augments(rarity))
                odds[{Augment, row.augmentid, 1}] +=
                    row.chance * weights->categories.at(rarity) / 1e4 * roll.augment;
        if (const auto* weights = Utils::GetResourceRollDataForRoll(crate, roll.roll))
            for (const auto& row : crate->Resources(rarity))
                odds[{Resource, row.resourceid, row.quantity}] +=
                    row.chance * weights->categories.at(rarity) / 1e4 * roll.resource;
        if (const auto* weights = Utils::GetCustomisationItemsRollDataForRoll(crate, roll.roll))
            for (const auto& row : crate->Customisations(rarity))
                odds[{Customisation, {}, NumberOf(row.customisationid)}] +=
                    row.chance * weights->categories.at(rarity) / 1e4 * roll.customisationitem;
    }
    return odds;
}

Odds DrawnOdds(const Shared<LootCrateData>& crate, const RollsData& roll) {
    constexpr int kDraws = 100'000;
    constexpr double kOne = 100.0 / kDraws;
    const auto alone = crate.Clone();
    alone->m_rolls = {roll};
    Random dice(4);
    Odds odds;
    for (int i = 0; i < kDraws; ++i) {
        const Drawn drawn = RollCrate(alone, dice);
        for (const auto& [kind, amount] : drawn.amounts) odds[{kind, {}, amount}] += kOne;
        for (const auto& [maker, amount] : drawn.fusionCredits)
            odds[{RewardType::FusionCredits, {}, amount * 100 + int(maker)}] += kOne;
        for (const Guid& id : drawn.cars) odds[{RewardType::Car, id, 1}] += kOne;
        for (const Guid& id : drawn.augments) odds[{RewardType::Augment, id, 1}] += kOne;
        for (const auto& [id, amount] : drawn.resources) odds[{RewardType::Resource, id, amount}] += kOne;
        for (const std::string& look : drawn.customisations)
            odds[{RewardType::Customisation, {}, NumberOf(look)}] += kOne;
    }
    return odds;
}

TEST(Prizes, CratesKeepTheirOdds) {
    using enum RewardType;
    for (const Shared<LootCrateData>& crate : LootCratesDatabase::Asset()->Data)
        for (const RollsData& roll : crate->m_rolls) {
            SCOPED_TRACE(crate->m_displayName + ", roll " + std::to_string(roll.roll));
            const Odds promised = OddsOf(crate, roll);
            Odds drawn = DrawnOdds(crate, roll);
            std::map<RewardType, double> promisedOfKind, drawnOfKind;
            for (const auto& [prize, chance] : promised) {
                EXPECT_NEAR(drawn[prize], chance, 0.5) << NameOf(std::get<0>(prize));
                promisedOfKind[std::get<0>(prize)] += chance;
                drawnOfKind[std::get<0>(prize)] += drawn[prize];
            }
            EXPECT_EQ(drawn.size(), promised.size()) << "it gives what it doesn't promise";

            for (const auto& [kind, chance] : {std::pair{Car, roll.car},
                                               {Augment, roll.augment},
                                               {Resource, roll.resource},
                                               {Gold, roll.gold},
                                               {Cash, roll.cash},
                                               {XP, roll.xp},
                                               {FusionCredits, roll.fusioncredits},
                                               {Customisation, roll.customisationitem},
                                               {BronzeKeys, roll.bronzekeys},
                                               {SilverKeys, roll.silverkeys},
                                               {GoldKeys, roll.goldkeys},
                                               {ResourceKeys, roll.resourcekeys},
                                               {FusionKeys, roll.fusionkeys},
                                               {CustomisationCredits, roll.customisationcredits}}) {
                EXPECT_NEAR(promisedOfKind[kind], chance, 0.2) << NameOf(kind);  // the sheets round
                EXPECT_NEAR(drawnOfKind[kind], chance, 0.5) << NameOf(kind);
            }
        }
}

// What the tables of that kind of source hold, as text.
std::string TextOf(std::initializer_list<const char*> sheets) {
    std::string text;
    for (const char* sheet : sheets)
        text += ReadFile(std::string(TORVEX_SOURCE "/content/tables/") + sheet + ".csv").value_or("");
    return text;
}

TEST(Prizes, WhatIsNotForSaleIsWhereTheShopSaysItIs) {
    using enum UnpurchasableShopItemAvailability;
    std::set<Guid> carsInCrates;
    std::set<int64_t> looksInCrates;
    for (const Shared<LootCrateData>& crate : LootCratesDatabase::Asset()->Data)
        for (const RollsData& roll : crate->m_rolls)
            for (const auto& [prize, chance] : OddsOf(crate, roll)) {
                const auto& [kind, id, number] = prize;
                if (chance > 0 && kind == RewardType::Car) carsInCrates.insert(id);
                if (chance > 0 && kind == RewardType::Customisation) looksInCrates.insert(number);
            }
    const std::string events = TextOf({"RaceEventsRewardsImport", "LadderEvents", "PvGPrizes"});
    const std::string clubs = TextOf({"ClubSeasonPrizes"}), pass = TextOf({"SeasonPassLevels"});
    const auto isIn = [](const std::string& tables, const std::string& name) {
        return tables.find(name) != tables.npos;
    };

    for (const Shared<CarData>& car : CarDatabase::All()) {
        SCOPED_TRACE(car->ModelName);
        const std::string& name = car->ModelName;
        EXPECT_EQ(car->ShowAvailableInCrates, carsInCrates.contains(car->Guid)) << "the sign for crates";
        if (car->Purchasable || !car->VisibleInStore) continue;
        switch (car->Availability) {
            case Events: EXPECT_TRUE(isIn(events, car->FamilyName)) << "with any number of stars"; break;
            case Clubs: EXPECT_TRUE(isIn(clubs, name)); break;
            case TorvexPass: EXPECT_TRUE(isIn(pass, car->Guid.ToString()) || isIn(pass, name)); break;
            case LootCrates:
            case Both: EXPECT_TRUE(carsInCrates.contains(car->Guid)); break;
            default: ADD_FAILURE() << "it has no source";
        }
    }
    Tables tables(TORVEX_SOURCE "/content/tables");
    const auto check = [&](const auto& rows) {
        for (const CustomisationItemData& look : rows)
            if (!look.purchasable && !look.factory)
                EXPECT_TRUE(look.unpurchasableshopitemavailability == LootCrates
                                ? looksInCrates.contains(NumberOf(InSet(look.key, "Halden_Coupe")))
                                : isIn(events, look.key))
                    << look.key;
    };
    check(tables.Rows<CarPaintsData>("CarPaints"));
    check(tables.Rows<CarDecalsData>("CarDecals"));
    check(tables.Rows<CarCaliperColoursData>("CarCaliperColours"));
    check(tables.Rows<CarWheelColoursData>("CarWheelColours"));
}

TEST(Prizes, ARaceGivesOneOfItsPartsAtMost) {
    constexpr int kRaces = 10'000;
    const Guid often = CarDatabase::Get(0)->Guid, rare = CarDatabase::Get(1)->Guid;
    RaceEventReward::BonusRewards bonus;
    bonus.m_nResourcesChance = {0, 0.5f};
    bonus.m_possibleResources = {{60, often, 3}, {20, rare, 1}};
    Random dice(2);
    std::map<std::map<Guid, int32_t>, int> races;
    for (int i = 0; i < kRaces; ++i) ++races[DrawResources(bonus, dice).resources];
    EXPECT_EQ(races.size(), 3u) << "nothing, or one of them";
    EXPECT_NEAR((races[{{often, 3}}]), kRaces * 0.3, kRaces * 0.02);
    EXPECT_NEAR((races[{{rare, 1}}]), kRaces * 0.1, kRaces * 0.02);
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
