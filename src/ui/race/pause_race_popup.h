// Lies over a race that stands still: drive on, start again, or leave.
#pragma once

#include "engine/uikit/screens/popup_base.h"
#include "engine/uikit/widgets/vantor_button.h"

namespace torvex::game {

class PauseRacePopup : public VantorPopupBase<VantorPopupData> {
    REGISTERED(PauseRacePopup)
public:
    void RefreshContent(const Value& payload) override;
    void Close() override;

    void Resume();
    void Restart();
    void Quit();  // after a question

private:
    bool IsBusy() const;
    Routine DelayedRestart();
    static Routine DoRestart();
    void DoQuit();

    Ref<VantorButton> m_quitButton, m_restartButton;
    Ref<Node> m_restartButtonFuelCost;  // hidden for a race that costs nothing
    Ref<Label> m_restartButtonFuelCostLabel;
    Ref<Label> m_raceName, m_position, m_lap;
    Ref<Node> m_lapPanel;
    RoutineHandle m_restart;  // one at a time, or the player would pay twice
    bool m_isResuming = true;  // not when he quits
};

}  // namespace torvex::game
