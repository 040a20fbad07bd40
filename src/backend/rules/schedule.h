// What comes back every week. It follows from the date alone, so nothing is stored for it.
#pragma once

#include "core/date.h"
#include "core/guid.h"

namespace torvex::backend {

struct Window {
    DateTime start, end;
};

// The latest run that has begun, even if it is over. Day 1 is Monday; hours are UTC.
Window LatestWeeklyRun(int32_t startDay, int32_t startHour, int32_t lengthHours, DateTime now);
// The run of something that repeats without a gap, from the calendar's first Monday on.
Window RepeatingWindow(int32_t lengthDays, DateTime now);

Guid IdOf(const std::string& name, DateTime start);  // one for each name and each time that it runs

}  // namespace torvex::backend
