/*
 * Asks Source for the time on each call, or the system clock while Source is empty. Days are
 * compared as whole numbers of days in the ticks.
 */
#include "game/data/server_clock.h"

#include <chrono>

namespace torvex::game {

DateTime ServerClock::UtcNow() {
    if (Source) return Source();
    const auto time = std::chrono::system_clock::now().time_since_epoch();
    return DateTime::FromUnixSeconds(std::chrono::duration<double>(time).count());
}

bool ServerClock::IsSameDay(DateTime a, DateTime b) {
    constexpr int64_t kDay = 86'400 * Duration::kTicksPerSecond;
    return a.Ticks() / kDay == b.Ticks() / kDay;
}

}  // namespace torvex::game
