// The window of the game. A headless run has none.
#pragma once

#include "core/math.h"
#include "core/png.h"

namespace torvex {

// What the player did since the last frame.
struct WindowEvent {
    enum class Kind : uint8_t { PointerDown, PointerMoved, PointerUp, Scrolled, KeyDown, KeyUp, Text };
    Kind kind;
    int pointer = 0;      // 0 is the mouse, fingers count from 1
    Vector2 position{0};  // pixels from the lower left corner; for Scrolled, how far
    std::string text;     // the key's name ("Left", "A", "Joystick 0"), or what was typed
};

class Window {
public:
    // 0 x 0 stands for 1280 x 720, and for more where a graphics card draws on a large display. Throws Error when there is
    // no display.
    static void Open(const std::string& title, int width, int height);
    static void SetIcon(Pixels icon);
    static void Hide();  // before what still takes long at the end
    static void Close();
    static bool IsOpen();

    // In pixels.
    static int Width();
    static int Height();
    static int RefreshRate();  // frames a second; no limit when the display doesn't tell
    static bool IsShown();     // not minimised or hidden

    static const std::vector<WindowEvent>& Events();  // of this frame

    // What draws here, by its own name: a graphics card, or a program such as "llvmpipe". Empty when unknown.
    static std::string GraphicsDriver();
    static bool IsDrawnBySoftware();
    static void SetClipboard(const std::string& text);  // nothing without a window
    static void* NativeHandle();                        // for the renderer
};

}  // namespace torvex
