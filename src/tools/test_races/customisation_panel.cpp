/*
 * Offers the car's known looks and a custom one whose body paint can be chosen. A pick goes out
 * through the edit callback, and RefreshData brings the widgets into line with the look it is
 * given. Setup has to come before the first pick, as the callback is called without a test.
 */
#include "tools/test_races/customisation_panel.h"

#include "game/base/game.h"
#include "tools/test_races/choices.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(TestRaceCustomizationPanel, Component) {
    FIELDS(m_carVariantDropdown, m_customizationPanel, m_bodyColorDropdown);
    OPERATIONS(OnCarVariantSelected, OnCarBodyPaintSelected);
}

// A look that is none of the car's own is the custom one; that keeps its paint while it is edited.
void TestRaceCustomizationPanel::RefreshData(const Shared<CarData>& car, const Shared<CarVariant>& look) {
    m_selectedCarData = car;
    if (!car) return;
    m_looks = TestRaceChoices::LooksOf(*car);
    const auto names = Map(m_looks, [](const auto& known) { return known->Name; });
    // Looks are compared as pointers, so an equal copy of a known look would count as custom.
    const auto chosen = std::ranges::find(m_looks, look);
    m_carVariantDropdown->SetOptions(Prepend(names, "Custom"));
    // "Custom" takes option 0, so the look at place 2 is option 3.
    m_carVariantDropdown->ChooseQuietly(
        chosen != m_looks.end() ? static_cast<int>(chosen - m_looks.begin()) + 1 : 0);

    const bool isCustom = chosen == m_looks.end();
    // A refresh with the look being edited must not make a new one, or the paint just picked would
    // be lost.
    const bool isEdited = m_carCustomisation && look && m_carCustomisation->Variant() == look;
    if (!isCustom) m_carCustomisation = nullptr;
    if (isCustom && !isEdited) MakeCustomLook();
    SetActive(m_customizationPanel, isCustom);
    ShowPaints();
}

void TestRaceCustomizationPanel::MakeCustomLook() {
    const CarCustomisationOptions options({}, *m_selectedCarData, *Game::CarCustomisationDatabase());
    m_bodyPaints = options.m_body_paints.AllRecords();
    m_carCustomisation =
        CarCustomisation::Create({}, m_selectedCarData, Make<CarCustomisationRecords>(options));
}

void TestRaceCustomizationPanel::ShowPaints() {
    if (!m_carCustomisation) return;
    const auto chosen = std::ranges::find(m_bodyPaints, m_carCustomisation->BodyPaint());
    m_bodyColorDropdown->SetOptions(Map(m_bodyPaints, [](const auto& paint) { return paint->Key(); }));
    m_bodyColorDropdown->ChooseQuietly(
        chosen != m_bodyPaints.end() ? static_cast<int>(chosen - m_bodyPaints.begin()) : 0);
}

void TestRaceCustomizationPanel::OnCarVariantSelected(int32_t index) {
    if (!m_selectedCarData) return;
    // Made before the callback, so that a refresh with this look recognises it as the one being
    // edited.
    if (index == 0) MakeCustomLook();
    // A copy, as the callback refreshes the list.
    const Shared<CarVariant> look =
        index == 0 ? m_carCustomisation->Variant() : m_looks.at(static_cast<size_t>(index) - 1);
    m_editCallback(look);
}

void TestRaceCustomizationPanel::OnCarBodyPaintSelected(int32_t index) {
    if (!m_carCustomisation) return;
    // Paints have no extra first entry, so here the option is the place in the list.
    m_carCustomisation->SetBodyPaint(m_bodyPaints.at(static_cast<size_t>(index)));
    m_editCallback(m_carCustomisation->Variant());
}

}  // namespace torvex::game
