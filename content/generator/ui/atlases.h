// The drawings of content/ui as pictures: many in one large texture, and a Sprite for each that knows its place.
#pragma once

#include "core/png.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteUiPictures(Output& output, const std::string& folder);

// A drawing's SVG file as an image, with so many pixels for each of its units. The target is a file that is overwritten.
Pixels Render(const std::string& drawing, const std::string& target, float zoom);

}  // namespace torvex::generator
