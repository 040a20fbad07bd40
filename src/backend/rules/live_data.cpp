#include "backend/rules/live_data.h"

#include "game/data/api/endpoint.h"
#include "game/data/sale_periods.h"

namespace torvex::backend {
namespace {

using namespace game;

struct CarDatesRow {
    REGISTERED_VALUE(CarDatesRow)
    Guid carId;
    std::string availableFrom, saleStart, saleEnd;  // ISO; empty for none
};
DESCRIBE_VALUE(CarDatesRow) { MEMBER_KEYS(carId, availableFrom, saleStart, saleEnd); }

DateTime DateOf(const std::string& text) {
    const auto date = DateTime::ParseIso(text);
    if (!date) throw ContentError("CarDates: " + text + " is no date");
    return *date;
}

}  // namespace

Shared<LiveConfigVars> LiveConfigOf(const Tables& tables) {
    const auto config = Make<LiveConfigVars>();
    tables.FillFromValues("LiveConfig", *config);
    config->CostPerFuel = tables.Value("Fuel", "CostPerFuel");
    return config;
}

Shared<CarLiveData> CarLiveDataOf(const Tables& tables, DateTime now) {
    const auto data = Make<CarLiveData>();
    data->availableToBuyDates = Dictionary<Guid, DateTime>::New();
    data->onSaleDates = Dictionary<Guid, Shared<CarLiveData::SaleData>>::New();
    for (const CarDatesRow& row : tables.Rows<CarDatesRow>("CarDates")) {
        if (!row.availableFrom.empty()) data->availableToBuyDates.Set(row.carId, DateOf(row.availableFrom));
        if (row.saleStart.empty()) continue;
        SalePeriod period(DateOf(row.saleStart), DateOf(row.saleEnd));
        period.UpdateYear(now);
        const auto sale = data->onSaleDates[row.carId] = Make<CarLiveData::SaleData>();
        sale->startDate = period.Start;
        sale->endDate = period.End;
    }
    return data;
}

bool IsCarOnSale(const Tables& tables, const Guid& carId, DateTime now) {
    const Shared<CarLiveData> data = CarLiveDataOf(tables, now);
    const auto sale = data->onSaleDates.Find(carId);
    return sale && (*sale)->startDate <= now && now < (*sale)->endDate;
}

bool CanBuyCarYet(const Tables& tables, const Guid& carId, DateTime now) {
    const Shared<CarLiveData> data = CarLiveDataOf(tables, now);
    const auto date = data->availableToBuyDates.Find(carId);
    return !date || *date <= now;
}

bool IsGoldOnSale(const Tables& tables, DateTime now) {
    const SalePeriods periods(LiveConfigOf(tables)->GoldSalePeriods.value_or(""), now);
    return periods.ActiveOrNextSalePeriod()->IsActive(now);
}

}  // namespace torvex::backend
