/*
 * Looks up cars, tiers, races, crates and looks in the static databases and compares the answers
 * with known rows of the game's content. The databases are shared by the whole test process: a
 * test that adds races takes them out again, and tests that swap the data source use the OwnTables
 * fixture, which sets the asset manager up again afterwards. A look-up without a match is expected
 * to give null, an empty list or a fixed fallback value.
 */
#include "allocations.h"
#include "core/csv.h"
#include "core/files.h"
#include "game/base/database_asset_manager.h"
#include "game/data/cars/car_data.h"
#include "game/data/data_source.h"
#include "game/data/events/live_event.h"
#include "game/data/levels.h"
#include "game/data/looks/customisation_database.h"
#include "game/data/races/race_database.h"

namespace torvex::game {
namespace {

TEST(GameData, TheCatalogueAnswers) {
    const std::string sheet = TORVEX_SOURCE "/content/tables/Cars.csv";
    EXPECT_EQ(size_t(CarDatabase::Count()), ParseCsv(ReadFile(sheet).value(), sheet).rows.size());
    const auto coupe = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    ASSERT_TRUE(coupe);
    EXPECT_EQ(coupe->DisplayNameWithStars(), "Halden Coupe 1*");
    EXPECT_EQ(coupe->Cost, 2600);
    EXPECT_EQ(coupe->BaseVariantName, "Halden_Coupe__Factory");
    EXPECT_FLOAT_EQ(coupe->ModifierOf(eFloorMaterial::Mud)->BaseForwardFriction(), 0.72f);
    EXPECT_EQ(CarDatabase::GetByFamilyName("Halden_Coupe").Count(), 3);
    EXPECT_EQ(coupe->BaseVariant()->PrefabName, "Halden_Coupe");
    EXPECT_EQ(CarDatabase::GetByVariant(CarVariant::Load("Mirasaki_Tombo__Rival2"))->DisplayName,
              "Mirasaki Tombo");
    EXPECT_EQ(CarVariant::Load("Nothing__Factory"), nullptr);
    EXPECT_EQ(CarDatabase::GetByGUID(Guid()), nullptr);
    const auto sold = CarDatabase::GetByModel("Merrow_Tideway_1_Star");
    EXPECT_EQ(CarDatabase::GetByIAPId("torvex_racing_car_tideway"), sold);
    EXPECT_EQ(CarDatabase::GetByIAPId("torvex_racing_car_tideway_sale"), sold);
    EXPECT_EQ(CarDatabase::GetByIAPId(""), nullptr) << "most cars are no store product";
    EXPECT_TRUE(CarDatabase::GetAllByTier(9).IsEmpty());
    // The range is upside down, from tier 3 to tier 1, so no tier fits and the list is empty; the
    // bounds aren't swapped.
    EXPECT_TRUE(CarDatabase::GetAllByTierRangeAndManufacturer(3, 1, Manufacturer::Halden).IsEmpty());
}

TEST(GameData, EveryRaceIsWhole) {
    RaceEventsDatabase::Forget();  // races of live events that an earlier game has added
    ASSERT_TRUE(RaceEventsDatabase::GetRaceEventByName("Default"));
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents()) {
        if (race->Name.starts_with("TestRace")) continue;  // developers complete those when they test
        SCOPED_TRACE(race->Name);
        EXPECT_FALSE(race->TrackScene.empty() || race->TrackPrefab.empty());
        EXPECT_GE(race->NumOpponentCarVariantsInUse, 1);
        EXPECT_TRUE(RaceEventsDatabase::GetRewardByGUID(race->RewardID));
        EXPECT_TRUE(race->WinCondition);
        for (const std::string& model : race->OpponentCarModels)
            EXPECT_TRUE(CarDatabase::DoesModelExist(model));
    }
}

TEST(GameData, TiersHoldTheirRaces) {
    EXPECT_EQ(TierDatabase::GetString(6), "GT");
    EXPECT_EQ(TierDatabase::GetString(0), "NA");
    const auto tier = TierDatabase::Get(CarClass::Road, 1);
    ASSERT_TRUE(tier);
    const auto easy = tier->GetTierEvent(RaceEventType::EasyMoney);
    EXPECT_EQ(easy->RaceEvents.Count(), 9);
    EXPECT_EQ(easy->RaceEvents[0]->RaceEventName, "Road D Easy Money Easy 1");
    EXPECT_EQ(tier->BossEvents.Count(), 7);
    // Boss races are kept in BossEvents, apart from the tier events, so GetTierEvent has none to
    // give while GetFirstTierRaceEventData does find them.
    EXPECT_EQ(tier->GetTierEvent(RaceEventType::Boss), nullptr);
    EXPECT_EQ(tier->GetFirstTierRaceEventData(RaceEventType::Boss)->RaceEventName, "Road D Boss 1");
    // No tier belongs to this class, so the minimum stays at the largest int32; callers mustn't
    // take it for a tier number.
    EXPECT_EQ(TierDatabase::MinTierInClass(CarClass::None), std::numeric_limits<int32_t>::max());
}

TEST(GameData, LookUpsAskForNoMemory) {
    const auto looks = CarCustomisationDatabase::Load();
    const std::string key = "Halden_Coupe_Paint_Claret";
    // The key and both ids are built, and their tables loaded, before the count is taken, or that
    // memory would be put down to the look-ups.
    const Guid car = CarDatabase::All().Last()->Guid, race = RaceEventsDatabase::All().back()->ID;
    const int before = Allocations();
    // The result waits in a bool so that the count is compared first. One of the four is a miss, a
    // paint's key among the decals, so a failed search may not allocate either.
    const bool areFound = looks->CarPaintsTable().GetRecord(key) && !looks->CarDecalsTable().GetRecord(key) &&
                          CarDatabase::GetByGUID(car) && RaceEventsDatabase::GetRaceEventByGUID(race);
    EXPECT_EQ(Allocations(), before);
    EXPECT_TRUE(areFound);
}

// Tables from a source of the test's own.
class OwnTables : public testing::Test {
protected:
    void TearDown() override {
        DatabaseAssetManager::Initialise();
        SetDataOverrides({});
    }
};

TEST_F(OwnTables, RacesLoadWithoutAnyCar) {
    std::vector<std::string> read;
    SetDataSource([&](const std::string& name) {
        read.push_back(name);
        return ReadFile(TORVEX_BUILD "/content/data/" + name + ".json");
    });
    for (const Shared<TierData>& tier : TierDatabase::All())
        for (const Shared<TierRaceEventData>& race : tier->LadderEvent->RaceEvents)
            EXPECT_TRUE(RaceEventsDatabase::GetRaceEventByGUID(race->RaceEventGuid));
    // Each table is read once, on its first use, however many look-ups the loops make. A car table
    // in this list would mean that loading races had begun to depend on cars.
    EXPECT_EQ(read, (std::vector<std::string>{"TierDatabase", "RaceEventsDatabase"}));
}

TEST_F(OwnTables, WithoutAnyNothingIsFound) {
    // Taken while the cars are still there, so the null below shows that a loaded table goes with
    // its source.
    const Guid car = CarDatabase::Get(0)->Guid;
    SetDataSource(nullptr);
    EXPECT_EQ(CarDatabase::GetByGUID(car), nullptr);
    EXPECT_TRUE(CarDatabase::GetAllByTier(1).IsEmpty());
    EXPECT_EQ(CarDatabase::GetCheapestCarCost(), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(TierDatabase::Get(CarClass::Road, 1), nullptr);
    EXPECT_EQ(LootCratesDatabase::GetLootCrateByName("Bronze Crate"), nullptr);
    EXPECT_EQ(Levelling::GetXPToNextLevel(1), 0);
    EXPECT_EQ(EventBase().maxPlayerLevel, std::numeric_limits<int32_t>::max());
}

TEST(GameData, RacesComeAndGoWhileTheGameRuns) {
    using Races = RaceEventsDatabase;
    const auto race = Races::GetRaceEventByName("Default").Clone(), twin = race.Clone();
    EXPECT_EQ(race->OpponentCarModels, twin->OpponentCarModels) << "copies share their lists";
    race->ID = twin->ID = Guid::Random();
    const int count = Races::RaceEvents().Count();
    Races::AddRaceEventData(race);
    Races::AddRaceEventData(twin);
    EXPECT_EQ(Races::GetRaceEventByGUID(race->ID), twin);
    Races::RemoveRaceEventData(Races::RaceEvents().Last());
    EXPECT_EQ(Races::GetRaceEventByGUID(race->ID), race);
    // Removal goes by the object, not by its id: the twin has the same id as the race that is
    // left, and that race must stay. Among equal ids the one added last is found.
    Races::RemoveRaceEventData(twin);
    EXPECT_EQ(Races::GetRaceEventByGUID(race->ID), race) << "the twin was gone already";
    Races::RemoveRaceEventData(race);
    EXPECT_EQ(Races::GetRaceEventByGUID(race->ID), nullptr);
    EXPECT_EQ(Races::RaceEvents().Count(), count);

    // A race may be added without an id, but the empty id must not find it.
    race->ID = {};
    Races::AddRaceEventData(race);
    EXPECT_EQ(Races::GetRaceEventByGUID({}), nullptr);
    Races::RemoveRaceEventData(race);
}

}  // namespace
}  // namespace torvex::game
