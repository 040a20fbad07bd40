/*
 * Shows two images and turns the front one in a routine that StartSpinner starts and StopSpinner
 * ends by the same name.
 */
#include "engine/uikit/widgets/spinner_element.h"

namespace torvex {

DESCRIBE(SpinnerElement, Component) {
    FIELDS(m_spinnerBG, m_spinnerFG);
    OPERATIONS(StartSpinner, StopSpinner);
}

void SpinnerElement::StartSpinner() {
    if (IsActiveAndEnabled()) Start("SpinSpinner", SpinSpinner());
}

void SpinnerElement::StopSpinner() {
    Stop("SpinSpinner");
    if (m_spinnerBG) m_spinnerBG->SetEnabled(false);
    if (m_spinnerFG) m_spinnerFG->SetEnabled(false);
}

Routine SpinnerElement::SpinSpinner() {
    if (m_spinnerBG) m_spinnerBG->SetEnabled(true);
    if (m_spinnerFG) m_spinnerFG->SetEnabled(true);
    // The angle comes from the time elapsed, so slow frames don't slow the turning: 2.25 seconds
    // give 0.25 turns, or -90 degrees. Without a front image the routine ends here.
    for (const double start = Clock::RealTime(); m_spinnerFG; co_await NextFrame()) {
        const auto turns = static_cast<float>(std::fmod((Clock::RealTime() - start) / kSpinDuration, 1));
        m_spinnerFG->GetNode()->SetLocalRotation(FromEuler({0, 0, -360 * turns}));
    }
}

}  // namespace torvex
