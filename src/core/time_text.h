// Dates and durations as the backend, the log and the screens write them.
#pragma once

#include <chrono>

#include "core/format.h"

namespace torvex {

// ---- dates of the backend: "2024-03-05T07:08:09Z", or with milliseconds "2024-03-05T07:08:09.010Z"
std::string ToIso8601(DateTime date);  // the date as it stands, whatever its kind
std::string ToIso8601Milli(DateTime date);
std::optional<DateTime> TryParseIso8601(std::string_view text);       // UTC; none with milliseconds
std::optional<DateTime> TryParseIso8601Milli(std::string_view text);  // UTC; none without them
DateTime ParseIso8601(std::string_view text);       // these three throw FormatError with the text
DateTime ParseIso8601Milli(std::string_view text);  // of unspecified kind
DateTime ParseUniversal(std::string_view text);     // "2024-03-05 07:08:09Z"; of unspecified kind

// The day as people of a culture write it: "12/24/2026" in "en-US", "24.12.2026" in "de" or "de-AT".
std::string ToCultureShortString(DateTime date, std::string_view culture = "en-US");
// "Thursday, December 24, 2026" or "Donnerstag, 24. Dezember 2026"; the names are English or German.
std::string ToCultureLongString(DateTime date, std::string_view culture = "en-US");
std::string ToCultureTimeString(DateTime date, std::string_view culture = "en-US");  // "6:30 PM" or "18:30"
DateTime ToLocalTime(DateTime date);  // a date in UTC, as the device's clock shows it

// With the distance from UTC: "2024-03-05 07:08:09 +00:00". Throws Error for a date of unspecified kind.
std::string ZonedString(DateTime date);

// ---- timestamps, of dates in UTC; others are counted as they stand, with an error in the log
inline constexpr DateTime UnixEpoch{DateTime::kUnixEpoch, DateTime::Kind::Utc};
int32_t ToUnixTimestamp(DateTime date);  // whole seconds; stops at the ends of what 32 bits hold
int64_t ToJavaTimestamp(DateTime date);  // whole milliseconds
constexpr DateTime FromUnixTimestamp(int32_t seconds) {
    return UnixEpoch + Duration(seconds * Duration::kTicksPerSecond);
}
constexpr DateTime FromJavaTimestamp(int64_t milliseconds) {
    return UnixEpoch + Duration(milliseconds * 10'000);
}

// ---- the calendar
std::chrono::year_month_day DayOf(DateTime date);
// The same day and time in another year; the 29 of February becomes the 28 where there is none.
DateTime InYear(DateTime date, std::chrono::year year);

// ---- questions
bool IsWeekend(DateTime date);
DateTime Max(DateTime a, DateTime b);  // both in UTC, or there is an error in the log
DateTime Min(DateTime a, DateTime b);
// For periods that come back each year, also across its turn. The ends are outside.
bool WithinPeriodIgnoringYear(DateTime date, DateTime start, DateTime end);

// ---- durations
inline constexpr Duration SingleDay{86'400 * Duration::kTicksPerSecond};
// In units of the player's language: "02d 03h 04m 05s", at most so many of them. The last blank stays when there
// could have been another unit. A single day can be told in hours.
std::string ToLongString(Duration duration, bool convertSingleDayToHours = true, int maxSectionCount = 4);
inline std::string ToShortString(Duration duration, bool convertSingleDayToHours = true) {
    return ToLongString(duration, convertSingleDayToHours, 2);
}
// Without labels, the numbers stand alone.
void SetLocalisedLabels(std::string day, std::string hour, std::string minute, std::string seconds);
inline constexpr std::string_view DisabledTimeString = "--:--:--";  // where no time can be told

std::string Format(Duration duration, bool includeMilliseconds = false);  // "-1 day, 02:03:04"
constexpr Duration FromMilliseconds(double milliseconds) {
    return Duration::FromSeconds(milliseconds / 1000);
}

constexpr int64_t TimeToTicks(double seconds) { return static_cast<int64_t>(seconds * 10'000'000.0); }
constexpr int64_t TimeToTicks(float seconds) { return static_cast<int64_t>(seconds * 10'000'000.0f); }

// What a watch measured, for reports: "250.000ms", "1.500s", "2m03.000s".
struct StopwatchExtensions {
    static std::string Time(double seconds);  // in the unit that fits
    static std::string Minutes(double seconds);
    static std::string Seconds(double seconds);
    static std::string Milliseconds(double seconds);
};

}  // namespace torvex
