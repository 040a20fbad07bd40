// The races of all tiers with their opponents, and the bosses.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

void WriteRaces(Output& output, const std::string& tables);
void WriteBosses(Output& output, const std::string& tables);

}  // namespace torvex::generator
