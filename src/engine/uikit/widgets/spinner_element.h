// Turns while something is pending, also in a pause.
#pragma once

#include "engine/uikit/graphic.h"

namespace torvex {

class SpinnerElement : public Component {
    REGISTERED(SpinnerElement)
public:
    static constexpr float kSpinDuration = 1;  // seconds a turn

    void StartSpinner();  // nothing while it is inactive
    void StopSpinner();   // hides both images

private:
    Routine SpinSpinner();

    Ref<Graphic> m_spinnerBG, m_spinnerFG;  // the still one, and the one that turns
};

}  // namespace torvex
