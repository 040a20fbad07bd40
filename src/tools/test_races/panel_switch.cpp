/*
 * Buttons register with their panel controller at start; a press shows the button's panel, marks
 * the button and routes its event, if it has one.
 */
#include "tools/test_races/panel_switch.h"

#include "core/events/event_router.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE_VALUE(TestRaceScreenPanel::PanelStruct) { FIELDS(Name, Panel); }
DESCRIBE(TestRaceScreenPanel, Component) { FIELDS(AvailablePanels); }
DESCRIBE(TestRaceScreenPanelButton, Component) {
    FIELDS(m_panelController, m_targetPanel, m_triggerEvent, m_selectedImage);
    OPERATIONS(SetPanel);
}

void TestRaceScreenPanel::SetPanel(TestRacePanelName name) {
    // Every listed panel is set, so a name that none of them has hides them all.
    for (const PanelStruct& panel : AvailablePanels) SetActive(panel.Panel, panel.Name.Value() == name);
    for (const Ref<TestRaceScreenPanelButton>& button : m_panelButtonList) button->SetSelected(false);
}

void TestRaceScreenPanelButton::OnStart() {
    if (m_panelController) m_panelController->Register(this);
}

void TestRaceScreenPanelButton::SetPanel() {
    if (!m_panelController) return;
    m_panelController->SetPanel(m_targetPanel.Value());
    // Has to follow the controller's SetPanel, which takes the mark off all registered buttons,
    // this one too.
    SetSelected(true);
    if (m_triggerEvent.Value() != TestRaceUIEventCode::None) EventRouter::Route(m_triggerEvent.Value());
}

void TestRaceScreenPanelButton::SetSelected(bool isSelected) { SetActive(m_selectedImage, isSelected); }

}  // namespace torvex::game
