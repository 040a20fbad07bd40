// The sheets of texts become one table a language, in the order of the keys. Words that the game no longer uses
// (content/tables/RetiredWords.csv) stop the build.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

// content/data/LocalizationSettings.yaml names the sheets and the languages.
std::vector<Job> TextJobs(const std::string& content);

}  // namespace torvex::generator
