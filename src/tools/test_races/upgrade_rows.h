// The upgrades of a car that nobody owns: for each of its six parts a slider, and lists for the augments.
#pragma once

#include "engine/uikit/widgets/wrappers.h"
#include "game/data/cars/car_rules.h"
#include "tools/test_races/choices.h"

namespace torvex {
class VantorSlider;
}

namespace torvex::game {

class CarDebugUpgradeLevels;

class UpgradeRows : public Component {
    REGISTERED(UpgradeRows)
public:
    using Augments = TestRaceChoices::Augments;

    // From now on the rows show these levels and change them. Their owner keeps them.
    void Edit(const Shared<CarData>& car, CarDebugUpgradeLevels& levels);
    void ShowSlots(CarUpgradeType type);                   // again: the level decides how many there are
    void ChooseLevel(CarUpgradeType type, int32_t level);  // as if the slider had moved
    void ChooseAugment(CarUpgradeType type, int32_t slot, const Guid& augment);
    void Reset();
    const Augments& AugmentsOf(CarUpgradeType type) const { return m_augments[static_cast<size_t>(type)]; }

    // After a change. The second one gets the slot, and the place in AugmentsOf.
    std::function<void(CarUpgradeType type, int32_t level)> onLevelChanged;
    std::function<void(CarUpgradeType type, int32_t slot, int32_t choice)> onAugmentChanged;

    void OnCreate() override;
    void OnSliderValueChanged(int32_t part);
    void OnAugmentValueChanged(int32_t list);

private:
    Ref<VantorDropdown> ListOf(CarUpgradeType type, size_t slot) const;
    size_t SlotsPerPart() const { return m_augmentDropDowns.size() / CarRules::kNumCarUpgradeTypes; }

    std::vector<Ref<VantorSlider>> m_sliders;             // one for each part; they show the level from 1
    std::vector<Ref<VantorDropdown>> m_augmentDropDowns;  // those of the first part, then those of the next

    Shared<CarData> m_car;
    CarDebugUpgradeLevels* m_levels = nullptr;
    std::array<Augments, CarRules::kNumCarUpgradeTypes> m_augments;
};

}  // namespace torvex::game
