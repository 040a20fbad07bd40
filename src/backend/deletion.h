// The end of an account.
#pragma once

#include "backend/clubs.h"

namespace torvex::backend {

// Of the player only his id stays, and the rows of answered requests: a repeated request would be done again. The device
// is free for a new player.
void DeletePlayer(Store& store, Clubs& clubs, const Guid& player, DateTime now);

}  // namespace torvex::backend
