/*
 * Builds the percentages and bonuses that a car is created with. UpgradesBy asks a callback for
 * the percentage of one part after another, and UpgradesOf uses it for a developer's levels, then
 * sets the augment bonuses from the same levels. For a car from the garage AddAugments runs
 * afterwards, once for each part, because it adds to the bonuses that the given upgrades already
 * hold.
 */
#include "game/race/player_upgrades.h"

#include "core/enum_utils.h"
#include "game/data/wire/economy.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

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

CarUpgrades UpgradesOf(const CarDebugUpgradeLevels& levels) {
    CarUpgrades upgrades = UpgradesBy([&](CarUpgradeType type) { return levels.GetUpgradePercent(type); });
    upgrades.TorqueAugmentsBonus = levels.GetTorqueAugmentsBonus();
    upgrades.BoostDurationAugmentsBonus = levels.GetBoostAugmentsBonus();
    return upgrades;
}

void AddAugments(const TierUpgradesData& tier, int32_t stars, CarUpgradeType type,
                 const List<Shared<UserAugment>>& fitted, CarUpgrades& upgrades, std::vector<Guid>& ids) {
    const auto numSlots = std::ssize(tier.GetSlotLevels(type, stars));
    // Only slots that these stars open are visited: with two of them, an augment whose slot is 2
    // adds neither bonus nor id. The ids come out in slot order, whatever the order of the fitted
    // list.
    for (int32_t slot = 0; slot < numSlots; ++slot) {
        const auto inSlot =
            std::ranges::find_if(fitted, [&](const auto& augment) { return augment->slot == slot; });
        const auto kind =
            inSlot == fitted.end() ? nullptr : CarUpgradesDatabase::GetAugment((*inSlot)->augmentId);
        if (!kind) continue;
        upgrades.TorqueAugmentsBonus += kind->torque;
        upgrades.BoostDurationAugmentsBonus += kind->boostduration;
        ids.push_back(kind->id);
    }
}

CarDebugUpgradeLevels CreatePlayerCarDebugUpgradeLevels(const Shared<CarData>& car,
                                                        const Shared<TierUpgradesData>& upgrades) {
    CarDebugUpgradeLevels levels;
    levels.Setup(car, upgrades);
    if (!car || !upgrades) return levels;
    // The highest level is one below the number of levels, so six levels allow 0 to 5. With none
    // the limit stays 0, as std::clamp needs an upper bound that isn't below the lower one.
    const int32_t most = std::max(upgrades->NumLevels(car->Stars) - 1, 0);
    for (const CarUpgradeType type : EnumUtils::GetValues<CarUpgradeType>()) {
        const std::string key = Format(kPlayerCarDebugUpgradesLevelKey, NameOf(type));
        levels.SetUpgradeLevel(type, std::clamp(VantorPlayerPrefs::GetInt(key), 0, most));
    }
    return levels;
}

}  // namespace torvex::game
