/*
 * Gives the clock's date shifted by Offset, in UTC or local time.
 */
#include "engine/app/time_utils.h"

#include <ctime>

#include "core/time_text.h"
#include "engine/app/clock.h"

namespace torvex {

DateTime TimeUtils::UtcNow() { return Clock::UtcNow() + Offset; }

DateTime TimeUtils::Now() {
    const DateTime utc = UtcNow();
    const auto seconds = static_cast<time_t>(utc.ToUnixSeconds());
    // The zone's offset is asked for this very moment, so summer time counts.
    tm wall{};
    localtime_r(&seconds, &wall);
    return DateTime((utc + Duration(wall.tm_gmtoff * Duration::kTicksPerSecond)).Ticks(),
                    DateTime::Kind::Local);
}

int32_t TimeUtils::UnixUtcNow() { return ToUnixTimestamp(UtcNow()); }

DateTime TimeUtils::Midnight(DateTime date) {
    // Takes off the time since the day began: 15:30 loses 15.5 hours.
    return date - Duration(date.Ticks() % (86'400 * Duration::kTicksPerSecond));
}

}  // namespace torvex
