// Keys of a keyboard, buttons of a joystick, and the back key of a phone, which is "Escape" here. Names are those of
// WindowEvent.
#pragma once

#include "engine/app/window.h"

namespace torvex {

class Keys {
public:
    static bool IsDown(std::string_view key);
    static bool IsPressed(std::string_view key);   // came down in this frame
    static bool IsReleased(std::string_view key);  // went up in this frame
    static bool IsAnyPressed();
    static const std::string& Typed();  // the text of this frame

    // From the window, a script or a test; counts from the next frame on.
    static void Feed(const WindowEvent& event);
    static void BeginFrame();  // by the frame loop
};

}  // namespace torvex
