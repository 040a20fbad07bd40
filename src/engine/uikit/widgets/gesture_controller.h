// The one gate that every press passes. It keeps presses apart, so that a double tap runs one action, and holds them
// back while a screen loads that somebody has asked for.
#pragma once

#include "core/prelude.h"

namespace torvex {

class GestureController {
public:
    static constexpr float k_buttonPressDeltaTime = 0.25f;  // seconds between two presses
    static constexpr float k_nextFrameTime = 0.06f;         // seconds without presses after loading

    // True lets the press act and books the next one. delay: seconds until the action runs. With multitouch it
    // may come right after another press.
    static bool CanPressButton(float delay, bool allowMultitouch);

    static void EnableInput(bool isEnabled) { m_inputIsEnabled = isEnabled; }
    static void EnableDrag(bool isEnabled) { m_dragIsEnabled = isEnabled; }
    static bool CanDrag() { return m_dragIsEnabled; }
    static bool WaitingForScreens() { return m_waitingForScreens; }
    static void SetWaitingForScreens(bool isWaiting);

private:
    // Moments of real time.
    static inline double m_nextButtonPress = k_buttonPressDeltaTime;
    static inline double m_nextFrameTimer = 0;
    static inline bool m_inputIsEnabled = true, m_waitingForScreens = false, m_dragIsEnabled = true;
};

}  // namespace torvex
