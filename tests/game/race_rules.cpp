// Who may race, what a race pays and what it costs to wait less.
#include "core/json.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/events/live_event.h"
#include "game/data/levels.h"
#include "game/data/races/race_database.h"
#include "game/data/reward_item_data.h"
#include "game/data/wire/user_car.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {
namespace {

using Type = EntryCriteriaConditionType;
using Op = RaceEventEntryCriteria::EntryCriteriaOperator;

// ---------------------------------------------------------------- entry rules

// A condition that a car of tier 3 passes or fails.
Shared<EntryCriteriaCondition> Tier(bool passes) {
    // The car under test has tier 3, so a minimum of 2 lets it pass and a minimum of 4 turns it
    // away.
    const auto condition = Make<EntryCriteriaCondition>();
    condition->m_type = Type::MinTier;
    condition->m_minTier = passes ? 2 : 4;
    return condition;
}

TEST(EntryRules, JoinTheirConditions) {
    struct Case {
        Op ab, bc;
        bool a, b, c, expected;
    };
    // With None as the first operator only A counts, whatever the second one is; with None as the
    // second, C is ignored. And followed by Or reads as A and (B or C): false, false, true fails,
    // though (A and B) or C would pass. Or followed by And is refused even when all three
    // conditions hold.
    const Case cases[] = {
        {Op::None, Op::And, true, false, false, true}, {Op::None, Op::None, false, true, true, false},
        {Op::And, Op::None, true, true, false, true},  {Op::And, Op::None, true, false, true, false},
        {Op::And, Op::And, true, true, true, true},    {Op::And, Op::And, true, true, false, false},
        {Op::And, Op::Or, false, false, true, false},  {Op::And, Op::Or, true, false, true, true},
        {Op::Or, Op::None, false, true, false, true},  {Op::Or, Op::None, false, false, true, false},
        {Op::Or, Op::Or, false, false, true, true},    {Op::Or, Op::And, true, true, true, false}};
    CarData car;
    car.Tier = 3;
    for (const Case& one : cases) {
        RaceEventEntryCriteria rule;
        rule.m_conditionA = Tier(one.a);
        rule.m_conditionB = Tier(one.b);
        rule.m_conditionC = Tier(one.c);
        rule.m_operatorAB = one.ab;
        rule.m_operatorBC = one.bc;
        EXPECT_EQ(rule.Check(nullptr, car), one.expected)
            << one.a << " " << NameOf(one.ab) << " " << one.b << " " << NameOf(one.bc) << " " << one.c;
        // The count ignores the operators and adds up all three conditions. The second case counts
        // 2 although its rule fails, and the first counts 1 although its rule passes.
        EXPECT_EQ(rule.NumCriteriaMet(nullptr, car), one.a + one.b + one.c);
    }
}

// Without a list the rule judges the car it is given; with a list it asks whether the garage holds
// a fitting car. The same rule can therefore refuse a car by itself and still admit its owner.
TEST(EntryRules, JudgeOneCarOrTheGarage) {
    const Shared<CarData> coupe = CarDatabase::GetByModel("Halden_Coupe_1_Star"),
                          tombo = CarDatabase::GetByModel("Mirasaki_Tombo_1_Star");
    RaceEventEntryCriteria rule;
    rule.m_conditionA->m_type = Type::CarFamily;
    rule.m_conditionA->m_carDataFamilyName = "Halden_Coupe";
    EXPECT_TRUE(rule.Check(nullptr, *coupe));
    EXPECT_FALSE(rule.Check(nullptr, *tombo));
    // The coupe passed by itself just above, but with a list it is the owned cars that decide, and
    // there are none.
    EXPECT_FALSE(rule.Check(nullptr, *coupe, List<Shared<UserCar>>::New())) << "the garage is empty";

    const auto owned = Make<UserCar>();
    owned->carId = coupe->Guid;
    owned->upgradeEngineLevel = 3;
    // The tombo does not fit the family, yet the check passes because the owned coupe does.
    EXPECT_TRUE(rule.Check(nullptr, *tombo, {owned}));
    rule.m_upsellType = RaceEventEntryCriteria::UpsellType::Car;
    rule.m_upsellId = coupe->Guid;
    // An upsell of a car is shown only while the garage lacks that very car, which is why changing
    // the id to the tombo brings it back.
    EXPECT_FALSE(rule.ShowUpsell({owned})) << "he has one";
    rule.m_upsellId = tombo->Guid;
    EXPECT_TRUE(rule.ShowUpsell({owned}));

    EntryCriteriaCondition engine;
    engine.m_type = Type::UpgradeStageEngine;
    // The required stages are indexed by upgrade type. The owned car has engine level 3, so a
    // requirement of 3 also shows that reaching the stage exactly is enough.
    engine.m_upgradeStageComponent[static_cast<size_t>(CarUpgradeType::Engine)] = 3;
    EXPECT_TRUE(engine.Check(owned, *coupe));
    // Stages belong to the owned car and not to the model, so without an owned car the condition
    // cannot be met.
    EXPECT_FALSE(engine.Check(nullptr, *coupe));
    EXPECT_FALSE(engine.IsValid()) << "it has no name";
    engine.m_name = "Engine 3";
    EXPECT_TRUE(engine.IsValid());
    engine.m_type = Type::Manufacturer;
    engine.m_manufacturer = Manufacturer::Halden;
    // For a manufacturer condition the name comes from the maker, and the "Engine 3" still stored
    // in the name field is passed over.
    EXPECT_EQ(engine.GetName(), "Halden");
}

// Guards the shipped design data: a rule that no car in the database can meet would leave its race
// closed to everybody. Races without a rule are skipped.
TEST(EntryRules, OfTheDesignAdmitSomeCar) {
    int rules = 0;
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents()) {
        const auto rule = RaceEventsDatabase::GetEntryCriteriaByGUID(race->EntryCriteriaID);
        if (!rule) continue;
        ++rules;
        const auto upgraded = Make<UserCar>();
        // A level this high keeps a required engine stage from being the reason that no car fits,
        // so that the model itself decides.
        upgraded->upgradeEngineLevel = 99;
        const auto cars = CarDatabase::All();
        EXPECT_TRUE(std::any_of(cars.begin(), cars.end(), [&](const Shared<CarData>& car) {
            return rule->Check(upgraded, *car);
        })) << race->Name;
    }
    // Without this the test would also pass if no race had a rule and the loop checked nothing.
    EXPECT_GT(rules, 0);
}

