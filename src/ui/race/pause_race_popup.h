// Lies over a race that stands still: drive on, start again, or leave.
#pragma once

#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

class PauseRacePopup : public VantorPopupBase<VantorPopupData> {
    REGISTERED(PauseRacePopup)
public:
    void Close() override;

    void Resume();
    void Restart();
    void Quit();

private:
    Routine DoRestart();
};

}  // namespace torvex::game
