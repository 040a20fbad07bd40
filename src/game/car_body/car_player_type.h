#pragma once

#include "core/registry.h"

namespace torvex::game {

// Who has a car: a stage of the menus, the player, or a computer driver.
ENUM(ePlayerType, int32_t, Frontend, Local, AI)

}  // namespace torvex::game
