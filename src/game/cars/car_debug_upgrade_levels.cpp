/*
 * Keeps one upgrade level and a row of augment slots for each part of a car, and works out totals,
 * ids, percentages and bonuses from them. Setup has to run before augments can be fitted, because
 * it sizes each part's row from the stages of the tier's upgrades; until then the rows are empty
 * and SetAugmentLevel has no effect. Levels and rows are arrays indexed by the same CarUpgradeType
 * value. Reads of a single slot go through FindSlot, and the bonuses through SumOfAugments.
 */
#include "game/cars/car_debug_upgrade_levels.h"

#include <numeric>

#include "game/data/cars/car_rules.h"

namespace torvex::game {

// Type values index arrays of kPartCount directly, so a new upgrade type has to stop the build
// here instead of reaching past their end.
static_assert(CarDebugUpgradeLevels::kPartCount == CarRules::kNumCarUpgradeTypes);

void CarDebugUpgradeLevels::Setup(const Shared<CarData>& car, const Shared<TierUpgradesData>& tierUpgrades) {
    if (!car) return;
    m_carData = car;
    m_tierUpgrades = tierUpgrades ? tierUpgrades : CarUpgradesDatabase::GetUpgradesData(car->Tier);
    // GetAugmentSlotAmount reads m_tierUpgrades, so this comes after it is set. The new rows hold
    // null pointers, which empties the slots even for the same car.
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        m_carUpgradeAugmentPerType[static_cast<size_t>(type)] =
            Slots(static_cast<size_t>(GetAugmentSlotAmount(type)));
}

int32_t CarDebugUpgradeLevels::GetTotalUpgradeLevel() const {
    return std::accumulate(m_carUpgradeLevelsPerType.begin(), m_carUpgradeLevelsPerType.end(), 0);
}

std::string CarDebugUpgradeLevels::GetUpgradesString() const {
    std::string text;
    // Levels 0, 2, 0, 0, 0, 1 give "131112". A level of 9 adds two characters, "10".
    for (const int32_t level : m_carUpgradeLevelsPerType) text += std::to_string(level + 1);
    return text;
}

float CarDebugUpgradeLevels::GetUpgradePercent(CarUpgradeType type) const {
    return m_tierUpgrades ? m_tierUpgrades->GetUpgradePercent(GetUpgradeLevel(type), m_carData->Stars) : 0;
}

int CarDebugUpgradeLevels::GetAugmentSlotAmount(CarUpgradeType type) const {
    if (!m_tierUpgrades) return 0;
    const TierUpgradesData::Stages stages = m_tierUpgrades->GetUpgradeStages(type);
    // Slots are numbered among themselves, not by stage: if the second and fourth stages have one,
    // the result is 2 and the indexes are 0 and 1.
    return static_cast<int>(std::ranges::count_if(stages, [](const auto& stage) { return stage->Slot; }));
}

// Null means that the part has no such slot. A slot that exists may still be empty, so callers
// test the pointer and then what it points to. Setup makes the pointer invalid.
const Shared<UpgradeAugmentsData>* CarDebugUpgradeLevels::FindSlot(CarUpgradeType type, int index) const {
    const Slots& slots = m_carUpgradeAugmentPerType[static_cast<size_t>(type)];
    return index >= 0 && index < std::ssize(slots) ? &slots[static_cast<size_t>(index)] : nullptr;
}

void CarDebugUpgradeLevels::SetAugmentLevel(CarUpgradeType type, int index,
                                            const Shared<UpgradeAugmentsData>& augment) {
    if (FindSlot(type, index))
        m_carUpgradeAugmentPerType[static_cast<size_t>(type)][static_cast<size_t>(index)] = augment;
}

int32_t CarDebugUpgradeLevels::GetAugmentLevel(CarUpgradeType type, int index) const {
    const auto* slot = FindSlot(type, index);
    return slot && *slot ? (*slot)->category : -1;
}

Guid CarDebugUpgradeLevels::GetAugmentId(CarUpgradeType type, int index) const {
    const auto* slot = FindSlot(type, index);
    return slot && *slot ? (*slot)->id : Guid();
}

std::vector<Guid> CarDebugUpgradeLevels::GetAugmentIds() const {
    std::vector<Guid> ids;
    for (const Slots& slots : m_carUpgradeAugmentPerType)
        for (const auto& augment : slots)
            if (augment) ids.push_back(augment->id);
    return ids;
}

std::vector<std::vector<std::optional<std::string>>> CarDebugUpgradeLevels::GetAllAugments() const {
    std::vector<std::vector<std::optional<std::string>>> all;
    for (const Slots& slots : m_carUpgradeAugmentPerType) {
        auto& ids = all.emplace_back(slots.size());
        for (size_t slot = 0; slot < slots.size(); ++slot)
            if (slots[slot] && slots[slot]->id.IsValid()) ids[slot] = slots[slot]->id.ToString();
    }
    return all;
}

template <class T>
T CarDebugUpgradeLevels::SumOfAugments(T UpgradeAugmentsData::*bonus) const {
    // Value-initialised, so a car without augments gets 0.
    T sum{};
    for (const Slots& slots : m_carUpgradeAugmentPerType)
        for (const auto& augment : slots)
            if (augment) sum += (*augment).*bonus;
    return sum;
}

int32_t CarDebugUpgradeLevels::GetAugmentTotalPP() const { return SumOfAugments(&UpgradeAugmentsData::pp); }
float CarDebugUpgradeLevels::GetTorqueAugmentsBonus() const {
    return SumOfAugments(&UpgradeAugmentsData::torque);
}
float CarDebugUpgradeLevels::GetBoostAugmentsBonus() const {
    return SumOfAugments(&UpgradeAugmentsData::boostduration);
}

}  // namespace torvex::game
