// The shared colours and small pictures, from the same files that the drawings are made from.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

std::vector<Job> PaletteJobs(const std::string& ui);

}  // namespace torvex::generator
