// Turns the design's sheets into the data that the game loads: the catalogue of cars, the races and the tiers.
#pragma once

#include "generator/workshop.h"

namespace torvex::generator {

// One job for each asset. A name that names nothing, or a bad cell, stops it with sheet, row and column.
std::vector<Job> DataJobs(const std::string& tables);
// Which layouts each scene can hold, out of those that are drawn.
Job TrackListsJob(const std::string& tables, const std::vector<std::string>& drawn);

}  // namespace torvex::generator
