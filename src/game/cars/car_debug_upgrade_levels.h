// How far a developer has upgraded a car that nobody owns, and which augments it carries. Levels count from 0.
#pragma once

#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"

namespace torvex::game {

class CarDebugUpgradeLevels {
public:
    static constexpr size_t kPartCount = 6;
    using Levels = std::array<int32_t, kPartCount>;  // by CarUpgradeType

    // Without upgrades, those of the car's tier. The levels stay, the augments go. No car changes nothing.
    void Setup(const Shared<CarData>& car, const Shared<TierUpgradesData>& tierUpgrades = nullptr);
    const Shared<CarData>& Car() const { return m_carData; }
    const Shared<TierUpgradesData>& TierUpgrades() const { return m_tierUpgrades; }
    bool IsSetup() const { return static_cast<bool>(m_carData); }

    void SetUpgradeLevel(CarUpgradeType type, int32_t level) { LevelOf(type) = level; }
    int32_t GetUpgradeLevel(CarUpgradeType type) const {
        return m_carUpgradeLevelsPerType[static_cast<size_t>(type)];
    }
    const Levels& GetUpgradeLevels() const { return m_carUpgradeLevelsPerType; }
    int32_t GetTotalUpgradeLevel() const;
    std::string GetUpgradesString() const;               // each level as players see it, from 1: "111111"
    float GetUpgradePercent(CarUpgradeType type) const;  // 0 to 1

    int GetAugmentSlotAmount(CarUpgradeType type) const;
    // None empties the slot. A slot that the part lacks is ignored.
    void SetAugmentLevel(CarUpgradeType type, int index, const Shared<UpgradeAugmentsData>& augment);
    int32_t GetAugmentLevel(CarUpgradeType type, int index) const;  // its category; -1 for an empty slot
    Guid GetAugmentId(CarUpgradeType type, int index) const;        // not valid for an empty slot
    std::vector<Guid> GetAugmentIds() const;                        // of all that are fitted
    // By part and slot; none for an empty slot.
    std::vector<std::vector<std::optional<std::string>>> GetAllAugments() const;
    int32_t GetAugmentTotalPP() const;
    float GetTorqueAugmentsBonus() const;  // a fraction of the base torque
    float GetBoostAugmentsBonus() const;   // seconds

private:
    using Slots = std::vector<Shared<UpgradeAugmentsData>>;

    int32_t& LevelOf(CarUpgradeType type) { return m_carUpgradeLevelsPerType[static_cast<size_t>(type)]; }
    const Shared<UpgradeAugmentsData>* FindSlot(CarUpgradeType type, int index) const;
    template <class T>
    T SumOfAugments(T UpgradeAugmentsData::*bonus) const;

    Shared<CarData> m_carData;
    Shared<TierUpgradesData> m_tierUpgrades;
    Levels m_carUpgradeLevelsPerType{};
    std::array<Slots, kPartCount> m_carUpgradeAugmentPerType;
};

}  // namespace torvex::game
