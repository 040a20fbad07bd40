// The device's date plus an offset that developers can set.
#pragma once

#include "core/time_text.h"

namespace torvex {

struct TimeUtils {
    static inline Duration Offset;

    static DateTime UtcNow();
    static DateTime Now();  // on the player's wall
    static int32_t UnixUtcNow();
    static int64_t JavaUtcNow() { return ToJavaTimestamp(UtcNow()); }
    static DateTime UtcToday() { return Midnight(UtcNow()); }
    static DateTime Today() { return Midnight(Now()); }

private:
    static DateTime Midnight(DateTime date);
};

}  // namespace torvex
