// The tank doesn't last for a race: how much is in it, and when the next pip comes.
#pragma once

#include "engine/uikit/screens/popup_base.h"

namespace torvex::game {

class OutOfFuelPopup : public VantorPopupBase<VantorPopupData> {
    REGISTERED(OutOfFuelPopup)
public:
    void OnUpdate() override;

private:
    Ref<Label> m_fuelAmountLabel, m_nextFuelLabel;
};

}  // namespace torvex::game
