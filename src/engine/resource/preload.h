// Reads ahead what the next screen or place shows, so that it appears within a frame.
#pragma once

#include "engine/object/routine.h"

namespace torvex {

// Reads a template, and the meshes and textures that it names, off the main thread.
Routine Preload(std::string templateName);

}  // namespace torvex
