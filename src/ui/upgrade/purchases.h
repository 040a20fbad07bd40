// What the upgrade screens ask before the player pays.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

// When it is false, the popup that sells the difference has opened.
bool HasEnoughOrOfferMore(Currency::Type currency, int32_t price);

}  // namespace torvex::game
