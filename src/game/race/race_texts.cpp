// What tracks and entry rules are called. It lies here as the tables know no texts.
#include "engine/uikit/localisation/texts.h"
#include "game/data/cars/upgrade_items.h"
#include "game/data/races/race_database.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Gives the text of Key::None for a class without a case, so a new class needs its own line here.
std::string OfClass(CarClass carClass) {
    switch (carClass) {
        case CarClass::Road: return Localise(Key::ENTRY_CRITERIA_ROAD_CAR);
        case CarClass::OffRoad: return Localise(Key::ENTRY_CRITERIA_OFFROAD_CAR);
        case CarClass::TracksAndLaps: return Localise(Key::ENTRY_CRITERIA_TRACKS_AND_LAPS_CAR);
        case CarClass::Italy: return Localise(Key::ENTRY_CRITERIA_ITALY_CAR);
        default: return Localise(Key::None);
    }
}

// Looks the car up by id and leaves early for an unknown one, before the car is read. Three stars
// give the name, a space and "★★★".
std::string NameWithStars(const Guid& carId) {
    const Shared<CarData> car = CarDatabase::GetByGUID(carId);
    if (!car) return "";
    std::string name = car->DisplayName + " ";
    for (int i = 0; i < car->Stars; ++i) name += "★";
    return name;
}

// Localises the part's name first, as the outer template takes it as finished text, followed by
// the level as a number.
std::string OfUpgrade(Key upgrade, int32_t level) {
    return LocaliseFormat(Key::ENTRY_CRITERIA_UPGRADE_STAGE_TYPE, Localise(upgrade), level);
}

}  // namespace

// The prefab's name doubles as the name of its text: it is parsed as an enum value. A track whose
// prefab has no key of the same name gets None instead of an error.
LocalisationKeys RaceEventData::TrackPrefabKey() const {
    return TryParse<LocalisationKeys>(TrackPrefab).value_or(LocalisationKeys::None);
}

// Here the key's name comes from the item's data, and one that can't be parsed ends as None too.
LocalisationKeys UpgradeItemData::DisplayNameLocalisationKey() const {
    return TryParse<LocalisationKeys>(localiseddisplaynamekey).value_or(LocalisationKeys::None);
}

// The type decides which one of the condition's values is read; the others are ignored. A new type
// needs a case here, or it falls to the default.
std::string EntryCriteriaCondition::GetName() const {
    using Type = EntryCriteriaConditionType;
    switch (m_type) {
        // This is the enum's own name, so it is the same in each language.
        case Type::Manufacturer: return NameOf(m_manufacturer);
        case Type::MinTier:
            // Tiers pass through TierDatabase to become text before they go into the template;
            // star ratings go in as plain numbers.
            return LocaliseFormat(Key::ENTRY_CRITERIA_MIN_TIER, TierDatabase::GetString(m_minTier));
        case Type::MaxTier:
            return LocaliseFormat(Key::ENTRY_CRITERIA_MAX_TIER, TierDatabase::GetString(m_maxTier));
        case Type::Tier: return LocaliseFormat(Key::ENTRY_CRITERIA_TIER, TierDatabase::GetString(m_tier));
        case Type::CarModel: return NameWithStars(m_carDataId);
        case Type::MinStarRating: return LocaliseFormat(Key::ENTRY_CRITERIA_MIN_STARS, m_minStarRating);
        case Type::MaxStarRating: return LocaliseFormat(Key::ENTRY_CRITERIA_MAX_STARS, m_maxStarRating);
        case Type::StarRating: return LocaliseFormat(Key::ENTRY_CRITERIA_STARS, m_starRating);
        // Exactly 1 has a text of its own that takes no number. All other totals, 0 included, go
        // into the plural one.
        case Type::UpgradeStageGlobal:
            return m_upgradeStageGlobal == 1
                       ? Localise(Key::ENTRY_CRITERIA_UPGRADE_STAGE_TOTAL_SINGULAR)
                       : LocaliseFormat(Key::ENTRY_CRITERIA_UPGRADE_STAGE_TOTAL_PLURAL, m_upgradeStageGlobal);
        case Type::UpgradeStageIntake:
            // The stages lie in a fixed order: intake 0, exhaust 1, engine 2, boost 3, gearbox 4,
            // tyres 5. Data and cases must agree on it, and the list must reach as far as the slot
            // that is read.
            return OfUpgrade(Key::CAR_UPGRADE_INTAKE, m_upgradeStageComponent.at(0));
        case Type::UpgradeStageExhaust:
            return OfUpgrade(Key::CAR_UPGRADE_EXHAUST, m_upgradeStageComponent.at(1));
        case Type::UpgradeStageEngine:
            return OfUpgrade(Key::CAR_UPGRADE_ENGINE, m_upgradeStageComponent.at(2));
        case Type::UpgradeStageBoost: return OfUpgrade(Key::CAR_UPGRADE_BOOST, m_upgradeStageComponent.at(3));
        case Type::UpgradeStageGearbox:
            return OfUpgrade(Key::CAR_UPGRADE_GEARBOX, m_upgradeStageComponent.at(4));
        case Type::UpgradeStageTyres: return OfUpgrade(Key::CAR_UPGRADE_TYRES, m_upgradeStageComponent.at(5));
        // Uses the same id as CarModel, but shows the name without stars.
        case Type::CarPrefab: {
            const Shared<CarData> car = CarDatabase::GetByGUID(m_carDataId);
            return car ? car->DisplayName : "";
        }
        case Type::CarClass: return OfClass(m_carClass);
        // The family's first car lends its name to the whole family, so the order in which the
        // database returns them decides what is shown.
        case Type::CarFamily: {
            const auto cars = CarDatabase::GetByFamilyName(m_carDataFamilyName);
            return cars.IsEmpty() ? "" : cars.First()->DisplayName;
        }
        default: return "";
    }
}

}  // namespace torvex::game
