// The UI in what a camera captures: the canvases in the world that name it, also while the camera is off.
#pragma once

#include "engine/uikit/drawing.h"

namespace torvex {

class Camera;

// From back to front, as DrawUi() gives what is on the screen.
const std::vector<const UiDrawing*>& DrawCapturedUi(const Camera& camera);

}  // namespace torvex