// ---------------------------------------------------------------- rewards

TEST(Rewards, TellHowLikelyAResourceIs) {
    const Guid clip = Guid::Random(), other = Guid::Random();
    RaceEventReward reward;
    EXPECT_EQ(reward.GetResourceDropStats().chance, 0);
    // The reward and this variable share one object, so the changes made to it below are seen by
    // the reward.
    const auto bonus = reward.m_bonusRewards = Make<RaceEventReward::BonusRewards>();
    struct Case {
        std::vector<float> draws;
        float chance;
        float expected;
        int32_t least, most;
    };
    // Each entry of the draws is the chance that this draw happens, and each draw then hits the
    // resource with the given percentage. Two certain draws at 50 miss together with 0.5 * 0.5 =
    // 0.25, which leaves 0.75. The least quantity is 0 unless a hit is certain, and the most stays
    // at 7, the amount of one hit, even with two draws.
    const Case cases[] = {
        {{1, 0, 0, 0}, 50, 0.5f, 0, 7}, {{1, 1, 0, 0}, 50, 0.75f, 0, 7}, {{1}, 100, 1, 7, 7}};
    for (const Case& one : cases) {
        bonus->m_nResourcesChance = one.draws;
        bonus->m_possibleResources = {{one.chance, clip, 7}};
        const auto stats = reward.GetResourceRewardStats(clip);
        EXPECT_FLOAT_EQ(stats.chance, one.expected);
        EXPECT_EQ(stats.minQuantity, one.least);
        EXPECT_EQ(stats.maxQuantity, one.most);
        EXPECT_EQ(reward.GetResourceRewardDropChance(other), 0);
    }
    // The single draw of the last case is still set. Over all resources the least amount is now 3
    // instead of 7, since the draw may give the other one.
    bonus->m_possibleResources.push_back({100, other, 3});
    EXPECT_EQ(reward.GetResourceDropStats().minQuantity, 3);

    // A crate whose second roll always gives a common resource.
    bonus->m_possibleResources.clear();
    // With the loose resources cleared, only the crate can give one: a 50 percent chance of the
    // crate times a certain resource inside makes 0.5. The tolerance allows for rounding in the
    // sums over the crate's rolls.
    bonus->m_lootCrateChance = 50;
    bonus->m_possibleLootCrates = {{100, LootCratesDatabase::GetLootCrateByName("Bronze Crate")->m_ID, 1}};
    EXPECT_NEAR(reward.GetResourceDropStats().chance, 0.5f, 1e-3f);

    // The clone must own its bonus rewards. If it shared them, setting the chance to 0 in the copy
    // would change the original as well.
    const auto copy = reward.Clone();
    copy->m_bonusRewards->m_lootCrateChance = 0;
    EXPECT_EQ(bonus->m_lootCrateChance, 50);
}

