// The main loop: the steps of a frame, shared by all of the engine's systems.
#pragma once

#include "core/prelude.h"

namespace torvex {

// What runs in a frame, in this order. Parts of the engine add their work to a step; components get the callbacks.
enum class FrameStep : uint8_t {
    Pacing,          // before the clock is read: who waits here doesn't make the game's time uneven
    Outside,         // window and input events; then posted work
    BeforeFixed,     // once per fixed step, before OnFixedUpdate
    Physics,         // once per fixed step, after OnFixedUpdate
    AfterFixed,      // after all fixed steps of the frame
    Animation,       // timelines, then animators, then their clip events
    VirtualCameras,  // after OnLateUpdate
    Layout,          // of the UI, then its meshes
    Drawing,         // without a renderer nobody works here
    EndOfFrame,
};

class App {
public:
    // Within a step, work with a lower order runs first.
    static void On(FrameStep step, int order, std::function<void()> work);

    // Runs frames until Quit. The exit code.
    static int Run();
    static void RunFrame();
    static void SetTargetFrameRate(int framesPerSecond);  // 0: as fast as the display takes them
    static int TargetFrameRate();
    static void Quit(int exitCode = 0);

    // The window went to the background, or came back.
    static void SetPaused(bool isPaused);
    static bool IsPaused();
    // Keys go to another window, which may leave this one in view.
    static void SetFocused(bool isFocused);
    static bool IsFocused();
    static void NotifyLowMemory();
};

}  // namespace torvex
