// Shows one of a screen's panels at a time, as its buttons say.
#pragma once

#include "engine/object/component.h"
#include "tools/test_races/names.h"

namespace torvex::game {

class TestRaceScreenPanelButton;

class TestRaceScreenPanel : public Component {
    REGISTERED(TestRaceScreenPanel)
public:
    struct PanelStruct {
        REGISTERED_VALUE(PanelStruct)
        TestRacePanelNameClass Name;
        Ref<Node> Panel;
    };
    std::vector<PanelStruct> AvailablePanels;

    void Register(const Ref<TestRaceScreenPanelButton>& button) { m_panelButtonList.push_back(button); }
    void SetPanel(TestRacePanelName name);  // no button looks pressed then

private:
    std::vector<Ref<TestRaceScreenPanelButton>> m_panelButtonList;
};

class TestRaceScreenPanelButton : public Component {
    REGISTERED(TestRaceScreenPanelButton)
public:
    void OnStart() override;
    void SetPanel();
    void SetSelected(bool isSelected);

private:
    Ref<TestRaceScreenPanel> m_panelController;
    TestRacePanelNameClass m_targetPanel;
    TestRaceUIEventCodeClass m_triggerEvent = TestRaceUIEventCode::None;  // routed at each press
    Ref<Node> m_selectedImage;
};

}  // namespace torvex::game