// Milestone races that pay nothing else show it.
TEST(Rewards, ABronzeCrateAlwaysHoldsACommonPart) {
    LiveEventRaceReward reward;
    reward.lootCrateId = LootCratesDatabase::GetLootCrateByName("Bronze Crate")->m_ID;
    // The crate itself has to be certain, or nothing inside it could be guaranteed.
    reward.lootCrateWinProbability = 100;
    const auto part = RewardItemData::GetGuaranteedResourceFromLiveEventRaceRewardLootCrate(reward, true);
    // A missing part counts as category 0, so the check fails instead of reading through null.
    EXPECT_EQ(part ? part->m_category : 0, 1);
}

// Rolls are numbered from 1. The main rows are found by position, so roll 3 is index 2, and 0 and
// 4 fall outside the three rows. The cash rows carry their own roll number and are searched for
// it.
TEST(Crates, FindTheRowsOfARoll) {
    const auto crate = Make<LootCrateData>();
    crate->m_rolls.resize(3);
    crate->m_rolls[2].cash = 5;
    // Two rows for roll 2 show that the first match wins, with 100 and not 200; no row has number
    // 1, so that roll finds nothing.
    crate->m_cashRolls = {{2, {100}, {100}}, {2, {200}, {100}}};
    using Utils = LootCrateDataUtils;
    EXPECT_EQ(Utils::GetRollsDataForRoll(crate, 3)->cash, 5);
    EXPECT_EQ(Utils::GetRollsDataForRoll(crate, 0), nullptr);
    EXPECT_EQ(Utils::GetRollsDataForRoll(crate, 4), nullptr);
    EXPECT_EQ(Utils::GetCashRollDataForRoll(crate, 2)->amounts.front(), 100);
    EXPECT_EQ(Utils::GetCashRollDataForRoll(crate, 1), nullptr);
    EXPECT_EQ(Utils::GetXPRollDataForRoll(nullptr, 1), nullptr);
}

// ---------------------------------------------------------------- levels and waits

TEST(Levels, TheNearestRowCounts) {
    // Levels outside the table are clamped: 0 reads as level 1, and 99 as level 80, the last one.
    EXPECT_EQ(Levelling::GetMaxLevel(), 80);
    EXPECT_EQ(Levelling::GetXPToNextLevel(0), Levelling::GetXPToNextLevel(1));
    EXPECT_EQ(Levelling::GetXPToNextLevel(99), Levelling::GetXPToNextLevel(80));
    EXPECT_GT(Levelling::GetXPToNextLevel(2), Levelling::GetXPToNextLevel(1));
    // A quarter of the XP needed at level 79 gives a progress of 0.25. At the highest level the
    // same XP gives 1, because there is no next level to work towards.
    const auto xp = static_cast<float>(Levelling::GetXPToNextLevel(79)) / 4;
    EXPECT_EQ(std::pair(Levelling::GetProgress(79, xp), Levelling::GetProgress(80, xp)),
              std::pair(0.25f, 1.0f));
}

