// Which cars a race admits: up to three conditions, and what to offer a player who has no such car.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

// clang-format off
ENUM(EntryCriteriaConditionType, int32_t, Manufacturer, MinTier, MaxTier, Tier, FuelType, CarModel, MinStarRating,
     MaxStarRating, StarRating, ModelType, DriveType, UpgradeStageGlobal, UpgradeStageIntake, UpgradeStageExhaust,
     UpgradeStageEngine, UpgradeStageBoost, UpgradeStageGearbox, UpgradeStageTyres, Customisation, Tag, CarPrefab,
     CarClass, CarFamily)
// clang-format on

struct EntryCriteriaCondition : Record {
    REGISTERED(EntryCriteriaCondition)
public:
    EntryCriteriaConditionType m_type = EntryCriteriaConditionType::Manufacturer;
    std::string m_name;  // a condition without one doesn't count as valid
    Manufacturer m_manufacturer = Manufacturer::None;
    int32_t m_tier = 0, m_minTier = 0, m_maxTier = 0;
    std::string m_fuelType, m_modelType, m_driveType;  // no car is told by these yet
    Guid m_carDataId;                                  // of the model or the template below
    CarClass m_carClass = CarClass::None;
    std::string m_carDataModelName, m_carDataPrefabName, m_carDataFamilyName;
    int32_t m_starRating = 0, m_minStarRating = 0, m_maxStarRating = 0;
    int32_t m_upgradeStageGlobal = 0;                                        // sum of all levels
    std::vector<int32_t> m_upgradeStageComponent = std::vector<int32_t>(6);  // by CarUpgradeType

    // userCar: the player's own; upgrades can't be judged without it.
    bool Check(const Shared<UserCar>& userCar, const CarData& carData) const;
    bool IsValid() const;
    bool CanBeFulfilledByGarage() const;  // only by owning a certain car
    bool CheckGarageMeetsCondition(const List<Shared<UserCar>>& garage) const;
    std::string GetName() const;  // for the player; lies with the texts

private:
    std::optional<CarUpgradeType> Upgrade() const;
};

struct RaceEventEntryCriteria : Record {
    REGISTERED(RaceEventEntryCriteria)
public:
    NESTED_ENUM(EntryCriteriaOperator, int32_t, None, And, Or)
    NESTED_ENUM(UpsellType, int32_t, None, Car, LootCrate)

    Guid m_id;
    std::string m_name;
    // A alone; A and B; A or B; all three joined alike; or A and (B or C).
    Shared<EntryCriteriaCondition> m_conditionA = Make<EntryCriteriaCondition>(),
                                   m_conditionB = Make<EntryCriteriaCondition>(),
                                   m_conditionC = Make<EntryCriteriaCondition>();
    EntryCriteriaOperator m_operatorAB = EntryCriteriaOperator::None,
                          m_operatorBC = EntryCriteriaOperator::None;

    UpsellType m_upsellType = UpsellType::None;
    std::string m_upsellName;
    Guid m_upsellId;
    std::string m_upsellIAPId;
    int32_t m_upsellGoldCost = 0, m_upsellCashCost = 0;

    // With a garage, rules that only certain cars can meet are asked of all its cars instead.
    bool Check(const Shared<UserCar>& userCar, const CarData& carData,
               const List<Shared<UserCar>>& garage = nullptr) const;
    bool CanBeFulfilledByGarage() const;
    int32_t NumCriteriaMet(const Shared<UserCar>& userCar, const CarData& carData) const;
    bool ShowUpsell(const List<Shared<UserCar>>& garage) const;
    bool HasIAPUpsell() const { return !m_upsellIAPId.empty(); }
};

}  // namespace torvex::game
