// The windows of a sale that comes back every year.
#pragma once

#include "core/registry.h"

namespace torvex::game {

struct SalePeriod : Record {
    REGISTERED(SalePeriod)
public:
    SalePeriod() = default;  // never active
    SalePeriod(DateTime start, DateTime end) : Start(start), End(end) {}

    bool IsActive(DateTime serverTime) const;  // in any year
    // A window that has started moves on to the year in which it runs now, or next.
    void UpdateYear(DateTime serverTime);

    DateTime Start, End;
};

class SalePeriods {
public:
    SalePeriods() = default;  // no sale
    // From [{"Start": …, "End": …}, …]. Bad windows are logged and left out; a broken text gives no sale.
    SalePeriods(const std::string& json, DateTime serverTime);

    void Update(DateTime serverTime);  // a window that has ended goes to the back, a year later
    const Shared<SalePeriod>& ActiveOrNextSalePeriod() const { return m_salePeriods.front(); }

private:
    std::vector<Shared<SalePeriod>> m_salePeriods{Make<SalePeriod>()};  // never empty
    bool m_performUpdate = false;
};

}  // namespace torvex::game
