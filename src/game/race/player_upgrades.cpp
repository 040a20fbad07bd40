#include "game/race/player_upgrades.h"

#include "core/enum_utils.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

// With the stock part's 0.
int32_t LevelsOf(const TierUpgradesData& tier, int32_t stars) {
    const auto index = static_cast<size_t>(stars - 1);
    return index < tier.MaxLevel.size() ? tier.MaxLevel[index] : 0;
}

}  // namespace

CarUpgrades UpgradesBy(const std::function<float(CarUpgradeType)>& percentOf) {
    CarUpgrades upgrades;
    upgrades.IntakeUpgradePercent = percentOf(CarUpgradeType::Intake);
    upgrades.EngineUpgradePercent = percentOf(CarUpgradeType::Engine);
    upgrades.ExhaustUpgradePercent = percentOf(CarUpgradeType::Exhaust);
    upgrades.BoostUpgradePercent = percentOf(CarUpgradeType::Boost);
    upgrades.GearboxUpgradePercent = percentOf(CarUpgradeType::Gearbox);
    upgrades.TiresUpgradePercent = percentOf(CarUpgradeType::Tyres);
    return upgrades;
}

void AddAugments(const TierUpgradesData& tier, int32_t stars, CarUpgradeType type,
                 std::span<const FittedAugment> fitted, CarUpgrades& upgrades, std::vector<Guid>& ids) {
    const TierUpgradesData::Stages stages = tier.GetUpgradeStages(type);
    int32_t slots = 0;
    for (int i = 0; i < std::min(LevelsOf(tier, stars), stages.Count()); ++i) {
        if (!stages[i] || !stages[i]->Slot || stages[i]->MinSlotStars > stars) continue;
        const auto augment = std::ranges::find(fitted, slots++, &FittedAugment::slot);
        if (augment == fitted.end()) continue;
        upgrades.TorqueAugmentsBonus += augment->torque;
        upgrades.BoostDurationAugmentsBonus += augment->boostduration;
        ids.push_back(augment->id);
    }
}

CarDebugUpgradeLevels CreatePlayerCarDebugUpgradeLevels(const Shared<CarData>& car,
                                                        const Shared<TierUpgradesData>& upgrades) {
    CarDebugUpgradeLevels levels;
    levels.Setup(car, upgrades);
    if (!car || !upgrades) return levels;
    const int32_t most = std::max(LevelsOf(*upgrades, car->Stars) - 1, 0);
    for (const CarUpgradeType type : EnumUtils::GetValues<CarUpgradeType>()) {
        const std::string key = Format(RaceController::kPlayerCarDebugUpgradesLevelKey, NameOf(type));
        levels.SetUpgradeLevel(type, std::clamp(VantorPlayerPrefs::GetInt(key), 0, most));
    }
    return levels;
}

}  // namespace torvex::game
