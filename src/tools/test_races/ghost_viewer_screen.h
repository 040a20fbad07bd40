// The way to the ghost viewer: lists the drives that are kept on this device, and shows one on its track.
#pragma once

#include "engine/uikit/widgets/wrappers.h"
#include "game/data/ghosts/ghost.h"
#include "tools/test_races/tool_screen.h"

namespace torvex::game {

class GhostViewerScreen : public TestRaceToolScreen {
    REGISTERED(GhostViewerScreen)
};

class GhostChooser : public Component {
    REGISTERED(GhostChooser)
public:
    void OnCreate() override;
    void OnGhostDropdownValueChanged(int32_t index);
    void OnWatchClicked();

private:
    void ChooseTrackOf(const std::string& name);

    Ref<VantorDropdown> m_ghostDropDown, m_trackDropDown;
    Ref<Label> m_carLabel;  // who drove, and how long
    Ref<Control> m_watchButton;

    std::vector<std::string> m_ghostNames, m_trackNames;
    Shared<Ghost> m_ghost;
};

}  // namespace torvex::game
