/*
 * Converts moments in UTC to what the wall clock of a zone shows, and back, from a base offset and
 * rules for daylight time. Both ways take the first rule whose dates cover the time, then walk
 * through its yearly changes to learn whether daylight time is on. Toward UTC, a wall time that is
 * shown twice or skipped throws unless the caller tells which side is meant. Dates of the wrong
 * kind throw before anything is counted.
 */
#include "core/time_zone.h"

#include <chrono>

#include "core/text.h"

namespace torvex {
namespace {

// sys_days counts from 1970 and DateTime from its own first day; kEpochDay is the distance between
// the two.
constexpr int64_t kTicksPerDay = 86'400 * Duration::kTicksPerSecond,
                  kEpochDay = DateTime::kUnixEpoch / kTicksPerDay;

void Expect(DateTime date, DateTime::Kind kind, const char* name) {
    // The kind's value is the index, so the names must keep the order of DateTime::Kind.
    static constexpr const char* kNames[] = {"Unspecified", "Utc", "Local"};
    if (date.GetKind() != kind)
        throw Error(Format("Original DateTime has Kind {0}, not {1}",
                           kNames[static_cast<int>(date.GetKind())], name));
}

// The first time after a moment that a transition comes.
DateTime NextChange(DateTime moment, const TimeZoneInfo::Transition& transition) {
    using namespace std::chrono;
    year year = year_month_day(sys_days(days(moment.Ticks() / kTicksPerDay - kEpochDay))).year();
    for (;; ++year) {
        const sys_days day = year / transition.month / transition.day;
        const DateTime change((day.time_since_epoch().count() + kEpochDay) * kTicksPerDay +
                              transition.timeOfDay.Ticks());
        // Strictly later: asked from 31 March 02:00, a change on 31 March at 02:00 gives that of
        // the following year.
        if (change > moment) return change;
    }
}

}  // namespace

const TimeZoneInfo::AdjustmentRule* TimeZoneInfo::GetRule(DateTime wall) const {
    const auto rule = std::find_if(rules.begin(), rules.end(),
                                   [&](const AdjustmentRule& r) { return r.start <= wall && wall <= r.end; });
    return rule == rules.end() ? nullptr : &*rule;
}

// Goes from change to change until the date is passed.
bool TimeZoneInfo::CheckRule(const AdjustmentRule& rule, DateTime wall,
                             std::optional<bool> isDaylight) const {
    const auto fail = [&](const char* why) {
        return Format("{0:yyyy-MM-dd HH:mm:ss} is {1}", wall, Format(why, Quote(displayName)));
    };
    bool inDaylight = false;
    // One tick early, because NextChange leaves out the moment it is given and a change at
    // rule.start itself must count.
    for (DateTime moment = rule.start - Duration(1); moment < rule.end; inDaylight = !inDaylight) {
        moment = NextChange(moment, inDaylight ? rule.daylightEnd : rule.daylightStart);
        // With an end at 03:00 and a delta of one hour, this catches 02:00 up to just before
        // 03:00.
        if (!isDaylight && inDaylight && moment > wall && moment - wall <= rule.delta)
            throw AmbiguousTime(fail("ambiguous in zone {0} - in crossover when daylight time ends"));
        if (!isDaylight && !inDaylight && moment <= wall && wall - moment < rule.delta)
            throw InvalidTime(fail("invalid in zone {0} - in gap when daylight time starts"));
        // A change is written in the time that runs before it. If the date is told in the other
        // one, the change is moved there: an end at 03:00 daylight time is 02:00 standard time.
        if (isDaylight && *isDaylight != inDaylight)
            moment = inDaylight ? moment - rule.delta : moment + rule.delta;
        // Leaves before the loop flips inDaylight, so the state ahead of the change is what
        // returns.
        if (moment > wall) break;
    }
    return inDaylight;
}

TimeZoneInfo::Zoned TimeZoneInfo::ToZoned(DateTime utc) const {
    Expect(utc, DateTime::Kind::Utc, "UTC");
    const DateTime standard = DateTime(utc.Ticks()) + baseOffset;
    const AdjustmentRule* rule = GetRule(standard);
    // Told as standard time, no moment is ambiguous.
    const bool isDaylight = rule && CheckRule(*rule, standard, false);
    return {isDaylight ? standard + rule->delta : standard, isDaylight};
}

Duration TimeZoneInfo::GetUtcOffset(DateTime wall, std::optional<bool> isDaylight) const {
    Expect(wall, DateTime::Kind::Unspecified, "Unspecified");
    const AdjustmentRule* rule = GetRule(wall);
    return rule && CheckRule(*rule, wall, isDaylight) ? baseOffset + rule->delta : baseOffset;
}

DateTime TimeZoneInfo::ToUtc(DateTime wall, std::optional<bool> isDaylight) const {
    return DateTime((wall - GetUtcOffset(wall, isDaylight)).Ticks(), DateTime::Kind::Utc);
}

const std::string& TimeZoneInfo::GetName(DateTime date, std::optional<bool> isDaylight) const {
    const bool inDaylight = date.GetKind() == DateTime::Kind::Utc
                                ? ToZoned(date).isDaylight
                                : GetUtcOffset(date, isDaylight) != baseOffset;
    return inDaylight ? daylightName : standardName;
}

std::string TimeZoneInfo::ZonedString(DateTime wall, std::optional<bool> isDaylight) const {
    // The remainder has the sign of the offset: -210 minutes give -3 and -30, and std::abs makes
    // that "-03:30".
    const int64_t minutes = GetUtcOffset(wall, isDaylight).Ticks() / (60 * Duration::kTicksPerSecond);
    return Format("{0:yyyy-MM-dd HH:mm:ss} {1:+00;-00}:{2:D2}", wall, minutes / 60, std::abs(minutes % 60));
}

}  // namespace torvex