TEST(Waits, CostByTheSecond) {
    const auto table = Make<CostToSkipDatabase>();
    double now = 0;
    // The clock reads the variable by reference, so assigning to it moves the time for generators
    // that already exist.
    const auto clock = [&] { return now; };
    EXPECT_FALSE(CostToSkipGenerator(table, 10, clock).IsValid());
    EXPECT_EQ(table->TryGetCurrentSkipGoldCost(10), std::nullopt);
    // Each row holds an upper limit in seconds and the gold for one second. 30 s cost 30 * 2 = 60,
    // and 61 s fall into the next row and cost 61 * 1. 100000 s lie beyond the last limit and
    // still use its rate, giving 50000. 0.4 s come to 0.8, which is charged as 1.
    table->SkipCostArray = {{60, 2}, {3600, 1}, {86400, 0.5f}};
    for (const auto& [seconds, cost] : {std::pair{30.0f, 60}, {61.0f, 61}, {100000.0f, 50000}, {0.4f, 1}})
        EXPECT_EQ(table->TryGetCurrentSkipGoldCost(seconds), cost) << seconds;

    // 4000 s lie in the last row and cost 4000 * 0.5 = 2000. After 400 s exactly 3600 remain, and
    // as the limit belongs to its row the rate is now 1, so the price rises to 3600.
    CostToSkipGenerator generator(table, 4000, clock);
    EXPECT_EQ(generator.GetNextCost(), 2000);
    now = 400;
    EXPECT_EQ(generator.GetNextCost(), 3600);
    // The table alone would ask 2500 for 5000 s, but the generator keeps the rate of 1 it has
    // already reached.
    EXPECT_EQ(generator.GetNextCost(5000), 5000) << "a bracket never steps up";
    // The wait is long over by now, and the cost stays at 1 instead of falling to 0 or below.
    now = 9000;
    EXPECT_EQ(generator.GetNextCost(), 1);
    // Given only a duration, the generator takes its prices from the shared database.
    EXPECT_EQ(CostToSkipGenerator(4000).GetNextCost(),
              CostToSkipDatabase::Get()->TryGetCurrentSkipGoldCost(4000));
}

// ---------------------------------------------------------------- tiers

TEST(Tiers, FindLiveEventsByTheirPlace) {
    TierData tier;
    const Guid id = Guid::Random();
    const auto onMap = Make<TierEvent>("Map"), inHub = Make<TierEvent>("Hub");
    inHub->AddRaceEvent(Make<TierRaceEventData>());
    tier.PvELadderEventHubList.Set(id, inHub);
    // No ladder is slotted on the map yet, so the search goes on to the hub.
    EXPECT_EQ(tier.GetFirstTierRaceEventData(RaceEventType::LiveLadder), inHub->RaceEvents.First());
    tier.PvELadderEventSlotted.Set(MapSlotIndex::LiveLadder1, onMap);
    // The map's event has no races, yet it hides the hub's: the search stops at the first event
    // found, not at the first with a race.
    EXPECT_EQ(tier.GetFirstTierRaceEventData(RaceEventType::LiveLadder), nullptr) << "the map comes first";

    const auto find = [&](RaceEventType kind, MapSlotIndex slot, Guid hub = {}) {
        return tier.GetTierEvent(kind, slot, hub);
    };
    EXPECT_EQ(find(RaceEventType::LiveLadder, MapSlotIndex::LiveLadder1), onMap);
    // Many events can share the hub, so the slot alone is not enough there and the id selects one.
    // An unknown id finds nothing.
    EXPECT_EQ(find(RaceEventType::LiveLadder, MapSlotIndex::Hub, id), inHub);
    EXPECT_EQ(find(RaceEventType::LiveLadder, MapSlotIndex::Hub, Guid::Random()), nullptr);
    EXPECT_EQ(find(RaceEventType::LiveLadder2, MapSlotIndex::LiveLadder2), nullptr);
    // The plain ladder is a field of the tier and needs no slot.
    EXPECT_EQ(find(RaceEventType::Ladder, MapSlotIndex::None), tier.LadderEvent);
    tier.PvELadderEventSlotted.Remove(MapSlotIndex::LiveLadder1);
    // A lookup by slot does not fall back to the hub, unlike the search for the first race above.
    EXPECT_EQ(find(RaceEventType::LiveLadder, MapSlotIndex::LiveLadder1), nullptr);
}

