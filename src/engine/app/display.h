// The glass that the game is shown on: the window, or what a headless run takes it to be.
#pragma once

#include "core/math.h"

namespace torvex {

class Display {
public:
    static Vector2 Size();  // pixels
    static float Dpi();     // pixels an inch of a phone with this picture: its glass is 2.4 inches high
    static void Simulate(const Vector2& size);  // of a run without a window

    // Pixels at the left, bottom, right and top edge that a notch or a home bar takes.
    static Vector4 SafeInsets();
    static void SimulateNotch(bool hasNotch);  // a desktop has none

    // The player has asked the device for less movement: screens then fade, and nothing slides.
    static bool ReducesMotion();
    static void SetReducesMotion(bool reducesIt);
};

}  // namespace torvex
