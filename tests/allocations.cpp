/*
 * Counts each request in one atomic number, so threads may allocate at once; operator new and
 * CountedAllocate share it.
 */
#include "allocations.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace torvex {
namespace {

std::atomic<int> g_allocations = 0;

}  // namespace

int Allocations() { return g_allocations; }

void* CountedAllocate(size_t size) {
    ++g_allocations;
    return std::malloc(size);
}

}  // namespace torvex

#if !__has_feature(address_sanitizer)
void* operator new(size_t size) {
    if (void* memory = torvex::CountedAllocate(size)) return memory;
    throw std::bad_alloc();
}
// CountedAllocate uses malloc, so only free may take memory back.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
#endif
