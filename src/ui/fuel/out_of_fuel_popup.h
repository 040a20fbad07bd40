// The tank doesn't last for a race: how much is in it, and when the next pip comes.
#pragma once

#include "game/popups/shortfall_data.h"

namespace torvex::game {

class OutOfFuelPopup : public VantorPopupBase<OutOfFuelPopupData> {
    REGISTERED(OutOfFuelPopup)
public:
    void OnUpdate() override;

private:
    Ref<Label> m_fuelAmountLabel, m_nextFuelLabel;
};

}  // namespace torvex::game
