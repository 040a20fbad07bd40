// All rows of a player at once: the end of his account, and his way back to a copy.
#pragma once

#include "backend/clubs.h"

namespace torvex::backend {

// Of the player only his id stays, and the rows of answered requests: a repeated request would be done again. The device
// is free for a new player. His seed goes once he is in no copy any more.
void DeletePlayer(Store& store, Clubs& clubs, const Guid& player, DateTime now);

// He goes on as he was when the database was copied. Throws JsonError when he isn't in the copy, or can't be read there.
void RestorePlayer(Store& store, Store& copy, const Guid& player, DateTime copied);

}  // namespace torvex::backend