TEST(Tiers, BossesOpenTheDailyRaces) {
    const auto tier = TierDatabase::Get(CarClass::Road, 1);
    const auto progress = Make<UserTier>();
    const auto isOpen = [&](RaceEventType kind) {
        return TierDataUtils::IsBossLockedRaceUnlocked(kind, tier, progress);
    };
    EXPECT_FALSE(isOpen(RaceEventType::Daily));
    progress->bossRacesWon = 99;
    EXPECT_TRUE(isOpen(RaceEventType::Daily));
    // Boss wins open the daily races but not the boss races, for which this function answers no.
    EXPECT_FALSE(isOpen(RaceEventType::Boss));
    progress->bossRacesWon = 0;
    // One attempt is enough without any boss win, so a player who has already driven daily races
    // keeps them.
    progress->dailyRacesAttempted = 1;
    EXPECT_TRUE(isOpen(RaceEventType::Daily));
}

// ---------------------------------------------------------------- live events

TEST(LiveEvents, HaveTheirDefaults) {
    // The text leaves out the class, the highest player level, the slot and the map edge flag, so
    // the checks below see what the parser leaves in absent fields.
    const auto ladder = ParseJson<LadderEvent>(
        R"({"id": "3f2504e0-4f89-11d3-9a0c-0305e82c3301", "totalRungs": 4, "currentRung": {"lapCount": 2,
            "winConditionRequirement": 3, "opponents": [{"pp": 180}, {"pp": 170}]}})");
    EXPECT_EQ(ladder->carClass, CarClass::Road);
    EXPECT_EQ(ladder->maxPlayerLevel, Levelling::GetMaxLevel());
    EXPECT_EQ(static_cast<int>(ladder->slotIndex), 0);
    EXPECT_TRUE(ladder->showOnMapEdge);
    EXPECT_EQ(ladder->currentRung->lapCount, 2);
    // The requirement counts opponents from 1: 3 points past the two listed and gives 0, and 2
    // selects the second with 170.
    EXPECT_EQ(ladder->currentRung->OpponentPP(), 0) << "the third of two";
    ladder->currentRung->winConditionRequirement = 2;
    EXPECT_EQ(ladder->currentRung->OpponentPP(), 170);
}

TEST(LiveEvents, ReadTheValuesOfConditions) {
    using T = LiveEventEntryCriteriaType;
    struct Case {
        T type;
        std::optional<std::string> value;
        std::optional<int32_t> number;
        std::optional<std::string> text;
    };
    // Numbers may have spaces around them and one sign, but the whole text must be used and must
    // fit 32 bits, so "3a", "+-3" and 99999999999 give none. An empty text is no number, yet it is
    // a valid text for a family. Each type fills at most one of the two answers, and unknown types
    // such as 77 fill neither.
    const Case cases[] = {
        {T::MinTier, "3", 3, {}},    {T::MinTier, " -3 ", -3, {}}, {T::MinTier, "+3", 3, {}},
        {T::MinTier, "+-3", {}, {}}, {T::MinTier, "3a", {}, {}},   {T::MinTier, {}, {}, {}},
        {T::MinTier, "", {}, {}},    {T::CarFamily, "", {}, ""},   {T::CarFamily, "3", {}, "3"},
        {T::None, "3", {}, {}},      {T{77}, "3", {}, {}},         {T::MinTier, "99999999999", {}, {}}};
    for (const Case& one : cases) {
        LiveEventEntryCriteriaCondition condition;
        condition.type = one.type;
        condition.value = one.value;
        EXPECT_EQ(condition.valueAsInt(), one.number) << one.value.value_or("none");
        EXPECT_EQ(condition.valueAsString(), one.text) << one.value.value_or("none");
    }
}

}  // namespace
}  // namespace torvex::game
