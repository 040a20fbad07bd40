#pragma once

#include <cstddef>

namespace torvex {

// For memory that is about to be filled. The first touch of thousands of small pages would take longer than that.
// Nothing happens where the system has no large ones.
void UseLargePages(void* memory, size_t size);

}  // namespace torvex
