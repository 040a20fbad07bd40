/*
 * Decides whether a car, or a whole garage, meets a race's entry rule, and whether to make an
 * offer to the player. A rule joins up to three conditions with two operators; each condition
 * compares one property of the car, chosen by its type. RaceEventEntryCriteria::Check first
 * settles whether to ask the garage or the given car, then asks all three conditions and joins the
 * answers.
 */
#include "game/data/races/entry_criteria.h"

#include "core/debug.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

using Type = EntryCriteriaConditionType;

DESCRIBE(EntryCriteriaCondition, Record) {
    KEYS("m_type", m_type, "m_name", m_name, "m_manufacturer", m_manufacturer, "m_tier", m_tier, "m_minTier",
         m_minTier, "m_maxTier", m_maxTier, "m_fuelType", m_fuelType, "m_carDataId", m_carDataId,
         "m_carClass", m_carClass, "m_carDataModelName", m_carDataModelName, "m_carDataPrefabName",
         m_carDataPrefabName, "m_carDataFamilyName", m_carDataFamilyName);
    KEYS("m_starRating", m_starRating, "m_minStarRating", m_minStarRating, "m_maxStarRating", m_maxStarRating,
         "m_modelType", m_modelType, "m_driveType", m_driveType, "m_upgradeStageGlobal", m_upgradeStageGlobal,
         "m_upgradeStageComponent", m_upgradeStageComponent);
}

// Maps the six component upgrades to their CarUpgradeType, whose number is also the index into
// m_upgradeStageComponent. None for all other types, which Check and IsValid then handle in their
// own switch.
std::optional<CarUpgradeType> EntryCriteriaCondition::Upgrade() const {
    switch (m_type) {
        case Type::UpgradeStageIntake: return CarUpgradeType::Intake;
        case Type::UpgradeStageExhaust: return CarUpgradeType::Exhaust;
        case Type::UpgradeStageEngine: return CarUpgradeType::Engine;
        case Type::UpgradeStageBoost: return CarUpgradeType::Boost;
        case Type::UpgradeStageGearbox: return CarUpgradeType::Gearbox;
        case Type::UpgradeStageTyres: return CarUpgradeType::Tyres;
        default: return std::nullopt;
    }
}

bool EntryCriteriaCondition::Check(const Shared<UserCar>& userCar, const CarData& car) const {
    // Without the player's own car an upgrade condition fails. The call to at throws when the list
    // is too short for the component; IsValid tests that length.
    if (const auto upgrade = Upgrade())
        return userCar && userCar->getUpgradeTypeData(*upgrade).level() >=
                              m_upgradeStageComponent.at(static_cast<size_t>(*upgrade));
    switch (m_type) {
        case Type::Manufacturer: return car.Manufacturer == m_manufacturer;
        case Type::MinTier: return car.Tier >= m_minTier;
        case Type::MaxTier: return car.Tier <= m_maxTier;
        case Type::Tier: return car.Tier == m_tier;
        case Type::CarModel: return car.ModelName == m_carDataModelName;
        case Type::MinStarRating: return car.Stars >= m_minStarRating;
        case Type::MaxStarRating: return car.Stars <= m_maxStarRating;
        case Type::StarRating: return car.Stars == m_starRating;
        case Type::CarPrefab: return car.PrefabName == m_carDataPrefabName;
        case Type::CarClass: return car.ContainsCarClass(m_carClass);
        case Type::CarFamily: return car.FamilyName == m_carDataFamilyName;
        case Type::UpgradeStageGlobal: return userCar && userCar->getUpgradeTotal() >= m_upgradeStageGlobal;
        // FuelType, ModelType, DriveType, Customisation and Tag end here, so a condition of these
        // types is never met.
        default: return false;
    }
}

// Zero, None or empty counts as not filled in, so a condition that asks for stage 0 isn't valid.
// Nothing in Check calls this.
bool EntryCriteriaCondition::IsValid() const {
    if (m_name.empty()) return false;
    if (const auto upgrade = Upgrade()) {
        const auto place = static_cast<size_t>(*upgrade);
        return place < m_upgradeStageComponent.size() && m_upgradeStageComponent[place] != 0;
    }
    switch (m_type) {
        case Type::Manufacturer: return m_manufacturer != Manufacturer::None;
        case Type::MinTier: return m_minTier != 0;
        case Type::MaxTier: return m_maxTier != 0;
        case Type::Tier: return m_tier != 0;
        case Type::CarModel:
        // Check compares the names, not this id, so an entry needs both: the id to be valid and
        // the name to match.
        case Type::CarPrefab: return m_carDataId.IsValid();
        case Type::MinStarRating: return m_minStarRating != 0;
        case Type::MaxStarRating: return m_maxStarRating != 0;
        case Type::StarRating: return m_starRating != 0;
        case Type::UpgradeStageGlobal: return m_upgradeStageGlobal != 0;
        case Type::CarClass: return m_carClass != CarClass::None;
        case Type::CarFamily: return !m_carDataFamilyName.empty();
        default: return false;
    }
}

