/*
 * Turns ISO 8601 text into ticks and back. ParseIso eats the text from the front: Take and
 * TakeDigits remove what they match, so what is left decides which part may follow. Both
 * directions let std::chrono do the calendar in days from 1970 and shift them by kEpochDay to year
 * 1. An offset is worked into the ticks when read, so ToIso needs no more than "Z" or nothing.
 */
#include "core/date.h"

#include <charconv>
#include <chrono>

namespace torvex {
namespace {

// Reads a number of exactly that many digits from the front of a text.
bool TakeDigits(std::string_view& text, size_t digits, int& value) {
    if (text.size() < digits) return false;
    const auto [end, error] = std::from_chars(text.data(), text.data() + digits, value);
    // from_chars also takes a minus sign and stops early at other characters, so "-5" and "1x"
    // have to be refused here. The text is shortened only on success.
    if (error != std::errc() || end != text.data() + digits || text[0] == '-') return false;
    text.remove_prefix(digits);
    return true;
}

bool Take(std::string_view& text, char c) {
    if (!text.starts_with(c)) return false;
    text.remove_prefix(1);
    return true;
}

constexpr int64_t kTicksPerDay = 86'400 * Duration::kTicksPerSecond;
// 719,162 days, without a remainder.
constexpr int64_t kEpochDay = DateTime::kUnixEpoch / kTicksPerDay;

}  // namespace

std::optional<DateTime> DateTime::ParseIso(std::string_view text) {
    int year, month = 1, day = 1, hour = 0, minute = 0, second = 0;
    if (!TakeDigits(text, 4, year)) return std::nullopt;
    if (!text.empty() && (!Take(text, '-') || !TakeDigits(text, 2, month))) return std::nullopt;
    if (!text.empty() && (!Take(text, '-') || !TakeDigits(text, 2, day))) return std::nullopt;
    int64_t fraction = 0;
    if (!text.empty()) {
        if (!Take(text, 'T') || !TakeDigits(text, 2, hour) || !Take(text, ':') ||
            !TakeDigits(text, 2, minute) || !Take(text, ':') || !TakeDigits(text, 2, second))
            return std::nullopt;
        if (Take(text, '.')) {
            int digit, count = 0;
            // Digits after the seventh are read but cut off, not rounded. For ".125" fraction is
            // 125, and the loop below fills it up to 1,250,000 ticks.
            for (; TakeDigits(text, 1, digit); ++count)
                if (count < 7) fraction = fraction * 10 + digit;
            if (count == 0) return std::nullopt;
            for (; count < 7; ++count) fraction *= 10;
        }
    }

    const std::chrono::year_month_day date{std::chrono::year(year),
                                           std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day))};
    // ok() refuses days such as 30 February, but would accept year 0, which lies before the first
    // tick.
    if (year < 1 || !date.ok() || hour > 23 || minute > 59 || second > 59) return std::nullopt;
    int64_t ticks = (std::chrono::sys_days(date).time_since_epoch().count() + kEpochDay) * kTicksPerDay +
                    (hour * 3600LL + minute * 60 + second) * Duration::kTicksPerSecond + fraction;

    if (text.empty()) return DateTime(ticks);
    if (text == "Z") return DateTime(ticks, Kind::Utc);
    // The sign is turned round, because local time ahead of UTC must be reduced: 18:30+02:00 is
    // 16:30 UTC. Hour and minute are free for reuse, as ticks already holds the time.
    const int sign = Take(text, '+') ? -1 : Take(text, '-') ? 1 : 0;
    if (sign == 0 || !TakeDigits(text, 2, hour)) return std::nullopt;
    minute = 0;
    // The comma operator drops the result of Take, which makes the colon optional: "+02", "+0200"
    // and "+02:00" all pass, while leftover text fails.
    if (!text.empty() && ((Take(text, ':'), !TakeDigits(text, 2, minute)) || !text.empty()))
        return std::nullopt;
    return DateTime(ticks + sign * (hour * 3600LL + minute * 60) * Duration::kTicksPerSecond, Kind::Utc);
}

std::string DateTime::ToIso() const {
    const std::chrono::year_month_day date{
        std::chrono::sys_days(std::chrono::days(m_ticks / kTicksPerDay - kEpochDay))};
    // Cuts off what is below a millisecond, so rounding can't carry into the next second or day.
    const int64_t milliseconds = m_ticks % kTicksPerDay / 10'000;
    std::string text = "0000-00-00T00:00:00.000";
    // Writes digits backwards from just before end and stops when the number runs out, so the
    // zeros of the template pad it: write(7, 3) changes only text[6] and gives "03".
    const auto write = [&](size_t end, int64_t number) {
        for (; number > 0 && end > 0; number /= 10) text[--end] = static_cast<char>('0' + number % 10);
    };
    write(4, static_cast<int>(date.year()));
    write(7, static_cast<unsigned>(date.month()));
    write(10, static_cast<unsigned>(date.day()));
    write(13, milliseconds / 3'600'000);
    write(16, milliseconds / 60'000 % 60);
    write(19, milliseconds / 1000 % 60);
    write(23, milliseconds % 1000);
    return m_kind == Kind::Utc ? text + "Z" : text;
}

}  // namespace torvex
