/*
 * Fills in opponents whose recorded drive is raced: the look of their car, its upgrade levels and
 * their entry in the race data. SetGhostConfig keeps a recording and reads levels and augments
 * from it, and Create does this for a milestone's ghost once its car is found. EnterRace reads
 * m_car, so the car must be set before it is called.
 */
#include "game/player/race_opponents.h"

#include "core/debug.h"
#include "game/base/game.h"
#include "game/customisation/car_customisation.h"
#include "game/data/cars/car_rules.h"
#include "game/data/events/milestone_event.h"

namespace torvex::game {

DESCRIBE(GhostOpponent, Record) {}
DESCRIBE(PVGRaceOpponentData, GhostOpponent) {}
DESCRIBE(MilestoneEventRaceOpponentData, GhostOpponent) {}

void GhostOpponent::SetGhostConfig(const GhostConfig& config) {
    m_ghostConfig = config;
    // A config without a recording is still kept, but levels and augments stay as they were.
    if (!config.Ghost) return;
    const std::vector<uint8_t>& levels = config.Ghost->UpgradeLevels;
    if (levels.empty()) Debug::LogError("No car upgrade levels found in ghost recording.");
    // Copies no more than both sides hold: four recorded levels fill the first four of six and
    // leave the rest alone.
    std::copy_n(levels.begin(), std::min(levels.size(), m_carLevels.size()), m_carLevels.begin());
    m_carAugmentsEquipped = config.Ghost->NumAugments;
}

float GhostOpponent::UpgradeShare(const Shared<CarData>& car, float pp) {
    const int32_t least = CarRules::CalculateMinPP(car), most = CarRules::CalculateMaxPPWithoutAugments(car);
    // Avoids dividing by zero for a car whose upgrades add nothing. Otherwise, from 300 to 500
    // points, 350 gives 0.25 and 600 is cut to 1.
    if (most == least) return 0;
    return Clamp01((pp - static_cast<float>(least)) / static_cast<float>(most - least));
}

namespace {

Shared<CarCustomisationRecords> RecordsOf(const std::array<std::string, 4>& keys, bool noDecal) {
    // The order must match KeysOf in the header. All four are strings, so the compiler would not
    // notice a swap.
    const auto& [caliperColour, decal, bodyPaint, wheelColour] = keys;
    return Make<CarCustomisationRecords>(*Game::CarCustomisationDatabase(), caliperColour, decal, bodyPaint,
                                         wheelColour, noDecal);
}

}  // namespace

Shared<CarVariant> GhostOpponent::VariantOf(const Shared<CarData>& car, bool isCustomised, const Keys& keys,
                                            bool noDecal) {
    // Without customisation the keys are ignored and the records come from the car itself.
    const auto records = isCustomised ? RecordsOf(keys, noDecal)
                                      : Make<CarCustomisationRecords>(CarCustomisationOptions(
                                            {}, *car, *Game::CarCustomisationDatabase()));
    return CarCustomisation::Create({}, car, records)->Variant();
}

bool GhostOpponent::IsFactoryLook(const Keys& keys, bool noDecal) {
    return RecordsOf(keys, noDecal)->AreFactoryRecords();
}

void GhostOpponent::EnterRace(RaceEventData& race, float pp) const {
    race.NumOpponentCarVariantsInUse = 1;
    race.OpponentCarModels = {m_car->ModelName};
    race.OpponentCarVariants = {m_car->BaseVariantName};  // the payload has the look itself
    race.OpponentCarParams = {std::string()};
    // Equal bounds pin the opponent's upgrades to one value.
    race.OpponentUpgradeMin = race.OpponentUpgradeMax = UpgradeShare(m_car, pp);
}

std::string PVGRaceOpponentData::SocialId() const {
    return m_opponent ? m_opponent->socialId.value_or("") : "";
}

std::string PVGRaceOpponentData::SocialName() const {
    return m_opponent ? m_opponent->socialName.value_or("") : "";
}

std::string MilestoneEventRaceOpponentData::SocialId() const {
    return m_ghostInfo ? m_ghostInfo->socialId.value_or("") : "";
}

std::string MilestoneEventRaceOpponentData::SocialName() const {
    return m_ghostInfo ? m_ghostInfo->socialName.value_or("") : "";
}

Shared<MilestoneEventRaceOpponentData> MilestoneEventRaceOpponentData::Create(
    const Shared<MilestoneEventGhostInfo>& ghost, const GhostConfig& ghostConfig) {
    if (!ghost) {
        Debug::LogError("MilestoneEventRaceOpponentData:Create - argument 'ghostInfo' was null");
        return nullptr;
    }
    const Shared<CarData> car = CarDatabase::GetByGUID(ghost->carId);
    if (!car) {
        Debug::LogError("MilestoneEventRaceOpponentData:Create - could not find CarData for carId '{0}'",
                        ghost->carId);
        return nullptr;
    }
    // Made only after ghost and car are both found, so the caller gets either null or an opponent
    // with its car and look set.
    const auto opponent = Make<MilestoneEventRaceOpponentData>();
    opponent->m_ghostInfo = ghost;
    opponent->m_car = car;
    opponent->m_carVariant = VariantOf(car, *ghost);
    opponent->SetGhostConfig(ghostConfig);
    return opponent;
}

}  // namespace torvex::game
