/*
 * Ties the sliders and augment lists of a car's parts to a CarDebugUpgradeLevels that belongs to
 * somebody else. Edit binds the rows to a car and its levels and fills them quietly. After that a
 * moved slider or a chosen entry is written to the levels first and reported through the owner's
 * callback second. Edit has to come before any such change, because the handlers write through the
 * pointer that it stores.
 */
#include "tools/test_races/upgrade_rows.h"

#include "engine/uikit/widgets/vantor_slider.h"
#include "game/cars/car_debug_upgrade_levels.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(UpgradeRows, Component) {
    FIELDS(m_sliders, m_augmentDropDowns);
    OPERATIONS(OnSliderValueChanged, OnAugmentValueChanged, Reset);
}

void UpgradeRows::OnCreate() {
    // The index travels with the event, so one handler serves all sliders. It is also the value of
    // the CarUpgradeType, so m_sliders must be in the order of that enum.
    for (size_t i = 0; i < m_sliders.size(); ++i)
        m_sliders[i]->m_onChanged = {{this, "OnSliderValueChanged", Value(static_cast<int32_t>(i))}};
    for (size_t i = 0; i < m_augmentDropDowns.size(); ++i)
        m_augmentDropDowns[i]->m_onChanged = {
            {this, "OnAugmentValueChanged", Value(static_cast<int32_t>(i))}};
}

void UpgradeRows::Edit(const Shared<CarData>& car, CarDebugUpgradeLevels& levels) {
    m_car = car;
    m_levels = &levels;
    if (!m_car) return;
    const auto upgrades = CarUpgradesDatabase::GetUpgradesData(m_car->Tier);
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        // A part without upgrade stages gets the range 0 to 0, which leaves its slider nowhere to
        // go.
        const bool canUpgrade = upgrades && !upgrades->GetUpgradeStages(type).IsEmpty();
        VantorSlider& slider = *m_sliders.at(static_cast<size_t>(type));
        slider.SetRange(canUpgrade ? 1.0f : 0.0f,
                        canUpgrade ? static_cast<float>(upgrades->NumLevels(m_car->Stars)) : 0.0f);
        // Levels count from 0 and sliders from 1, so level 2 is shown as 3. Set quietly, because
        // showing a car is not a change to report.
        slider.SetValueQuietly(static_cast<float>(m_levels->GetUpgradeLevel(type) + 1));
        // Must precede ShowSlots, which fills the lists from these augments.
        m_augments[static_cast<size_t>(type)] = TestRaceChoices::CollectAugments(*m_car, type);
        ShowSlots(type);
    }
}

Ref<VantorDropdown> UpgradeRows::ListOf(CarUpgradeType type, size_t slot) const {
    // With two lists for each part, slot 1 of part 3 is list 3 * 2 + 1 = 7. A slot beyond those on
    // the panel gives null.
    return slot < SlotsPerPart() ? m_augmentDropDowns[static_cast<size_t>(type) * SlotsPerPart() + slot]
                                 : nullptr;
}

void UpgradeRows::ShowSlots(CarUpgradeType type) {
    if (!m_car) return;
    const Augments& augments = AugmentsOf(type);
    const int32_t unlocked = TestRaceChoices::UnlockedSlots(*m_car, type, m_levels->GetUpgradeLevel(type));
    for (size_t slot = 0; slot < SlotsPerPart(); ++slot) {
        const Ref<VantorDropdown> list = ListOf(type, slot);
        const Guid fitted = m_levels->GetAugmentId(type, static_cast<int32_t>(slot));
        // Entries may be null and are passed over here. If the fitted augment is not among them,
        // the list falls back to entry 0.
        const auto chosen = std::ranges::find_if(
            augments, [&](const auto& augment) { return augment && augment->id == fitted; });
        // Slots open from the first on: with one unlocked, slot 0 is shown and the others are
        // hidden.
        SetActive(list, static_cast<int32_t>(slot) < unlocked);
        list->SetOptions(Map(augments, &TestRaceChoices::TextOf));
        list->ChooseQuietly(chosen != augments.end() ? static_cast<int>(chosen - augments.begin()) : 0);
    }
}

void UpgradeRows::ChooseLevel(CarUpgradeType type, int32_t level) {
    m_sliders.at(static_cast<size_t>(type))->SetValue(static_cast<float>(level + 1));
}

void UpgradeRows::ChooseAugment(CarUpgradeType type, int32_t slot, const Guid& augment) {
    const Augments& augments = AugmentsOf(type);
    const Ref<VantorDropdown> list = ListOf(type, static_cast<size_t>(slot));
    // A missing list ends the loop at once, and an augment that this car's part doesn't offer
    // leaves the choice as it was.
    for (size_t i = 0; list && i < augments.size(); ++i)
        if (augments[i] && augments[i]->id == augment) list->Choose(static_cast<int>(i));
}

void UpgradeRows::Reset() {
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) ChooseLevel(type, 0);
}

void UpgradeRows::OnSliderValueChanged(int32_t part) {
    const auto type = static_cast<CarUpgradeType>(part);
    // The reverse of Edit: slider 3 is level 2. The 0 of a part that can't be upgraded would
    // become -1, so it is held at 0.
    const int32_t level = std::max(ToInt32(m_sliders.at(static_cast<size_t>(part))->Value()) - 1, 0);
    m_levels->SetUpgradeLevel(type, level);
    if (onLevelChanged) onLevelChanged(type, level);
    // Comes after the level is stored, since the level decides how many slots are open.
    ShowSlots(type);
}

void UpgradeRows::OnAugmentValueChanged(int32_t list) {
    const auto place = static_cast<size_t>(list);
    // Undoes the sum in ListOf: with two lists for each part, list 7 is part 7 / 2 = 3 and slot 7
    // % 2 = 1.
    const auto type = static_cast<CarUpgradeType>(place / SlotsPerPart());
    const auto slot = static_cast<int32_t>(place % SlotsPerPart());
    const int32_t choice = m_augmentDropDowns[place]->Chosen();
    m_levels->SetAugmentLevel(type, slot, AugmentsOf(type).at(static_cast<size_t>(choice)));
    if (onAugmentChanged) onAugmentChanged(type, slot, choice);
}

}  // namespace torvex::game
