// Work shared by all cores. Loops may start loops: whoever is idle helps, so small and large jobs mix well.
#pragma once

#include "core/prelude.h"

namespace torvex::generator {

// Runs work(first, last) over shares of 0 to count and returns when all are done. The first exception is thrown here.
void InParallel(int count, const std::function<void(int first, int last)>& work);

}  // namespace torvex::generator
