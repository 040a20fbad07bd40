// Whatever day TORVEX_DATE names, a test that makes one before the game boots sees the events, sales and club season of
// the usual day.
#pragma once

#include "engine/app/clock.h"
#include "engine/app/other_day.h"

namespace torvex {

class UsualDay {
public:
    static constexpr const char* kDate = "2026-12-27T12:00:00";

    UsualDay() { OtherDay::Set(DateTime::ParseIso(kDate).value()); }
    ~UsualDay() { OtherDay::Set(Clock::UtcNow().AddSeconds(m_aheadBefore - OtherDay::SecondsAhead())); }
    UsualDay(const UsualDay&) = delete;
    UsualDay& operator=(const UsualDay&) = delete;

private:
    const double m_aheadBefore = OtherDay::SecondsAhead();
};

}  // namespace torvex
