// What races pay, and who may enter them.
#pragma once

#include "game/data/races/race_event_data.h"

namespace torvex::generator {

void AddRewards(game::RaceEventsDatabaseAsset& asset, const std::string& tables);
void AddEntryCriteria(game::RaceEventsDatabaseAsset& asset, const std::string& tables);

}  // namespace torvex::generator
