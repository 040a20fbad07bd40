// How far a developer has upgraded a car that nobody owns.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"

namespace torvex::game {

class CarDebugUpgradeLevels {
public:
    // Without upgrades, those of the car's tier. The levels stay.
    void Setup(const Shared<CarData>& car, const Shared<TierUpgradesData>& upgrades = nullptr) {
        if (!car) return;
        m_carData = car;
        m_tierUpgrades = upgrades ? upgrades : CarUpgradesDatabase::GetUpgradesData(car->Tier);
    }
    void SetUpgradeLevel(CarUpgradeType type, int32_t level) { m_levels[static_cast<size_t>(type)] = level; }
    int32_t GetUpgradeLevel(CarUpgradeType type) const { return m_levels[static_cast<size_t>(type)]; }
    float GetUpgradePercent(CarUpgradeType type) const {
        return m_tierUpgrades ? m_tierUpgrades->GetUpgradePercent(GetUpgradeLevel(type), m_carData->Stars)
                              : 0;
    }

private:
    Shared<CarData> m_carData;
    Shared<TierUpgradesData> m_tierUpgrades;
    std::array<int32_t, 6> m_levels{};
};

}  // namespace torvex::game
