#include "backend/rules/schedule.h"

#include "core/crypto.h"
#include "core/time_text.h"

namespace torvex::backend {

Window LatestWeeklyRun(int32_t startDay, int32_t startHour, int32_t lengthHours, DateTime now) {
    DateTime start = RepeatingWindow(7, now).start.AddSeconds(((startDay - 1) * 24 + startHour) * 3600.0);
    if (start > now) start = start - Duration(7 * SingleDay.Ticks());
    return {start, start.AddSeconds(lengthHours * 3600.0)};
}

Window RepeatingWindow(int32_t lengthDays, DateTime now) {
    const Duration length(SingleDay.Ticks() * lengthDays);
    const DateTime start(now.Ticks() - now.Ticks() % length.Ticks(), DateTime::Kind::Utc);
    return {start, start + length};
}

Guid IdOf(const std::string& name, DateTime start) {
    return Guid::Parse(ToHex(Sha256(name + start.ToIso())).substr(0, 32)).value_or(Guid());
}

}  // namespace torvex::backend
