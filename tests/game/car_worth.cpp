// Performance points, fusion value, difficulty, ladders, bosses, filters and sorters.
#include <cstdio>

#include "core/enum_utils.h"
#include "core/events/game_event_codes.h"
#include "core/list.h"
#include "engine/uikit/sprite.h"
#include "game/car_body/global_car_params.h"
#include "game/data/cars/manufacturer_database.h"
#include "game/data/events/milestone_event.h"
#include "game/data/events/smash_event.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/car_ladder.h"
#include "game/data/races/race_database.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/car_filters.h"
#include "game/garage/car_sorters.h"
#include "game/player/race_event_payload.h"
#include "game/race/race_difficulty.h"
#include "game/synced_player.h"

namespace torvex::game {
namespace {

// Both models are stored in the game's own car table. The tests below count on the first being a
// one-star Halden car whose fusion chain reaches three stars.
constexpr const char *kCoupe = "Halden_Coupe_1_Star", *kTombo = "Mirasaki_Tombo_1_Star";
using Part = CarUpgradeType;

// Fixture for the tests of what a car is worth. It can swap the large upgrade tables for small
// ones whose sums can be worked out by hand, and can hand augments to a car the way the network
// does. Tests that skip UseSmallTables run on the game's own tables.
class CarWorth : public SyncedPlayer {
protected:
    // Tests write straight into the shared CarData, upgrade tables and race list, for example
    // BasePP, Fusable or FuseNextCarId. Without these calls such a change would leak into the next
    // test. They run before the base class takes the player down.
    ~CarWorth() override {
        CarUpgradesDatabase::Forget();
        CarDatabase::Forget();
        RaceEventsDatabase::Forget();
    }

    // A car of 100 PP in a tier of ten levels. Each stage is worth 1 fusion point, and every third has a slot.
    static Shared<CarData> UseSmallTables(float leading, float linear, float constant) {
        const auto tier = Make<TierUpgradesData>();
        // The list holds one entry per tier and only one tier is given, so a car moved to tier 2
        // has no upgrades at all. CataloguePP relies on that.
        tier->MaxLevel = {10};
        for (const Part type : CarRules::kCarUpgradeTypes)
            for (int level = 0; level < 10; ++level) {
                const auto stage = Make<UpgradeStage>();
                stage->FusionPoints = 1;
                // Of levels 0 to 9, the levels 2, 5 and 8 get a slot. MinSlotStars below is an
                // integer division, so those slots ask for 0, 1 and 2 stars, and a one-star car
                // can use the first two.
                stage->Slot = level % 3 == 2;
                stage->MinSlotStars = level / 4;
                tier->GetUpgradeStages(type).Add(stage);
            }
        const auto upgrades = Make<CarUpgradesDatabaseAsset>();
        upgrades->TiersUpgradesData.Add(tier);
        // Two augments of equal pp and fusion points, one for Halden and one for no maker, so a
        // choice between them can't rest on their value. Both are for the engine, which leaves the
        // slots of the other parts without a matching augment.
        for (const Manufacturer maker : {Manufacturer::Halden, Manufacturer::None}) {
            const auto augment = Make<UpgradeAugmentsData>();
            augment->id = Guid::Random();
            augment->displayname = NameOf(maker);
            augment->carupgradetype = Part::Engine;
            augment->manufacturer = maker;
            augment->pp = 7;
            augment->fusionpoints = 30;
            upgrades->Augments.Add(augment);
        }
        CarUpgradesDatabase::SetDatabaseAsset(upgrades);

        // This is the database's own object, not a copy. A second call with other coefficients
        // therefore also changes the car that an earlier call returned.
        const Shared<CarData> car = CarDatabase::GetByModel(kCoupe);
        car->BasePP = 100;
        car->UpgradeLeadingCoefficient = leading;
        car->UpgradeCoefficient = linear;
        car->UpgradeConstant = constant;
        return car;
    }

