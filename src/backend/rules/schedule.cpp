#include "backend/rules/schedule.h"

#include "core/crypto.h"
#include "core/time_text.h"

namespace torvex::backend {

std::optional<Window> WeeklyWindow(int32_t startDay, int32_t startHour, int32_t lengthHours, DateTime now) {
    const DateTime monday = RepeatingWindow(7, now).start;
    for (const int weeksAgo : {0, 1}) {
        const DateTime start = monday.AddSeconds(((startDay - 1 - 7 * weeksAgo) * 24 + startHour) * 3600.0);
        const DateTime end = start.AddSeconds(lengthHours * 3600.0);
        if (start <= now && now < end) return Window{start, end};
    }
    return std::nullopt;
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
