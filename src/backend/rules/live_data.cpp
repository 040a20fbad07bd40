/*
 * Builds the settings and car dates for all players from the sheets, and tells from them what can
 * be bought or is on sale at a given time. The yes-or-no functions call LiveConfigOf or
 * CarLiveDataOf and look into the result, so their answers follow the same data that those return.
 * Nothing is kept between calls: each one reads the tables again.
 */
#include "backend/rules/live_data.h"

#include "core/time_text.h"
#include "game/data/api/endpoint.h"
#include "game/data/sale_periods.h"

namespace torvex::backend {
namespace {

using namespace game;

struct CarDatesRow {
    REGISTERED_VALUE(CarDatesRow)
    static constexpr bool kMayBeEmpty = true;
    Guid carId;
    std::string availableFrom, saleStart, saleEnd;  // ISO; empty for none
    // A car that comes round is sold again every so many days, for some of them; 0 for one that stays.
    int32_t everyDays = 0, soldDays = 0;
};
DESCRIBE_VALUE(CarDatesRow) { MEMBER_KEYS(carId, availableFrom, everyDays, soldDays, saleStart, saleEnd); }

DateTime DateOf(const CarDatesRow& row, const std::string& text) {
    const auto date = DateTime::ParseIso(text);
    if (!date) throw ContentError(Format("CarDates, {0}: \"{1}\" is no date", row.carId, text));
    return *date;
}

// While the car is sold, when that began; else when it will be.
DateTime AvailableFrom(const CarDatesRow& row, DateTime now) {
    const DateTime first = DateOf(row, row.availableFrom);
    // Without this, everyDays of 0 would make round zero, and the division below divides by it.
    if (row.everyDays < 1 || now < first) return first;
    const Duration round(SingleDay.Ticks() * row.everyDays), sold(SingleDay.Ticks() * row.soldDays);
    // The integer division drops the unfinished round. With everyDays 30 and soldDays 7, day 65
    // after the first gives 65 / 30 = 2, so begin is day 60 and is returned, as 65 is before 67.
    // On day 70 the answer is day 90.
    const DateTime begin = first + Duration((now - first).Ticks() / round.Ticks() * round.Ticks());
    return now < begin + sold ? begin : begin + round;
}

}  // namespace

Shared<LiveConfigVars> LiveConfigOf(const Tables& tables) {
    const auto config = Make<LiveConfigVars>();
    tables.FillFromValues("LiveConfig", *config);
    // Set after the sheet's values, so the Fuel sheet decides.
    config->CostPerFuel = tables.Value("Fuel", "CostPerFuel");
    // Brings a readable date into one form; any other text stays as it was.
    if (const auto terms = DateTime::ParseIso(OrEmpty(config->TosDate)))
        config->TosDate = ToIso8601Milli(*terms);
    return config;
}

Shared<CarLiveData> CarLiveDataOf(const Tables& tables, DateTime now) {
    const auto data = Make<CarLiveData>();
    data->availableToBuyDates = Dictionary<Guid, DateTime>::New();
    data->onSaleDates = Dictionary<Guid, Shared<CarLiveData::SaleData>>::New();
    const auto add = [&](const CarDatesRow& row) {
        // A car without this date gets no entry, which CanBuyCarYet takes as a yes.
        if (!row.availableFrom.empty()) data->availableToBuyDates.Set(row.carId, AvailableFrom(row, now));
        if (row.saleStart.empty()) return;
        // Where saleStart is given, saleEnd must be a date too, or DateOf throws.
        SalePeriod period(DateOf(row, row.saleStart), DateOf(row, row.saleEnd));
        period.UpdateYear(now);
        const auto sale = data->onSaleDates[row.carId] = Make<CarLiveData::SaleData>();
        sale->startDate = period.Start;
        sale->endDate = period.End;
    };
    for (const CarDatesRow& row : tables.Rows<CarDatesRow>("CarDates")) ReportWrongCellsOf([&] { add(row); });
    return data;
}

bool IsCarOnSale(const Tables& tables, const Guid& carId, DateTime now) {
    const Shared<CarLiveData> data = CarLiveDataOf(tables, now);
    const auto sale = data->onSaleDates.Find(carId);
    // The start belongs to the sale, the end doesn't.
    return sale && (*sale)->startDate <= now && now < (*sale)->endDate;
}

bool CanBuyCarYet(const Tables& tables, const Guid& carId, DateTime now) {
    const Shared<CarLiveData> data = CarLiveDataOf(tables, now);
    const auto date = data->availableToBuyDates.Find(carId);
    return !date || *date <= now;
}

bool IsGoldOnSale(const Tables& tables, DateTime now) {
    const Shared<LiveConfigVars> config = LiveConfigOf(tables);
    // Either the one pair of dates counts or the list of periods, never both.
    if (!config->GoldSaleReschedulingEnabled)
        return SalePeriod(config->GoldOfferStartDate, config->GoldOfferEndDate).IsActive(now);
    const SalePeriods periods(config->GoldSalePeriods.value_or(""), now);
    // The period may be one still to come, so it has to be checked against now as well.
    return periods.ActiveOrNextSalePeriod()->IsActive(now);
}

}  // namespace torvex::backend
