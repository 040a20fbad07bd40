#include "game/data/cars/car_data.h"
#include "game/data/races/race_database.h"

namespace torvex::game {
namespace {

TEST(GameData, TheCatalogueAnswers) {
    EXPECT_EQ(CarDatabase::Count(), 198);
    const auto coupe = CarDatabase::GetByModel("Halden_Coupe_1_Star");
    ASSERT_TRUE(coupe);
    EXPECT_EQ(coupe->DisplayNameWithStars(), "Halden Coupe 1*");
    EXPECT_EQ(coupe->Cost, 2600);
    EXPECT_EQ(coupe->BaseVariantName, "Halden_Coupe__Factory");
    EXPECT_FLOAT_EQ(coupe->ModifierOf(eFloorMaterial::Mud)->m_baseForwardFriction, 0.72f);
    EXPECT_EQ(CarDatabase::GetByFamilyName("Halden_Coupe").Count(), 3);
    EXPECT_EQ(coupe->BaseVariant()->PrefabName, "Halden_Coupe");
    EXPECT_EQ(CarDatabase::GetByVariant(CarVariant::Load("Mirasaki_Tombo__Rival2"))->DisplayName,
              "Mirasaki Tombo");
    EXPECT_EQ(CarVariant::Load("Nothing__Factory"), nullptr);
    EXPECT_EQ(CarDatabase::GetByGUID(Guid()), nullptr);
    EXPECT_TRUE(CarDatabase::GetAllByTier(9).IsEmpty());
    EXPECT_TRUE(CarDatabase::GetAllByTierRangeAndManufacturer(3, 1, Manufacturer::Halden).IsEmpty());
}

TEST(GameData, EveryRaceIsWhole) {
    ASSERT_TRUE(RaceEventsDatabase::GetRaceEventByName("Default"));
    for (const Shared<RaceEventData>& race : RaceEventsDatabase::RaceEvents()) {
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
    EXPECT_EQ(tier->GetTierEvent(RaceEventType::Boss), nullptr);
    EXPECT_EQ(tier->GetFirstTierRaceEventData(RaceEventType::Boss)->RaceEventName, "Road D Boss 1");
    EXPECT_EQ(TierDatabase::MinTierInClass(CarClass::None), std::numeric_limits<int32_t>::max());
}

}  // namespace
}  // namespace torvex::game
