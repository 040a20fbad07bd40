// Turns the sheets of what cars can wear into the tables that the game loads.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

Job LooksJob(const std::string& tables);

}  // namespace torvex::generator
