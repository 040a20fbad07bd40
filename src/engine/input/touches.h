// Fingers on the screen, in this frame. Game code reads touches, never the mouse: the mouse is finger 0, with
// Control held it adds a second one, mirrored at the middle of the screen.
#pragma once

#include "core/math.h"
#include "core/shape.h"
#include "engine/app/window.h"

namespace torvex {

ENUM(TouchPhase, uint8_t, Began, Moved, Stationary, Ended, Cancelled)

struct Touch {
    int fingerId = 0;
    TouchPhase phase = TouchPhase::Began;
    int tapCount = 0;     // 2 for the second press of a double tap
    float deltaTime = 0;  // seconds since the finger last changed
    Vector2 deltaPosition{0};
    Vector2 position{0};  // pixels from the lower left corner
};

class Touches {
public:
    static constexpr size_t kMost = 16;

    // In the order in which the fingers came down. A finger that came and went within one frame is seen as Began
    // here and as Ended in the next frame.
    static const std::vector<Touch>& All();
    static const Touch* Find(int fingerId);  // none when it isn't down
    static Vector2 Pointer();                // where the mouse, or else the last finger, was seen
    static Vector2 Wheel();                  // how far the wheel turned in this frame

    // From the window, a script or a test; counts from the next frame on.
    static void Feed(const WindowEvent& event);
    static void CancelAll();  // the game lost the screen

    static void BeginFrame();  // by the frame loop
};

}  // namespace torvex
