/*
 * Reads the windows of a yearly sale from JSON and keeps the running or next one at the front. The
 * constructor parses the text, drops bad windows, moves the rest to the year that fits the
 * server's time and sorts them; that order matters, as each step relies on the one before. Update
 * then only has to look at the front, moving ended windows on by UpdateYear and sending them to
 * the back.
 */
#include "game/data/sale_periods.h"

#include "core/debug.h"
#include "core/json.h"
#include "core/time_text.h"

namespace torvex::game {
namespace {

using Periods = std::vector<Shared<SalePeriod>>;

int YearOf(DateTime time) { return static_cast<int>(DayOf(time).year()); }

Periods ParsePeriods(const std::string& json) {
    Periods periods;
    if (json.empty()) return periods;
    try {
        JsonReader reader(json);
        ReadJson(reader, ShapeOf<Periods>(), &periods);
        reader.End();
    } catch (const JsonError& error) {
        Debug::LogException(error, "reading the sale periods");
        // The error may come after some windows were read, so they are thrown away too and the
        // sale isn't left half complete.
        periods.clear();
    }
    return periods;
}

// What is wrong with a window, with places for its start and end. None for one that is shorter than a year.
const char* FaultOf(const SalePeriod& period) {
    if (period.Start > period.End) return "start date ({0}) is after end date ({1})";
    const std::chrono::year_month_day start = DayOf(period.Start), end = DayOf(period.End);
    // A window may cross New Year if it stays under a year: 20 December to 5 January passes, while
    // 10 March to 10 March of the next year is refused.
    const int years = YearOf(period.End) - YearOf(period.Start);
    if (years >= 2) return "start date ({0}) year is two or more years before end date ({1}) year";
    if (years == 1 && end.month() > start.month())
        return "start date ({0}) is more than one year before end date ({1})";
    if (years == 1 && end.month() == start.month() && end.day() >= start.day())
        return "start date ({0} is more than one year before end date ({1}) OR they end on the same day one "
               "year apart";
    return nullptr;
}

void RemoveInvalidSalePeriods(Periods& periods) {
    std::erase_if(periods, [](const Shared<SalePeriod>& period) {
        const char* fault = period ? FaultOf(*period) : nullptr;
        if (!period)
            Debug::LogError("SalePeriods:RemoveInvalidSalePeriods - removing null sale period");
        else if (fault)
            Debug::LogError("SalePeriods:RemoveInvalidSalePeriods - removing invalid sale period where {0}",
                            Format(fault, period->Start, period->End));
        return !period || fault;
    });
}

}  // namespace

DESCRIBE(SalePeriod, Record) { KEYS("Start", Start, "End", End); }

bool SalePeriod::IsActive(DateTime serverTime) const {
    return WithinPeriodIgnoringYear(serverTime, Start, End);
}

void SalePeriod::UpdateYear(DateTime serverTime) {
    // A window that still lies ahead keeps its year.
    if (Start > serverTime) return;
    const auto move = [this](int years) {
        for (DateTime* const time : {&Start, &End})
            *time = InYear(*time, DayOf(*time).year() + std::chrono::years(years));
    };
    // Both ends move by the same number of years, so a window across New Year keeps its shape. For
    // December 2020 to 5 January 2021, seen in June 2023, this step gives December 2022 to January
    // 2023, and the next one adds the year that is still needed.
    if (YearOf(End) < YearOf(serverTime)) move(YearOf(serverTime) - YearOf(End));
    if (serverTime > End) move(1);
}

SalePeriods::SalePeriods(const std::string& json, DateTime serverTime) {
    Periods periods = ParsePeriods(json);
    RemoveInvalidSalePeriods(periods);
    // The default window stays in the list, so ActiveOrNextSalePeriod has something to return, and
    // m_performUpdate stays false, so Update leaves it alone.
    if (periods.empty()) return;

    for (const Shared<SalePeriod>& period : periods) period->UpdateYear(serverTime);
    // Sorting has to wait until the years are set, since moving them can change which window comes
    // first.
    std::ranges::sort(periods, {}, [](const auto& period) { return std::pair(period->Start, period->End); });
    m_salePeriods = std::move(periods);
    m_performUpdate = true;
}

void SalePeriods::Update(DateTime serverTime) {
    if (!m_performUpdate || ActiveOrNextSalePeriod()->IsActive(serverTime)) return;
    // Several windows may have ended since the last call. UpdateYear has to come before the
    // rotation, as it works on whichever window is at the front.
    while (serverTime > ActiveOrNextSalePeriod()->End) {
        ActiveOrNextSalePeriod()->UpdateYear(serverTime);
        std::ranges::rotate(m_salePeriods, m_salePeriods.begin() + 1);
    }
}

}  // namespace torvex::game
