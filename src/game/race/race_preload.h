// Reads what a race shows while the loading screen still covers the menus.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

// Holds it until the loading screen has gone. The host runs the loaders.
Routine PreloadRace(Ref<Component> host, std::string scene);

}  // namespace torvex::game
