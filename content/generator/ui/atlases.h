// The drawings of content/ui as pictures: many in one large texture, and a Sprite for each that knows its place.
#pragma once

#include <string>

namespace torvex::generator {

// Does nothing when no drawing has changed since the last time.
void MakeUiPictures(const std::string& content, const std::string& output);

}  // namespace torvex::generator
