// What the backend switches for all players: settings and car dates.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/live_config.h"

namespace torvex::backend {

Shared<game::LiveConfigVars> LiveConfigOf(const Tables& tables);
// Sales come back every year: the one that runs, or the next.
Shared<game::CarLiveData> CarLiveDataOf(const Tables& tables, DateTime now);
bool IsCarOnSale(const Tables& tables, const Guid& carId, DateTime now);
bool CanBuyCarYet(const Tables& tables, const Guid& carId, DateTime now);
bool IsGoldOnSale(const Tables& tables, DateTime now);

}  // namespace torvex::backend
