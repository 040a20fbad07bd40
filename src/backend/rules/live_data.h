// What the backend switches for all players: settings and car dates.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/live_config.h"

namespace torvex::backend {

Shared<game::LiveConfigVars> LiveConfigOf(const Tables& tables);
Shared<game::CarLiveData> CarLiveDataOf(const Tables& tables);

}  // namespace torvex::backend
