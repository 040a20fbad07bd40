// What the player's car brings to a race.
#pragma once

#include "game/cars/car_controller.h"
#include "game/cars/car_debug_upgrade_levels.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {

CarUpgrades UpgradesBy(const std::function<float(CarUpgradeType)>& percentOf);
CarUpgrades UpgradesOf(const CarDebugUpgradeLevels& levels);  // with its augments

// Adds what is fitted to one part, as far as a car with these stars has the slots, and notes the augments' ids.
void AddAugments(const TierUpgradesData& tier, int32_t stars, CarUpgradeType type,
                 const List<Shared<UserAugment>>& fitted, CarUpgrades& upgrades, std::vector<Guid>& ids);

// Where a developer stores the level of each part.
inline constexpr const char* kPlayerCarDebugUpgradesLevelKey = "PlayerCarDebugUpgrade{0}Level";
// The levels that he has stored, as far as the car's stars allow.
CarDebugUpgradeLevels CreatePlayerCarDebugUpgradeLevels(const Shared<CarData>& car,
                                                        const Shared<TierUpgradesData>& upgrades);

}  // namespace torvex::game
