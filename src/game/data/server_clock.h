// The server's time for records that count down. Who keeps it sets it; the device's own until then.
#pragma once

#include "core/date.h"

namespace torvex::game {

struct ServerClock {
    static inline std::function<DateTime()> Source;
    static DateTime UtcNow();
    static bool IsSameDay(DateTime a, DateTime b);  // by its calendar
};

}  // namespace torvex::game
