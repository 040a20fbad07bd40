// Tells which models could be taken for each other: black on white, seen from the side.
#pragma once

#include "core/prelude.h"

namespace torvex::generator {

struct Likeness {
    std::string one, other;
    float overlap = 0;  // what both cover, as a share of what either covers
};

// All pairs of the cars in the build's content folder, the most alike first. Each is laid over the other where it fits
// best.
std::vector<Likeness> CompareSilhouettes(const std::string& built, const std::vector<std::string>& cars);

}  // namespace torvex::generator
