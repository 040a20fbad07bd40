/*
 * Links the area tabs to the option list and to the screen. Choosing a tab refreshes the panel,
 * which redraws the tabs, moves the hub's camera to the area and fills the list from the screen's
 * preview. A chosen option goes straight to the screen. Init must come before the other calls,
 * because the preview is read through the screen it stores.
 */
#include "ui/customisation/panels.h"

#include "engine/uikit/localisation/texts.h"
#include "game/hub/hub.h"
#include "ui/customisation/customisation_screen.h"
#include "ui/customisation/shopping_cart.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(CustomisationToggle, Component) {
    FIELDS(m_area, m_toggle, m_text, m_notification);
    OPERATIONS(OnToggleChanged);
}
DESCRIBE(CustomisationScreenPaintPanel, Component) {
    FIELDS(m_tab_toggles, m_scroll_rect, m_no_customisations_available_panel);
}
DESCRIBE(CustomisationScreenDecalPanel, CustomisationScreenPaintPanel) {}

void CustomisationToggle::RefreshData(const CustomisationPreview& preview, bool isChosen) {
    GetNode()->SetActive(preview.HasChoice(m_area));
    // Set quietly, since a reported change would come back through ChosenAction to the panel while
    // it is still refreshing.
    m_toggle->SetOnQuietly(isChosen);
    SetText(m_text, Localise(CaptionOf(m_area)));
    SetActive(m_notification, preview.HasUnequippedOptions(m_area));
}

void CustomisationToggle::OnToggleChanged(bool isOn) {
    // Only the tab that is switched on reports; the one that goes off at the same time stays
    // silent.
    if (isOn && ChosenAction) ChosenAction();
}

// ---------------------------------------------------------------- panels

void CustomisationScreenPaintPanel::Init(const Ref<CustomisationScreen>& screen) {
    m_customisation_screen = screen;
    m_scroll_rect->SelectAction = [screen](const CustomisationOption& option) {
        screen->CustomisationSelected(option);
    };
    // Each callback copies its own tab index. It keeps a plain pointer to the panel, so the panel
    // must live as long as its toggles are used.
    for (int tab = 0; tab < std::ssize(m_tab_toggles); ++tab)
        m_tab_toggles[tab]->ChosenAction = [this, tab] { OnToggleSelected(tab); };
}

void CustomisationScreenPaintPanel::Open() {
    // With two tabs and no choice on the first, this gives 1, whether or not the second has a
    // choice. A single tab gives 0.
    m_current_selection = m_tab_toggles.size() > 1 && !Preview().HasChoice(m_tab_toggles[0]->Area()) ? 1 : 0;
    Refresh();
}

void CustomisationScreenPaintPanel::OnToggleSelected(int tab) {
    // The new tab is stored and compared with the old one in one step, so a repeated choice
    // doesn't refill the list and lose its scroll position.
    if (std::exchange(m_current_selection, tab) != tab) Refresh();
}

void CustomisationScreenPaintPanel::Refresh() {
    constexpr size_t kFewestRows = 3;  // two options with their heading, or two decals and "no decal"
    for (int tab = 0; tab < std::ssize(m_tab_toggles); ++tab)
        m_tab_toggles[tab]->RefreshData(Preview(), tab == m_current_selection);
    // The camera moves even if the list turns out too short to show.
    MoveCamera();

    std::vector<CustomisationRow> rows = Preview().Rows(ActiveArea());
    // Taken before the rows are moved into the list, as their size can't be relied on afterwards.
    const bool hasList = rows.size() >= kFewestRows;
    SetActive(m_no_customisations_available_panel, !hasList);
    SetActive(m_scroll_rect, hasList);
    if (hasList) m_scroll_rect->Show(std::move(rows), SelectedElementKey());
}

void CustomisationScreenPaintPanel::MoveCamera() const {
    if (!Hub::Exists()) return;
    switch (ActiveArea()) {
        case CustomisationRecordType::BodyPaint: return Hub::Get()->SetCustomisationBodyAreaCamera();
        case CustomisationRecordType::Decal: return Hub::Get()->SetCustomisationDecalAreaCamera();
        case CustomisationRecordType::CaliperColour: return Hub::Get()->SetCustomisationCaliperAreaCamera();
        case CustomisationRecordType::WheelColour: return Hub::Get()->SetCustomisationWheelAreaCamera();
    }
}

const CustomisationPreview& CustomisationScreenPaintPanel::Preview() const {
    return m_customisation_screen->Preview();
}

std::string CustomisationScreenPaintPanel::SelectedElementKey() const {
    // With nothing previewed the key is empty, which marks no row.
    const std::optional<CustomisationOption> option = Preview().Previewed(ActiveArea());
    return option ? option->Key() : "";
}

std::string CustomisationScreenDecalPanel::SelectedElementKey() const {
    return Preview().previewed.m_no_decal ? CustomisationOption::c_no_decal_key
                                          : CustomisationScreenPaintPanel::SelectedElementKey();
}

}  // namespace torvex::game
