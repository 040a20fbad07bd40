// What the backend switches for all players: settings, car dates and offers.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/live_config.h"
#include "game/data/wire/offers.h"

namespace torvex::backend {

Shared<game::LiveConfigVars> LiveConfigOf(const Tables& tables);
Shared<game::CarLiveData> CarLiveDataOf(const Tables& tables);
List<Shared<game::Offer>> RunningOffers(const Tables& tables, DateTime now);

}  // namespace torvex::backend