bool EntryCriteriaCondition::CanBeFulfilledByGarage() const {
    return m_type == Type::CarModel || m_type == Type::CarPrefab || m_type == Type::CarFamily;
}

bool EntryCriteriaCondition::CheckGarageMeetsCondition(const List<Shared<UserCar>>& garage) const {
    for (const Shared<UserCar>& car : garage) {
        // Owned cars that the catalogue doesn't know are passed over.
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carGUID());
        if (data && Check(car, *data)) return true;
    }
    return false;
}

// ---------------------------------------------------------------- rules

DESCRIBE(RaceEventEntryCriteria, Record) {
    KEYS("m_id", m_id, "m_name", m_name, "m_conditionA", m_conditionA, "m_operatorAB", m_operatorAB,
         "m_conditionB", m_conditionB, "m_operatorBC", m_operatorBC, "m_conditionC", m_conditionC,
         "m_upsellType", m_upsellType, "m_upsellName", m_upsellName, "m_upsellId", m_upsellId,
         "m_upsellIAPId", m_upsellIAPId, "m_upsellGoldCost", m_upsellGoldCost, "m_upsellCashCost",
         m_upsellCashCost);
}

bool RaceEventEntryCriteria::Check(const Shared<UserCar>& userCar, const CarData& carData,
                                   const List<Shared<UserCar>>& garage) const {
    // Without a garage, the default, the rule is always asked of the given car.
    const bool askGarage = garage.Exists() && CanBeFulfilledByGarage();
    const auto isMet = [&](const Shared<EntryCriteriaCondition>& condition) {
        // Each condition searches the garage by itself, so A and B may be met by two different
        // cars: one of the wanted model, another of the wanted family.
        return askGarage ? condition->CheckGarageMeetsCondition(garage) : condition->Check(userCar, carData);
    };
    // All three are asked whatever the operators say, so even an unused condition must not be
    // null.
    const bool a = isMet(m_conditionA), b = isMet(m_conditionB), c = isMet(m_conditionC);
    using Op = EntryCriteriaOperator;
    switch (m_operatorAB) {
        case Op::None: return a;
        case Op::And:
            if (m_operatorBC == Op::And) return a && b && c;
            // With A and C met but not B, And followed by Or admits the car: a && (b || c). With
            // no second operator C is ignored, and the same car is refused.
            return m_operatorBC == Op::Or ? a && (b || c) : a && b;
        case Op::Or:
            if (m_operatorBC == Op::Or) return a || b || c;
            if (m_operatorBC == Op::None) return a || b;
            Debug::LogError("A or B and C is currently not supported.");
            return false;
    }
    // Reached only when the operator holds a value outside its enum.
    return false;
}

bool RaceEventEntryCriteria::CanBeFulfilledByGarage() const {
    // An Or between A and B sends the question to the garage whatever the conditions are.
    // Otherwise every condition in use has to be one that owning a certain car can meet.
    if (m_operatorAB == EntryCriteriaOperator::Or) return true;
    if (!m_conditionA->CanBeFulfilledByGarage()) return false;
    if (m_operatorAB == EntryCriteriaOperator::None) return true;
    return m_conditionB->CanBeFulfilledByGarage() &&
           (m_operatorBC == EntryCriteriaOperator::None || m_conditionC->CanBeFulfilledByGarage());
}

// Counts conditions without regard to the operators and never asks a garage. An unused condition
// left at its defaults compares the manufacturer with None, so it adds nothing for a car that has
// one.
int32_t RaceEventEntryCriteria::NumCriteriaMet(const Shared<UserCar>& userCar, const CarData& carData) const {
    int32_t met = 0;
    for (const auto& condition : {m_conditionA, m_conditionB, m_conditionC})
        met += condition->Check(userCar, carData);
    return met;
}

bool RaceEventEntryCriteria::ShowUpsell(const List<Shared<UserCar>>& garage) const {
    if (m_upsellType == UpsellType::None || !m_upsellId.IsValid()) return false;
    // A car is offered only while the garage doesn't hold it, so an empty garage gets the offer.
    // Other offers need just a valid id.
    return m_upsellType != UpsellType::Car || std::ranges::none_of(garage, [&](const Shared<UserCar>& car) {
               return car->carGUID() == m_upsellId;
           });
}

}  // namespace torvex::game
