// A time zone: its offset from UTC, and the days on which daylight saving time begins and ends.
#pragma once

#include "core/date.h"
#include "core/error.h"
#include "core/time_text.h"

namespace torvex {

// A time that the wall shows twice, when daylight time ends.
class AmbiguousTime : public Error {
public:
    using Error::Error;
};
// A time that the wall never shows, because daylight time begins.
class InvalidTime : public Error {
public:
    using Error::Error;
};

// Dates of the wall are of unspecified kind. Where the wall shows a time twice, isDaylight tells which one is
// meant; without it such times throw AmbiguousTime or InvalidTime.
class TimeZoneInfo {
public:
    struct Transition {
        int month = 1, day = 1;  // each year the same
        Duration timeOfDay;
    };
    struct AdjustmentRule {
        DateTime start, end;
        Duration delta;  // that daylight time adds
        Transition daylightStart, daylightEnd;
    };

    Duration baseOffset;
    std::string displayName, standardName, daylightName;
    std::vector<AdjustmentRule> rules;  // in the order of their dates

    struct Zoned {
        DateTime date;
        bool isDaylight;
    };
    Zoned ToZoned(DateTime utc) const;
    DateTime ToUtc(DateTime wall, std::optional<bool> isDaylight = {}) const;
    Duration GetUtcOffset(DateTime wall, std::optional<bool> isDaylight = {}) const;
    const std::string& GetName(DateTime date,
                               std::optional<bool> isDaylight = {}) const;  // of UTC, or of the wall
    std::string ZonedString(DateTime wall,
                            std::optional<bool> isDaylight = {}) const;  // "2024-07-05 07:08:09 +02:00"
    int32_t ToUnixTimestamp(DateTime wall, std::optional<bool> isDaylight = {}) const {
        return torvex::ToUnixTimestamp(ToUtc(wall, isDaylight));
    }
    int64_t ToJavaTimestamp(DateTime wall, std::optional<bool> isDaylight = {}) const {
        return torvex::ToJavaTimestamp(ToUtc(wall, isDaylight));
    }
    Zoned FromUnixTimestamp(int32_t seconds) const { return ToZoned(torvex::FromUnixTimestamp(seconds)); }

private:
    bool CheckRule(const AdjustmentRule& rule, DateTime wall, std::optional<bool> isDaylight) const;
    const AdjustmentRule* GetRule(DateTime wall) const;
};

}  // namespace torvex
