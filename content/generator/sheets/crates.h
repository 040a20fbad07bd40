// Turns the sheets of crates, levels and waits into the tables that the game loads.
#pragma once

#include "game/data/crates/loot_crate.h"
#include "generator/workshop.h"

namespace torvex::generator {

game::LootCratesDatabaseAsset CratesOf(const std::string& tables);
std::vector<std::string> SheetsOfCrates();  // all that CratesOf reads

void WriteLevels(Output& output, const std::string& tables);  // with the prices of waits

}  // namespace torvex::generator
