// Draws the UI without a graphics card, so that tests can look at it.
#pragma once

#include "core/png.h"
#include "engine/uikit/drawing.h"

namespace torvex {

// What a screen of that size shows, over a background.
Pixels PictureOfUi(int width, int height, const Colour& background);

}  // namespace torvex
