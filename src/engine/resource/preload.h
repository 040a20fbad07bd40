// Reads ahead what the next screen or place shows, so that it appears within a frame.
#pragma once

#include "engine/object/routine.h"
#include "engine/resource/resources.h"

namespace torvex {

// A change of scene frees what nobody holds.
using HeldResources = std::shared_ptr<std::vector<Shared<Resource>>>;

// Reads a template, and the meshes and textures that it names, off the main thread. With a holder they stay there.
Routine Preload(std::string templateName, HeldResources held = nullptr);

}  // namespace torvex