    // Gives the car one augment for each kind by routing the list as a network message, so the
    // receiving code runs as well. The owner is found through userCarId. A kind may be an id that
    // is in no table.
    static void Fit(const UserCar& car, const std::vector<Guid>& kinds) {
        const auto augments = List<Shared<UserAugment>>::New();
        for (const Guid& kind : kinds) {
            augments.Add(Make<UserAugment>());
            augments.Last()->augmentId = kind;
            augments.Last()->userCarId = car.userCarId;
        }
        EventRouter::Route(GameEventCode::Network_ReceivedUserAugments, augments);
    }
};

TEST_F(CarWorth, CataloguePP) {
    const Shared<CarData> car = UseSmallTables(2.5f, 10, 3);
    // The upgrade PP is a quadratic in the total number of levels: 2.5 * 4 * 4 + 10 * 4 + 3 = 83.
    EXPECT_EQ(CarRules::CarUpgradeTotalPP(*car, 4), 83);
    // Ten levels, counted from 0, allow nine upgrades for each of the six parts, 54 in all: 2.5 *
    // 54 * 54 + 10 * 54 + 3 = 7833. BasePP comes on top.
    EXPECT_EQ(CarRules::CalculateMaxPPWithoutAugments(car), 100 + 7833);
    EXPECT_EQ(CarRules::CalculateMaxPP(car), 100 + 7833 + 2 * 7) << "the third slot needs two stars";
    UpgradeStage& first = *CarUpgradesDatabase::GetUpgradesData(car->Tier)->Engine[2];
    // Both augments fit a Halden car and are worth the same 7 PP. The one without a maker is
    // expected, although it was added second.
    EXPECT_EQ(CarRules::GetBestAugment(Part::Engine, Manufacturer::Halden, first)->manufacturer,
              Manufacturer::None);
    // The stage is changed inside the installed table through the reference, so the next
    // calculation sees it. Only the slot at level 5 still takes an augment, which leaves 7 of the
    // 14 PP.
    first.SlotRarity = {1};
    EXPECT_EQ(CarRules::CalculateMaxPP(car), 100 + 7833 + 7) << "no augment fits the first slot";
    EXPECT_EQ(CarRules::CalculateUpgradedPP(nullptr, 4), 0);

    // The result is dropped because car is the same object and now has these coefficients. With no
    // levels the upgrade part is 7.9, which is cut to 7 and not rounded to 8.
    UseSmallTables(0, 1, 7.9f);
    EXPECT_EQ(CarRules::CalculateMinPP(car), 107);
    // A fraction is multiplied by the ten levels and rounded to the nearest whole level, halves
    // going to the even one: 2.5 gives 2, 3.5 gives 4 and 4.5 gives 4. A negative fraction counts
    // as level 0.
    for (const auto& [fraction, levels] : {std::pair{0.25f, 2}, {0.35f, 4}, {0.45f, 4}, {-0.5f, 0}})
        EXPECT_EQ(CarRules::CalculatePP(car, fraction, 0, 0, 0, 0, 0), 107 + levels) << fraction;

    // The sum no longer fits an int32_t. The result is pinned to the lowest value, so that a
    // change in how the conversion is done shows up here.
    car->UpgradeConstant = 1e20f;
    EXPECT_EQ(CarRules::CarUpgradeTotalPP(*car, 0), std::numeric_limits<int32_t>::min());
    // UpgradeConstant is still 1e20 here, so a result of 100 also shows that the constant is left
    // out when the tier has no upgrade data.
    car->Tier = 2;
    EXPECT_EQ(CarRules::CalculateMaxPP(car), 100) << "a tier without upgrades";
}

TEST_F(CarWorth, OwnedCars) {
    // With a leading coefficient of 0 each level adds 10 PP, and the constant adds 3.
    const Shared<CarData> model = UseSmallTables(0, 10, 3);
    const Shared<UserCar> stock = MakeCar(kCoupe), car = MakeCar(kCoupe);
    car->upgradeEngineLevel = 3;
    car->upgradeTyresLevel = 2;
    // The upgrade to level 2 is still running for another minute, so the tyres count as level 1.
    // With the engine's 3 that makes four levels, the number behind most sums below.
    car->upgradeTyresCompletionTime = Game::ServerUtcDateTime().AddSeconds(60);
    // The first kind is the engine augment without a maker, worth 7 PP. The random one is in no
    // table and must add nothing, neither PP nor fusion points.
    Fit(*car,
        {CarUpgradesDatabase::GetAugments(Part::Engine, Manufacturer::None).First()->id, Guid::Random()});

    // Four finished levels give 4 * 10 + 3 = 43, and the known augment gives 7.
    EXPECT_EQ(CarDataUtils::CalculatePP(car), 100 + 43 + 7);
    // One level more than now: 100 + 5 * 10 + 3 + 7 = 160.
    EXPECT_EQ(CarDataUtils::CalculateNextUpgradePP(car), 160);
    // A car without upgrades has no level to step back to, so the count stays at 0 and the
    // constant remains: 100 + 3.
    EXPECT_EQ(CarDataUtils::CalculatePreviousUpgradePP(stock), 103);
    // Without an owned car the result is the bare BasePP, without even the constant of 3. A car
    // whose model is unknown is worth 0, as the next line shows.
    EXPECT_EQ(CarDataUtils::CalculatePP(model, nullptr), 100);
    EXPECT_EQ(CarDataUtils::CalculatePP(MakeCar("")), 0);
    // The track's numbers take the place of the car's base and coefficients: 1 * 4 * 4 = 16, 2 * 4
    // = 8 and a base of 50. The augment's 7 PP are added unchanged.
    EXPECT_EQ(CarDataUtils::CalculatePPForTrack(car, {1, 2, 50}), 50 + 16 + 8 + 7);
    const Shared<CarData> next = CarDatabase::GetByGUID(model->FuseNextCarId);
    // The next car of the chain takes over the four finished levels and the augment. The running
    // tyre upgrade isn't carried over as a level.
    EXPECT_EQ(CarDataUtils::CalculatePPWithTransferredUpgrades(next, car),
              CarRules::CalculateUpgradedPP(next, 4) + 7);

    // Each part counts its stages from 0 up to its level, so even a car without upgrades gets one
    // point for each of the six parts.
    EXPECT_EQ(CarDataUtils::CalculateFusionPointsConversionValue(stock), model->FusionPointsValue + 6);
    // The engine at level 3 counts four stages, the tyres at level 1 count two and the other four
    // parts one each, together 10. The augment adds its 30 fusion points.
    EXPECT_EQ(CarDataUtils::CalculateFusionPointsConversionValue(car), model->FusionPointsValue + 10 + 30);
    model->Fusable = false;
    EXPECT_EQ(CarDataUtils::CalculateFusionPointsConversionValue(car), 0);
    // Levels are written counting from 1, so level 3 reads as 4. The tyres read as 2 since their
    // running upgrade isn't finished.
    EXPECT_EQ(CarDataUtils::ComposeUpgradeString(car), "1,1,4,1,1,2");
    EXPECT_EQ(CarDataUtils::ComposeAugmentsString(car), "None");
}

// Walking the chain has to stop for each way it can end: no next id, an id that leads back to the
// first car, and an id that no car has. The loop back would otherwise never finish. The answer
// stays at three stars in each case.
TEST_F(CarWorth, TheFusionChainAlwaysEnds) {
    const Shared<CarData> first = CarDatabase::GetByModel(kCoupe),
                          last = CarDatabase::GetByModel("Halden_Coupe_3_Star");
    for (const Guid& behindTheLast : {Guid(), first->Guid, Guid::Random()}) {
        last->FuseNextCarId = behindTheLast;
        EXPECT_EQ(CarRules::CalculateMaxStars(first), 3);
    }
}

TEST_F(CarWorth, MakersHaveBadgesAndCredits) {
    EXPECT_EQ(CarRules::GetManufacturerImageName(*CarDatabase::GetByModel(kCoupe), true), "Halden_Thumb");
    // Some makers have a different badge for the panel, so the name can't be built from the maker
    // and the size alone.
    EXPECT_EQ(CarRules::GetManufacturerImageName(*CarDatabase::GetByFamilyName("Pip_City_S").First(), false),
              "Pip_alt_Panel");
    for (const Manufacturer maker : EnumUtils::GetValues<Manufacturer>()) {
        const auto data = ManufacturerDatabase::GetByManufacturerId(maker);
        // A maker added to the enum without an entry in the database fails here. None is the one
        // value that must have no entry. The assertion ends the test, so later makers go unchecked
        // until the first gap is filled.
        ASSERT_EQ(data != nullptr, maker != Manufacturer::None);
        if (data) EXPECT_TRUE(torvex::Resources::Load<Sprite>(data->FusionCreditImage())) << NameOf(maker);
    }
}

TEST_F(CarWorth, SelectionsOfAugmentsAndResources) {
    using Database = CarUpgradesDatabase;
    EXPECT_EQ(Database::GetAugments(Part::Engine, 0), Database::GetAugments(Part::Engine, 0))
        << "the stored lists";
    // The result is keyed by maker, and the last argument keeps only the listed categories. The
    // category is checked again below through GetAugment, which needs both the id and the right
    // part: the same id under Tyres finds nothing.
    const auto rare =
        Database::GetAugments(Part::Engine, List{Manufacturer::None, Manufacturer::Arden}, List{3});
    ASSERT_EQ(rare[Manufacturer::None].Count(), 1);
    const Guid id = rare[Manufacturer::None].First()->id;
    EXPECT_EQ(Database::GetAugment(id, Part::Engine)->category, 3);
    EXPECT_FALSE(Database::GetAugment(id, Part::Tyres));

    const auto resources = Database::GetResources(Part::Engine, 2, CarClass::None, Manufacturer::None);
    EXPECT_EQ(resources[Manufacturer::None].First(), Database::GetResource("Spark Plug"));
    // A class narrows the selection: the resource that belongs to no class isn't offered when Road
    // is asked for. The maker's key is still there, with an empty list.
    EXPECT_TRUE(
        Database::GetResources(Part::Engine, 2, CarClass::Road, Manufacturer::None)[Manufacturer::None]
            .IsEmpty());
    // Tiers count from 1, so 0 gives null and not the first tier.
    EXPECT_FALSE(Database::GetUpgradesData(0));
    // A missing resource set comes back as an object that says it doesn't exist, so the caller can
    // go on. The gap is reported in the log.
    EXPECT_FALSE(Database::GetResourcesData(1, "halden_coupe", Part::Intake).Exists());
    EXPECT_EQ(LinesWith("No resources setup for halden_coupe (1) - Intake"), 1);
}

// ---------------------------------------------------------------- difficulty

Shared<DifficultyThresholdOverride> Thresholds(float easy, float medium, float hard) {
    const auto thresholds = Make<DifficultyThresholdOverride>();
    thresholds->easyDifficultyThreshold = easy;
    thresholds->mediumDifficultyThreshold = medium;
    thresholds->hardDifficultyThreshold = hard;
    return thresholds;
}

// A difficulty runs from 0, the easiest, to 3, the hardest, and comes from the car's PP divided by
// the opponents'. The steps below add one source of thresholds at a time to the same race, to show
// which source wins.
TEST_F(CarWorth, DifficultyByThresholds) {
    const EventDifficultiesAsset& table = *EventDifficultiesAsset::Get();
    RaceEventData race;
    const auto index = [&](float pp, const Shared<DifficultyThresholdOverride>& given,
                           bool ignoresFixed = false) {
        return table.CalculateRaceEventDifficultyIndex(race, pp, 100, given, ignoresFixed);
    };
    // The opponents have 100 PP, so the ratio is pp / 100. A ratio equal to a threshold still
    // earns the easier level: 75 gives 1 and 50 gives 2, while 49 falls below the last threshold
    // and gives 3.
    for (const auto& [pp, expected] : {std::pair{100.0f, 0}, {80, 1}, {75, 1}, {60, 2}, {50, 2}, {49, 3}})
        EXPECT_EQ(index(pp, Thresholds(1, 0.75f, 0.5f)), expected) << pp;

    // Without thresholds from the caller or the race, those in the asset apply. There a lead of 14
    // percent isn't enough for the easiest level.
    EXPECT_EQ(index(114, nullptr), 1) << "the tuning's";
    race.ThresholdDifficultyOverride = true;
    // These are out of reach for equal cars: the ratio of 1 is below even the lowest threshold of
    // 2, hence 3. Thresholds passed by the caller still go first.
    race.ThresholdDifficultyOverrideValues = Thresholds(4, 3, 2);
    EXPECT_EQ(index(100, nullptr), 3) << "the race's own";
    EXPECT_EQ(index(100, Thresholds(1, 1, 1)), 0) << "the given ones";
    // A fixed difficulty wins over the race's thresholds unless the caller asks to ignore it. It
    // needs no car either, as the last check with a null car shows.
    race.DifficultyOverride = 2;
    EXPECT_EQ(index(100, nullptr), 2);
    EXPECT_EQ(index(100, nullptr, true), 3);
    EXPECT_EQ(table.CalculateRaceEventDifficultyIndex(race, Shared<UserCar>()), 2);
}

TEST_F(CarWorth, MissingDataCountsAsEasy) {
    EventDifficultiesAsset table;
    RaceEventData race;
    race.ID = Guid::Random();
    race.TrackPrefab = "Oval";
    const Shared<UserCar> car = MakeCar(kCoupe);
    // Checks that a gap in the data gives difficulty 0 and a multiplier of 1, so the race can
    // still be offered. The two calls together must leave a single line with the warning.
    const auto expectNeutral = [&](const Shared<UserCar>& driven, const char* warning) {
        EXPECT_EQ(table.CalculateRaceEventDifficultyIndex(race, driven), 0) << warning;
        EXPECT_EQ(table.GetOpponentPPMultiplierForRace(race, driven), 1) << warning;
        EXPECT_EQ(LinesWith(warning), 1) << warning;
    };
    expectNeutral(car, "no race event data for");
    // Each step fills the gap reported before it, so the next lookup is the one to fail: first the
    // race's PP, then the car's model, then the car's numbers for the track.
    table.m_event_pp_data = {{race.ID, 300.0f}};
    expectNeutral(MakeCar(""), "no car data for user car");
    expectNeutral(car, "no track data for car Halden_Coupe_1_Star and track Oval");
    EXPECT_EQ(table.CalculateRaceEventDifficultyIndex(race, Shared<UserCar>()), 0);

    // The track numbers make the car worth a flat 200 PP at any level. Against 300 that is a ratio
    // of two thirds, the hardest level, and the multiplier is the inverse: 300 / 200 = 1.5.
    table.m_car_track_data = {{car->carId, {{"Oval", CarTrackData{0, 0, 200}}}}};
    EXPECT_EQ(table.CalculateRaceEventDifficultyIndex(race, car), 3);
    EXPECT_EQ(table.GetOpponentPPMultiplierForRace(race, car), 1.5f);
    EXPECT_EQ(table.GetOpponentPPMultiplierForRace(race, car->carId), 1.5f);
    // An entry of zeros makes the car worth 0 PP on this track.
    table.m_car_track_data[car->carId]["Oval"] = {};
    EXPECT_EQ(table.GetOpponentPPMultiplierForRace(race, car), 1) << "no division by 0";
}

TEST_F(CarWorth, EveryCarHasADifficultyInEveryRace) {
    // The races of live events bring the PP of their opponents along.
    EventRouter::Route(GameEventCode::Network_ReceivedPVELadders, List<Shared<LadderEvent>>::New());
    EventRouter::Route(GameEventCode::Network_ReceivedPVGEvents, List<Shared<PvGEvent>>::New());
    EventRouter::Route(GameEventCode::Network_ReceivedSmashEvents, List<Shared<SmashEvent>>::New());
    EventRouter::Route(GameEventCode::Network_ReceivedMilestoneEvents, List<Shared<MilestoneEvent>>::New());
    // Runs each model of the table against each race with opponents. The returned index doesn't
    // matter here. What counts is that no lookup logs a gap, which is checked once after the
    // loops.
    for (const Shared<CarData>& model : CarDatabase::All()) {
        const Shared<UserCar> car = MakeCar(model->ModelName);
        for (const Shared<RaceEventData>& race : RaceEventsDatabase::All()) {
            // Developers start test races themselves, and choose the opponents of most.
            if (race->OpponentCarModels.IsEmpty() || race->Name.starts_with("TestRace")) continue;
            const auto opponents = EventDifficultiesAsset::Get()->TryGetEventPPData(race->ID);
            ASSERT_TRUE(opponents) << race->Name;
            // The last argument ignores a fixed difficulty. Otherwise such a race could be
            // answered without looking at the car and the track, and missing data would stay
            // hidden.
            EventDifficultiesAsset::Get()->CalculateRaceEventDifficultyIndex(*race, car, *opponents, nullptr,
                                                                             true);
        }
    }
    EXPECT_EQ(LinesWith("Event Difficulties"), 0);

    const Shared<UserCar> starter = MakeCar(kCoupe);
    EXPECT_EQ(GetRaceEventDifficultyIndex(*RaceEventPayload::ForRace("Road D Ladder 1"), starter),
              kEasyDifficulty);
    EXPECT_EQ(GetRaceEventDifficultyIndex(*RaceEventPayload::ForRace("Road C Ladder 6"), starter),
              kHardestDifficulty);
    EXPECT_EQ(GetRaceEventDifficultyIndex(*RaceEventPayload::ForRace("Road C Ladder 6")), kEasyDifficulty)
        << "no car";
}

// ---------------------------------------------------------------- ladders, bosses and gifts

TEST_F(CarWorth, LadderRounds) {
    struct Case {
        const char* name;
        std::vector<std::string> bossCars;
        int wins;
        const char* rounds;  // progress/races, * while locked
        int current;
    };
    const std::string x = kCoupe, y = kTombo, z = "Halden_Coupe_2_Star";
    // In the first case the rounds start at races 0, 2 and 4, so three wins give 3, 1 and 0 with
    // the last one locked. Progress may exceed the number of races. When a boss returns, its later
    // race joins its first round, so that round has two races and stays current after one win.
    // Once all is won, the last round stays current.
    const Case cases[] = {
        {"in the middle", {x, x, y, y, z}, 3, "3/2 1/2 0/1*", 1},
        {"at the start", {x, x, y}, 0, "0/2 0/1*", 0},
        {"all won", {x, y}, 2, "2/1 1/1", 1},
        {"a boss returns", {x, y, x}, 1, "1/2 0/1", 0},
        {"broken races don't count", {x, "", "Unknown", y}, 1, "1/1 0/1", 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto tier = Make<TierData>();
        for (const std::string& car : c.bossCars) {
            const auto race = Make<RaceEventData>();
            race->ID = Guid::Random();
            race->OpponentCarModels = {car};
            // The ladder refers to its races by id, so each has to be in the database before
            // RefreshData looks it up.
            RaceEventsDatabase::AddRaceEventData(race);
            tier->LadderEvent->AddRaceEvent(Make<TierRaceEventData>("Rung", race->ID, false));
        }
        CarClassCarLadderEvent ladder(CarClass::Road, RaceEventType::Ladder);
        ladder.RefreshData({tier}, c.wins);
        const auto describe = [](const Shared<CarLadderRound>& round) {
            return Format("{0}/{1}{2}", round->CurrentCarLadderIndex, round->TierRaceEventDataList.Count(),
                          round->Locked ? "*" : "");
        };
        EXPECT_EQ(Join(Map(ladder.RoundArray(), describe), " "), c.rounds);
        EXPECT_EQ(ladder.GetCurrentRound()->RoundIndex, c.current);
    }
    // Counted over all cases: only the race with the empty name is reported this way. The one with
    // an unknown car is left out of the rounds without this message.
    EXPECT_EQ(LinesWith("No boss car model name specified for Rung"), 1);
}

// The arguments are class, tier and boss number, the last two counting from 1. A lookup that finds
// nothing returns the first boss and not null.
TEST_F(CarWorth, AMissingBossIsTheFirstOfTheTable) {
    const Shared<BossData> first = BossDatabase::Get(CarClass::Road, 1, 1),
                           third = BossDatabase::Get(CarClass::Road, 2, 3);
    EXPECT_EQ(BossDatabase::Get(CarClass::Road, 1, 0), first);
    EXPECT_EQ(BossDatabase::GetByGUID(third->ID), third);
    // Has to stand before the next lookup, which is the one expected to write to the log.
    EXPECT_EQ(CaughtLog::errors, 0);
    EXPECT_EQ(BossDatabase::GetBossLadder(CarClass::Buggy, 2), first);
    EXPECT_EQ(LinesWith("No boss data found in car class Buggy, tier 0 for boss 2."), 1);
}

TEST(GiftCalendar, FeaturesTheNextBigPrizeOfTheWeek) {
    struct Case {
        int days, startDay, claimed;
        int day, daysAway;
    };
    // The day in the calendar is claimed minus startDay, but at least 0: 8 - 2 = 6 is the big
    // prize itself, and 0 - 5 counts as day 0, six days before it. After day 6 the search moves on
    // to the next week, up to day 13. A week without a big prize features the current day, and
    // past the end there is no prize, shown as -1.
    for (const Case& c : {Case{14, 0, 3, 6, 3},
                          {14, 0, 6, 6, 0},
                          {14, 0, 7, 13, 6},
                          {14, 2, 8, 6, 0},
                          {14, 5, 0, 6, 6},
                          {5, 0, 2, 2, 0},
                          {5, 0, 5, -1, -1}}) {
        DailyRewardConfig calendar;
        calendar.configStartDay = c.startDay;
        calendar.consecutiveDays = List<Shared<DailyRewardPrize>>::New();
        for (int day = 0; day < c.days; ++day) {
            calendar.consecutiveDays.Add(Make<DailyRewardPrize>());
            calendar.consecutiveDays[day]->value = day;
            calendar.consecutiveDays[day]->isBigPrize = day % 7 == 6;
        }
        const auto focus = calendar.GetNextPrizeFocus(c.claimed);
        EXPECT_EQ(focus.prize ? focus.prize->value : -1, c.day) << c.claimed;
        EXPECT_EQ(focus.numDaysAway, c.daysAway) << c.claimed;
    }
}

// ---------------------------------------------------------------- filters and sorters

struct FilterPopup : ICarFilterElement {
    void SetupCarClassFilters(const List<CarClass>&) override {}
    void SetupManufacturerFilters(const List<Manufacturer>& applied) override { makers = applied; }
    void SetupTierFilters(const List<int32_t>&) override {}
    void SetupRarityFilters(const List<int32_t>&) override {}
    void SetupCarUnlockedLockedFilter(UnlockedLockedFilterState) override {}
    void SetupCarUniquenessFilter(UniquenessFilterState) override {}
    List<Manufacturer> makers;
};

TEST_F(CarWorth, FiltersSelectApplyCancelAndReset) {
    using Event = GameUIEventCode;
    // The third argument-free way to tell cars apart is their garage slot: the expected texts
    // below list the slots of the cars that pass, in order. Slots 0 and 1 are the same Halden
    // model at different stars, slot 2 is another maker's.
    Receive({MakeCar(kCoupe, 0), MakeCar("Halden_Coupe_2_Star", 1), MakeCar(kTombo, 2)});
    Garage().UserCars()[1]->fusionLocked = true;
    CarFilters filters;
    filters.Register(Make<TierCarFilter>())
        .Register(Make<CarClassCarFilter>())
        .Register(Make<ManufacturerCarFilter>())
        .Register(Make<UnlockedLockedCarFilter>())
        .Register(Make<UniquenessCarFilter>());
    filters.Subscribe();
    const auto matching = [&] {
        return Join(Map(UserCarManager::FilterUserCars(Garage().UserCars(), filters), &UserCar::garageSlot));
    };
    FilterPopup popup;

    filters.SetupCarFilterElement(popup);
    EventRouter::Route(Event::ManufacturerSelected, Manufacturer::Halden);
    EXPECT_EQ(matching(), "012") << "only selected";
    filters.Apply();
    EXPECT_EQ(matching(), "01");
    EXPECT_TRUE(popup.makers.Contains(Manufacturer::Halden)) << "the popup holds the filter's own set";

    // A selection that was never applied is dropped when the popup is set up again. The maker
    // applied earlier stays, so the lock filter below works on top of Halden.
    EventRouter::Route(Event::TierSelected, 3);
    filters.SetupCarFilterElement(popup);
    EventRouter::Route(Event::UnlockedLockedFilterSelected, UnlockedLockedFilterState::Locked);
    filters.Apply();
    EXPECT_EQ(matching(), "1") << "the tier was cancelled";

    // Uniqueness goes by the family and not by the exact model: the one-star and two-star coupes
    // count as duplicates of each other. Reset must also clear the Halden and lock filters, or
    // slot 2 could not appear.
    for (const auto& [state, expected] :
         {std::pair{UniquenessFilterState::Unique, "2"}, {UniquenessFilterState::Duplicate, "01"}}) {
        filters.Reset();
        EventRouter::Route(Event::UniquenessFilterSelected, state);
        // Selecting the same class twice switches it on and off again, so it must not narrow the
        // result.
        for (int press = 0; press < 2; ++press) EventRouter::Route(Event::CarClassSelected, CarClass::Italy);
        filters.Apply();
        EXPECT_EQ(matching(), expected);
    }
}

TEST_F(CarWorth, EveryKeySortsALargeGarageBothWays) {
    using Key = CarSortValueType;
    const auto dataOf = [](const Shared<UserCar>& car) { return CarDatabase::GetByGUID(car->carId); };
    // Below 0 when a stands before b in ascending order, ties left aside.
    const auto order = [&](Key key, const Shared<UserCar>& a, const Shared<UserCar>& b) -> double {
        const CarData &x = *dataOf(a), &y = *dataOf(b);
        switch (key) {
            case Key::PP: return CarDataUtils::CalculatePP(a) - CarDataUtils::CalculatePP(b);
            case Key::Tier: return x.Tier - y.Tier;
            case Key::Stars: return x.Stars - y.Stars;
            case Key::CarClass: return CompareText(NameOf(x.CarClass), NameOf(y.CarClass));
            case Key::Manufacturer: return CompareText(NameOf(x.Manufacturer), NameOf(y.Manufacturer));
            case Key::ClubPoint: return x.ClubPointsMultiplier - y.ClubPointsMultiplier;
            case Key::Fusion:
                return CarDataUtils::CalculateFusionPointsConversionValue(a) -
                       CarDataUtils::CalculateFusionPointsConversionValue(b);
            default: return 0;
        }
    };
    const UserCarManager::Cars cars = ManyCars(300);
    // The first value of the enum is skipped. The same list is sorted again for each key and
    // direction, so each sort starts from the order the previous one left.
    for (const Key key : GetRange(EnumUtils::GetValues<Key>(), 1))
        for (const auto& [direction, sign] :
             {std::pair{CarSortSelectionType::Ascending, 1}, {CarSortSelectionType::Descending, -1}}) {
            SortUserCars(cars, key, direction);
            for (int i = 1; i < cars.Count(); ++i) {
                double found = order(key, cars[i - 1], cars[i]);
                // Keys declared before ClubPoint break ties by model name, and this comparison
                // depends on the order of the enum. The sign applies to the tie-break too, so
                // descending order also reverses the names.
                if (found == 0 && key < Key::ClubPoint)
                    found = CompareText(dataOf(cars[i - 1])->ModelName, dataOf(cars[i])->ModelName);
                ASSERT_LE(sign * found, 0) << NameOf(key) << " " << NameOf(direction) << " at " << i;
            }
        }
    EXPECT_EQ(CaughtLog::errors, 0);
}

// Makers are compared without regard to case, which puts Kalder before KDX; by character code the
// capital D would come first. A car without data and a null pointer go behind the others, and the
// sort reports them in one line.
TEST_F(CarWorth, CarsThatCannotBeComparedGoToTheEnd) {
    const Shared<UserCar> unknown = MakeCar(""), kalder = MakeCar("Kalder_Skerry_1_Star"),
                          kdx = MakeCar(
                              CarDatabase::GetAllByManufacturer(Manufacturer::KDX).First()->ModelName);
    const UserCarManager::Cars cars{kdx, unknown, nullptr, kalder};
    SortUserCars(cars, CarSortValueType::Manufacturer, CarSortSelectionType::Ascending);
    EXPECT_TRUE(cars.All() == (std::vector<Shared<UserCar>>{kalder, kdx, unknown, nullptr}));
    EXPECT_EQ(LinesWith("Invalid args passed to UserCarManufacturerSorter."), 1);
    // Without a direction two cars count as equal, even when their PP differ.
    EXPECT_EQ(CompareUserCars(kdx, kalder, CarSortValueType::PP, CarSortSelectionType::None), 0);
}

TEST_F(CarWorth, SortingBenchmark) {
    // Timing depends on the machine, so this runs only on request and prints its figure without
    // checking it.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const UserCarManager::Cars cars = ManyCars(300);
    std::printf("sort 300 cars by PP %8.2f ms   (aim: under 20 ms)\n", Measure([&] {
                    // Sorting a copy leaves the original order untouched, so a repeated run would
                    // not measure a list that is already sorted.
                    SortUserCars(cars.Clone(), CarSortValueType::PP, CarSortSelectionType::Descending);
                }));
}

}  // namespace
}  // namespace torvex::game
