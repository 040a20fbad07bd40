// How often the program asked for memory. The sanitizers own the memory: under them the count stays 0.
#pragma once

#include <cstddef>

namespace torvex {

int Allocations();
void* CountedAllocate(size_t size);  // for libraries that bring their own

}  // namespace torvex
