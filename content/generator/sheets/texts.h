// The sheet of texts becomes one table a language, in the order of the keys.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

std::vector<Job> TextJobs(const std::string& tables);

}  // namespace torvex::generator
