// A slider that can show its value in a label to its right.
#pragma once

#include "engine/uikit/control.h"

namespace torvex {

class Label;

class VantorSlider : public Slider {
    REGISTERED(VantorSlider)
public:
    void SetPrecision(int decimals);  // 0 to 3; any other number gives 4
    void SetText(const Ref<Label>& label);
    void RefreshShownValue();

    void OnCreate() override;

protected:
    void ShowState() override;

private:
    Ref<Label> m_text;
    int m_precision = 2;
};

}  // namespace torvex
