// Mends a fault of the driver that draws without a graphics card (llvmpipe of Mesa 22.3). It frees a fence as soon as
// the last of its threads has counted itself there, though that thread still holds the fence's lock. Unlocking freed
// memory then ended the game, about once in a thousand races.
//
// Libraries find this function before that of the system.
#include "engine/render/driver_locks.h"

#include <dlfcn.h>
#include <pthread.h>

#include <atomic>
#include <ctime>

namespace {

std::atomic<bool> g_keepsHeldLocks = false;

}  // namespace

void torvex::gpu::KeepHeldLocks() { g_keepsHeldLocks = true; }

extern "C" [[gnu::visibility("default")]] int pthread_mutex_destroy(pthread_mutex_t* lock) noexcept {
    static const auto destroy =
        reinterpret_cast<int (*)(pthread_mutex_t*)>(dlsym(RTLD_NEXT, "pthread_mutex_destroy"));
    if (!g_keepsHeldLocks) return destroy(lock);
    // Whoever holds it is about to let go. A library that destroys what it holds itself must not hang.
    timespec end{};
    clock_gettime(CLOCK_REALTIME, &end);
    ++end.tv_sec;
    if (pthread_mutex_timedlock(lock, &end) == 0) pthread_mutex_unlock(lock);
    return destroy(lock);
}
