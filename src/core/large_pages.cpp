/*
 * Asks Linux to back the whole 2 MiB pages inside a block with huge pages.
 */
#include "core/large_pages.h"

#include <sys/mman.h>

#include <cstdint>

namespace torvex {

void UseLargePages(void* memory, size_t size) {
    constexpr uintptr_t kPage = uintptr_t{2} << 20;
    const auto start = reinterpret_cast<uintptr_t>(memory);
    // Start rounds up and end down, so neighbouring memory isn't touched.
    const uintptr_t first = (start + kPage - 1) / kPage * kPage, end = (start + size) / kPage * kPage;
    if (first < end) madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE);
}

}  // namespace torvex
