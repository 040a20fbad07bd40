/*
 * Works out from the time alone which run of a weekly or repeating thing is the latest, and gives
 * each run an id that comes out the same on every call.
 */
#include "backend/rules/schedule.h"

#include "core/crypto.h"
#include "core/time_text.h"

namespace torvex::backend {

Window LatestWeeklyRun(int32_t startDay, int32_t startHour, int32_t lengthHours, DateTime now) {
    DateTime start = RepeatingWindow(7, now).start.AddSeconds(((startDay - 1) * 24 + startHour) * 3600.0);
    // Asked on a Wednesday, a Friday start still lies ahead, so last week's run is the latest.
    if (start > now) start = start - Duration(7 * SingleDay.Ticks());
    return {start, start.AddSeconds(lengthHours * 3600.0)};
}

Window RepeatingWindow(int32_t lengthDays, DateTime now) {
    const Duration length(SingleDay.Ticks() * lengthDays);
    // Cuts the ticks down to a multiple of the length, which must be above 0.
    const DateTime start(now.Ticks() - now.Ticks() % length.Ticks(), DateTime::Kind::Utc);
    return {start, start + length};
}

// A sync asks for the same hundreds again and again.
Guid IdOf(const std::string& name, DateTime start) {
    constexpr size_t kKept = 10'000;
    static thread_local std::unordered_map<std::string, Guid> known;
    const std::string text = name + start.ToIso();
    if (const auto found = known.find(text); found != known.end()) return found->second;
    // Emptying it loses nothing, since every id can be worked out again.
    if (known.size() == kKept) known.clear();
    return known[text] = Guid::Parse(ToHex(Sha256(text)).substr(0, 32)).value_or(Guid());
}

}  // namespace torvex::backend
