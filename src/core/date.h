// Dates, times and durations in ticks of 100 ns.
#pragma once

#include "core/prelude.h"

namespace torvex {

class Duration {
public:
    static constexpr int64_t kTicksPerSecond = 10'000'000;

    constexpr Duration() = default;
    constexpr explicit Duration(int64_t ticks) : m_ticks(ticks) {}
    static constexpr Duration FromSeconds(double seconds) {
        return Duration(static_cast<int64_t>(seconds * static_cast<double>(kTicksPerSecond) +
                                             (seconds < 0 ? -0.5 : 0.5)));
    }

    constexpr int64_t Ticks() const { return m_ticks; }
    constexpr double TotalSeconds() const {
        return static_cast<double>(m_ticks) / static_cast<double>(kTicksPerSecond);
    }

    constexpr auto operator<=>(const Duration&) const = default;
    constexpr Duration operator+(Duration other) const { return Duration(m_ticks + other.m_ticks); }
    constexpr Duration operator-(Duration other) const { return Duration(m_ticks - other.m_ticks); }
    constexpr Duration operator-() const { return Duration(-m_ticks); }

private:
    int64_t m_ticks = 0;
};

// A moment of the Gregorian calendar, counted from the first of January of year 1.
class DateTime {
public:
    enum class Kind : uint8_t { Unspecified, Utc, Local };
    static constexpr int64_t kUnixEpoch = 621'355'968'000'000'000;  // ticks at the first of January 1970

    constexpr DateTime() = default;
    constexpr explicit DateTime(int64_t ticks, Kind kind = Kind::Unspecified)
        : m_ticks(ticks), m_kind(kind) {}
    static constexpr DateTime FromUnixSeconds(double seconds) {
        return DateTime(kUnixEpoch + Duration::FromSeconds(seconds).Ticks(), Kind::Utc);
    }

    // "2026-12-24T18:30:00.125Z": date, time, a fraction of which seven digits count, and Z or an offset, which
    // gives UTC. "2026", "2026-12" or "2026-12-24" give the first moment of it.
    static std::optional<DateTime> ParseIso(std::string_view text);
    std::string ToIso() const;  // with milliseconds, and Z when UTC

    constexpr int64_t Ticks() const { return m_ticks; }
    constexpr Kind GetKind() const { return m_kind; }
    constexpr double ToUnixSeconds() const { return Duration(m_ticks - kUnixEpoch).TotalSeconds(); }
    constexpr DateTime AddSeconds(double seconds) const { return *this + Duration::FromSeconds(seconds); }

    constexpr std::strong_ordering operator<=>(const DateTime& other) const {
        return m_ticks <=> other.m_ticks;
    }
    constexpr bool operator==(const DateTime& other) const { return m_ticks == other.m_ticks; }
    constexpr DateTime operator+(Duration time) const { return DateTime(m_ticks + time.Ticks(), m_kind); }
    constexpr DateTime operator-(Duration time) const { return DateTime(m_ticks - time.Ticks(), m_kind); }
    constexpr Duration operator-(DateTime other) const { return Duration(m_ticks - other.m_ticks); }

private:
    int64_t m_ticks = 0;
    Kind m_kind = Kind::Unspecified;
};

}  // namespace torvex
