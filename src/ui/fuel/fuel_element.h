// The tank at a glance: how much is in it, of how much, and when the next pip comes.
#pragma once

#include "engine/uikit/canvas.h"
#include "engine/uikit/label.h"

namespace torvex::game {

class FuelElement : public Component {
    REGISTERED(FuelElement)
public:
    void UpdateFuel(bool force);  // unless forced, only the counting shows more than once a second

    void OnCreate() override { m_parentCanvas = FindInParents<Canvas>(Inactive::Too); }
    void OnUpdate() override;

private:
    Ref<Label> m_fuelCurrentAmount, m_fuelMaxAmount, m_fuelTimer;
    Ref<Canvas> m_parentCanvas;
    std::optional<double> m_lastUpdateTime;  // real time; none to refresh at once
};

}  // namespace torvex::game
