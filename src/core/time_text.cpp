/*
 * Converts dates and durations to text, parses dates back, and turns dates into timestamps and
 * local time. Date work is integer arithmetic on ticks, of which 10,000 make a millisecond; whole
 * days are divided out and go through the chrono calendar where a year, month or day of the month
 * is needed. A date carries a kind, and conversions that expect UTC log an error for another kind
 * but calculate on regardless. The labels of long durations are shared state, empty until
 * SetLocalisedLabels runs.
 */
#include "core/time_text.h"

#include <chrono>

#include <ctime>
#include "core/debug.h"
#include "core/text.h"

namespace torvex {
namespace {

constexpr int64_t kTicksPerDay = 86'400 * Duration::kTicksPerSecond;

struct Labels {
    std::string day, hour, minute, seconds;
};
// One set for the whole process, made at the first call. Nothing locks it, so the labels should be
// set while no other thread writes durations.
Labels& LocalisedLabels() {
    static Labels labels;
    return labels;
}

// Rounds to the nearest microsecond for times from 0 up; without the half, a product just below a
// whole number would lose one.
int64_t ToMicroseconds(double seconds) { return static_cast<int64_t>(seconds * 1e6 + 0.5); }

const char* KindName(DateTime date) {
    // Indexed by the value of the kind, so the names must keep the order of that enum.
    static constexpr const char* kNames[] = {"Unspecified", "Utc", "Local"};
    return kNames[static_cast<int>(date.GetKind())];
}

void CheckIsUtc(DateTime date, const char* ending) {
    if (date.GetKind() != DateTime::Kind::Utc)
        Debug::LogError("Trying to convert a DateTime with Kind {0}{1}", KindName(date), ending);
}

void CheckAreUtc(DateTime a, DateTime b) {
    if (a.GetKind() != DateTime::Kind::Utc || b.GetKind() != DateTime::Kind::Utc)
        Debug::LogError(
            "Trying to compare DateTimes with Kinds {0} & {1}, but you should *always* use Utc DateTimes "
            "internally",
            KindName(a), KindName(b));
}

// Only texts of exactly that form: the mark stands for the "T" between date and time.
std::optional<DateTime> ParseExactly(std::string_view text, size_t length, char mark, DateTime::Kind kind) {
    // The length is compared first, which makes reading text[10] valid. Callers ask for 20
    // characters, or 24 with milliseconds.
    if (text.size() != length || text[10] != mark || !text.ends_with('Z')) return std::nullopt;
    std::string iso(text);
    iso[10] = 'T';
    const auto date = DateTime::ParseIso(iso);
    // The ticks stay as parsed; only the kind is replaced by the caller's, without any conversion.
    return date ? std::optional(DateTime(date->Ticks(), kind)) : std::nullopt;
}

DateTime Expect(const std::optional<DateTime>& date, std::string_view text, const char* form) {
    if (!date) throw FormatError(Format("{0} is no date of the form {1}", Quote(text), form));
    return *date;
}

using Date = std::chrono::year_month_day;
constexpr int64_t kEpochDay = DateTime::kUnixEpoch / kTicksPerDay;

}  // namespace

// ---------------------------------------------------------------- the calendar

Date DayOf(DateTime date) {
    // The chrono calendar counts days from 1970, hence the epoch's day is taken off. The time of
    // day is lost in the division.
    return std::chrono::sys_days(std::chrono::days(date.Ticks() / kTicksPerDay - kEpochDay));
}

DateTime InYear(DateTime date, std::chrono::year year) {
    Date day = DayOf(date);
    day = Date(year, day.month(), day.day());
    // Only 29 February can be missing in another year; it becomes 28 February.
    if (!day.ok()) day = year / day.month() / std::chrono::last;
    const int64_t days = std::chrono::sys_days(day).time_since_epoch().count() + kEpochDay;
    // The remainder puts the time of day back, and the kind is kept.
    return DateTime(days * kTicksPerDay + date.Ticks() % kTicksPerDay, date.GetKind());
}

// ---------------------------------------------------------------- the backend's dates

std::string ToIso8601(DateTime date) { return Format("{0:yyyy-MM-dd'T'HH:mm:ss'Z'}", date); }
// The Z is literal text and nothing is converted, so the date must be in UTC already.
std::string ToIso8601Milli(DateTime date) { return Format("{0:yyyy-MM-dd'T'HH:mm:ss.fff'Z'}", date); }

std::optional<DateTime> TryParseIso8601(std::string_view text) {
    return ParseExactly(text, 20, 'T', DateTime::Kind::Utc);
}
std::optional<DateTime> TryParseIso8601Milli(std::string_view text) {
    return ParseExactly(text, 24, 'T', DateTime::Kind::Utc);
}
DateTime ParseIso8601(std::string_view text) {
    return Expect(TryParseIso8601(text), text, "2024-03-05T07:08:09Z");
}
// Unlike TryParseIso8601Milli, this gives a date of Unspecified kind, for which ToUnixTimestamp
// logs an error and ZonedString throws.
DateTime ParseIso8601Milli(std::string_view text) {
    return Expect(ParseExactly(text, 24, 'T', DateTime::Kind::Unspecified), text, "2024-03-05T07:08:09.010Z");
}
DateTime ParseUniversal(std::string_view text) {
    return Expect(ParseExactly(text, 20, ' ', DateTime::Kind::Unspecified), text, "2024-03-05 07:08:09Z");
}

std::string ToCultureShortString(DateTime date, std::string_view culture) {
    // The first entry that begins the culture wins, so a region must stand before its language:
    // "en-US" finds its own pattern, "en-GB" falls to "en". Unknown cultures get the year first.
    constexpr std::pair<std::string_view, std::string_view> kPatterns[] = {
        {"en-US", "M/d/yyyy"}, {"en-CA", "yyyy-MM-dd"}, {"en", "dd/MM/yyyy"}, {"fr-CA", "yyyy-MM-dd"},
        {"fr", "dd/MM/yyyy"},  {"de", "dd.MM.yyyy"},    {"es", "dd/MM/yyyy"}, {"it", "dd/MM/yyyy"},
        {"pt", "dd/MM/yyyy"},  {"ru", "dd.MM.yyyy"},    {"tr", "d.MM.yyyy"},  {"nl", "d-M-yyyy"},
        {"pl", "dd.MM.yyyy"},  {"sv", "yyyy-MM-dd"},    {"da", "dd-MM-yyyy"}, {"nb", "dd.MM.yyyy"},
        {"fi", "d.M.yyyy"},    {"ja", "yyyy/MM/dd"},    {"ko", "yyyy-MM-dd"}, {"zh", "yyyy/M/d"},
        {"id", "dd/MM/yyyy"},  {"th", "d/M/yyyy"},      {"vi", "dd/MM/yyyy"}, {"ar", "dd/MM/yyyy"},
    };
    const auto known = std::find_if(std::begin(kPatterns), std::end(kPatterns),
                                    [&](const auto& pattern) { return culture.starts_with(pattern.first); });
    const std::string_view pattern = known == std::end(kPatterns) ? "yyyy-MM-dd" : known->second;
    return Format("{0:" + std::string(pattern) + "}", date);
}

std::string ToCultureLongString(DateTime date, std::string_view culture) {
    struct Names {
        const char *days[7], *months[12];
    };
    static constexpr Names kEnglish{
        {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"},
        {"January", "February", "March", "April", "May", "June", "July", "August", "September", "October",
         "November", "December"}};
    static constexpr Names kGerman{
        {"Sonntag", "Montag", "Dienstag", "Mittwoch", "Donnerstag", "Freitag", "Samstag"},
        {"Januar", "Februar", "März", "April", "Mai", "Juni", "Juli", "August", "September", "Oktober",
         "November", "Dezember"}};
    const bool isGerman = culture.starts_with("de");
    const Names& names = isGerman ? kGerman : kEnglish;
    const Date day = DayOf(date);
    // c_encoding counts from 0 for Sunday, which is why the lists of days begin there. Months
    // count from 1.
    const char* weekday = names.days[std::chrono::weekday(std::chrono::sys_days(day)).c_encoding()];
    const char* month = names.months[unsigned{day.month()} - 1];
    // The arguments keep one order and the form rearranges them: "Dienstag, 5. März 2024",
    // "Tuesday, March 5, 2024" for en-US, and "Tuesday, 5 March 2024" for the rest.
    const std::string_view form = isGerman             ? "{0}, {1}. {2} {3}"
                                  : culture == "en-US" ? "{0}, {2} {1}, {3}"
                                                       : "{0}, {1} {2} {3}";
    return Format(form, weekday, unsigned{day.day()}, month, int{day.year()});
}

std::string ToCultureTimeString(DateTime date, std::string_view culture) {
    return Format(culture == "en-US" ? "{0:h:mm tt}" : "{0:HH:mm}", date);
}

DateTime ToLocalTime(DateTime date) {
    CheckIsUtc(date, " to local time");
    const auto seconds = static_cast<time_t>((date - UnixEpoch).Ticks() / Duration::kTicksPerSecond);
    tm local{};
    localtime_r(&seconds, &local);
    // The ticks themselves move by the zone's offset at that moment, summer time included, so the
    // result reads as wall time and no longer counts from the UTC epoch.
    return DateTime(date.Ticks() + local.tm_gmtoff * Duration::kTicksPerSecond, DateTime::Kind::Local);
}

int32_t ToUnixTimestamp(DateTime date) {
    CheckIsUtc(date, "  to a Unix timestamp from UTC");
    const int64_t seconds = (date - UnixEpoch).Ticks() / Duration::kTicksPerSecond;
    // Dates that 32 bits can't hold, such as those after January 2038, stop at the limit instead
    // of wrapping round.
    return static_cast<int32_t>(std::clamp<int64_t>(seconds, INT32_MIN, INT32_MAX));
}

int64_t ToJavaTimestamp(DateTime date) {
    CheckIsUtc(date, " to a Java timestamp from UTC");
    return (date - UnixEpoch).Ticks() / 10'000;
}

// ---------------------------------------------------------------- questions

bool IsWeekend(DateTime date) {
    // Day numbers modulo 7 therefore give 5 for Saturday and 6 for Sunday.
    return date.Ticks() / kTicksPerDay % 7 >= 5;
}  // the first day of all was a Monday

DateTime Max(DateTime a, DateTime b) {
    CheckAreUtc(a, b);
    return a > b ? a : b;
}
DateTime Min(DateTime a, DateTime b) {
    CheckAreUtc(a, b);
    return a < b ? a : b;
}

bool WithinPeriodIgnoringYear(DateTime date, DateTime start, DateTime end) {
    const auto first = DayOf(start).year(), last = DayOf(end).year();
    const bool isAfterStart = InYear(date, first) > start, isBeforeEnd = InYear(date, last) < end;
    // Within one year both bounds must hold; across New Year one is enough. From 20 December to 5
    // January, 2 January fails the start but meets the end, while 1 July fails both. The bounds
    // themselves are outside.
    return first == last ? isAfterStart && isBeforeEnd : isAfterStart || isBeforeEnd;
}

// ---------------------------------------------------------------- durations

void SetLocalisedLabels(std::string day, std::string hour, std::string minute, std::string seconds) {
    LocalisedLabels() = {std::move(day), std::move(hour), std::move(minute), std::move(seconds)};
}

std::string ToLongString(Duration duration, bool convertSingleDayToHours, int maxSectionCount) {
    const Labels& labels = LocalisedLabels();
    if (duration <= Duration()) return "0" + labels.seconds;

    const int64_t total = duration.Ticks() / Duration::kTicksPerSecond;
    int64_t days = total / 86'400, hours = total / 3600 % 24;
    // Exactly one day is folded into the hours, so 1 day and 2 hours show as 26 hours; two days or
    // more stay days.
    if (convertSingleDayToHours && days == 1) {
        days = 0;
        hours += 24;
    }
    std::string text;
    int sections = 0;
    // Adds a section while there is room, and a space only if another can follow. The seconds
    // below fill that place, so no space is left at the end. With labels d, h, m and s, 93,784
    // seconds give "01d 02h" for two sections and "01d 02h 03m 04s" for four.
    const auto add = [&](int64_t number, const std::string& label) {
        if (sections >= maxSectionCount) return;
        text += Format("{0:D2}{1}", number, label);
        if (++sections < maxSectionCount) text += ' ';
    };
    if (days > 0) add(days, labels.day);
    if (hours > 0) add(hours, labels.hour);
    if (total / 60 % 60 > 0) add(total / 60 % 60, labels.minute);
    // Written even when 0, unlike the larger units, so a duration below one second still shows
    // "00" with its label.
    if (sections < maxSectionCount) text += Format("{0:D2}{1}", total % 60, labels.seconds);
    return text;
}

std::string Format(Duration duration, bool includeMilliseconds) {
    // The sign is taken off first because division and remainder of a negative number would put a
    // minus into every field.
    if (duration < Duration()) return "-" + Format(-duration, includeMilliseconds);
    const int64_t milliseconds = duration.Ticks() / 10'000, seconds = milliseconds / 1000,
                  days = seconds / 86'400;
    std::string text = Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    if (includeMilliseconds) text += Format(".{0:D3}", milliseconds % 1000);
    return days > 0 ? Item(days, "day") + ", " + text : text;
}

std::string StopwatchExtensions::Time(double seconds) {
    const int64_t microseconds = ToMicroseconds(seconds);
    // Compares the rounded value, so 0.9999996 seconds counts as a full second and shows as
    // "1.000s", not as "1,000.000ms".
    if (microseconds < 1'000'000) return Milliseconds(seconds);
    return microseconds < 60'000'000 ? Seconds(seconds) : Minutes(seconds);
}
std::string StopwatchExtensions::Minutes(double seconds) {
    const int64_t milliseconds = ToMicroseconds(seconds) / 1000;
    return Format("{0:N0}m{1:D2}.{2:D3}s", milliseconds / 60'000, milliseconds / 1000 % 60,
                  milliseconds % 1000);
}
std::string StopwatchExtensions::Seconds(double seconds) {
    // Cuts the microseconds off instead of rounding, so 59.9999 seconds stays "59.999s" and never
    // reads "60.000s" below the limit for minutes.
    const int64_t milliseconds = ToMicroseconds(seconds) / 1000;
    return Format("{0:N0}.{1:D3}s", milliseconds / 1000, milliseconds % 1000);
}
std::string StopwatchExtensions::Milliseconds(double seconds) {
    const int64_t microseconds = ToMicroseconds(seconds);
    return Format("{0:N0}.{1:D3}ms", microseconds / 1000, microseconds % 1000);
}

std::string ZonedString(DateTime date) {
    if (date.GetKind() == DateTime::Kind::Unspecified)
        throw Error("Must pass TimeZoneInfo to ZonedString() for non-UTC, non-local times");
    long minutes = 0;
    if (date.GetKind() == DateTime::Kind::Local) {
        const auto seconds = static_cast<time_t>(date.ToUnixSeconds());
        std::tm wall{};
        // A local date already holds wall time, so gmtime_r merely splits it into fields. mktime
        // then reads these as local time, and the -1 lets it find out whether summer time applies
        // and fill in the offset.
        gmtime_r(&seconds, &wall);
        wall.tm_isdst = -1;
        std::mktime(&wall);
        minutes = wall.tm_gmtoff / 60;
    }
    // The sign is written apart from the numbers, since -30 minutes has 0 whole hours and would
    // lose it: this gives "-00:30". UTC shows "+00:00".
    return Format("{0:yyyy-MM-dd HH:mm:ss} {1}{2:D2}:{3:D2}", date, minutes < 0 ? '-' : '+',
                  std::abs(minutes) / 60, std::abs(minutes) % 60);
}

}  // namespace torvex
