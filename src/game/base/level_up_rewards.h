// What a new level pays. The hub reveals it, once the player is back there.
#pragma once

#include "game/data/wire/forward.h"

namespace torvex::game {

// Added to those of earlier levels that still wait. Nothing without prizes; tell the managers of them first, so that
// their cars are known.
void QueueLevelUpRewards(const Shared<Prizes>& prizes, const Shared<Refunds>& refunds);

}  // namespace torvex::game
