/*
 * Decides by real time whether a press may act, with state that all callers share.
 */
#include "engine/uikit/widgets/gesture_controller.h"

#include "engine/app/clock.h"

namespace torvex {

bool GestureController::CanPressButton(float delay, bool allowMultitouch) {
    const double now = Clock::RealTime();
    if (!m_inputIsEnabled || m_waitingForScreens || now < m_nextFrameTimer) return false;
    if (now < m_nextButtonPress && !allowMultitouch) return false;
    // A press at 10.0 with a delay of 0.5 books 10.75. Multitouch presses book too.
    m_nextButtonPress = now + k_buttonPressDeltaTime + delay;
    return true;
}

void GestureController::SetWaitingForScreens(bool isWaiting) {
    if (m_waitingForScreens && !isWaiting) m_nextFrameTimer = Clock::RealTime() + k_nextFrameTime;
    m_waitingForScreens = isWaiting;
}

}  // namespace torvex
