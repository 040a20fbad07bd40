#pragma once

namespace torvex::gpu {

// For the driver that draws without a graphics card: it unlocks fences that it has freed. From now on, the end of a lock
// waits for its holder.
void KeepHeldLocks();

}  // namespace torvex::gpu
