// Screenshots and offscreen captures.
#pragma once

#include "core/png.h"
#include "engine/object/routine.h"

namespace torvex {

class Camera;

// What a camera sees, under the canvases that name it; clear where nothing stands before a plain, clear background.
// The picture is of the moment of the call: take names and states before the wait. None when nothing is drawn.
Answer<std::optional<Pixels>> Capture(Ref<Camera> camera, int width, int height);
// The whole window, at the end of this frame, which is drawn even while drawing is off. A larger picture has that many
// pixels for each of the window's, along each side, and is of the moment of the call.
Answer<std::optional<Pixels>> CaptureWindow(int superSize = 1);

}  // namespace torvex
