// Turns the sheets of crates, levels and waits into the tables that the game loads.
#pragma once

#include "game/data/crates/loot_crate.h"
#include "generator/workshop.h"

namespace torvex::generator {

std::vector<Job> CrateAndLevelJobs(const std::string& tables);

}  // namespace torvex::generator
