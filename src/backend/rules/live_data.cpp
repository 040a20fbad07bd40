#include "backend/rules/live_data.h"

#include "backend/rules/schedule.h"
#include "game/data/api/endpoint.h"

namespace torvex::backend {
namespace {

using namespace game;

struct CarDatesRow {
    REGISTERED_VALUE(CarDatesRow)
    Guid carId;
    std::string availableFrom, saleStart, saleEnd;  // ISO; empty for none
};
DESCRIBE_VALUE(CarDatesRow) { MEMBER_KEYS(carId, availableFrom, saleStart, saleEnd); }

// The columns that are named like an offer's keys go into it as they are.
struct OfferRow {
    REGISTERED_VALUE(OfferRow)
    std::string offer, afterClaimOf;                       // names within the sheet
    int32_t startDay = 1, startHour = 0, lengthHours = 0;  // of every week; no length: always
    OfferForegroundImageType imageType = OfferForegroundImageType::Null;
    std::string imageValue;
    std::vector<RewardType> dropTypes;
    std::vector<int32_t> dropAmounts;
};
DESCRIBE_VALUE(OfferRow) {
    MEMBER_KEYS(offer, afterClaimOf, startDay, startHour, lengthHours, imageType, imageValue, dropTypes,
                dropAmounts);
}

DateTime DateOf(const std::string& text) {
    const auto date = DateTime::ParseIso(text);
    if (!date) throw ContentError("CarDates: " + text + " is no date");
    return *date;
}

std::optional<Window> WindowOf(const OfferRow& row, DateTime now) {
    if (row.lengthHours > 0) return WeeklyWindow(row.startDay, row.startHour, row.lengthHours, now);
    return Window{DateTime::FromUnixSeconds(0), *DateTime::ParseIso("2100-01-01T00:00:00Z")};
}

void AddContents(Offer& offer, const OfferRow& row) {
    const auto image = Make<OfferImageMetadata>();
    image->type = row.imageType;
    image->value = row.imageValue;
    image->isPrimary = true;
    offer.foregroundImage = {image};

    offer.useOtherDrops = !row.dropTypes.empty();
    offer.drops = List<Shared<LiveEventReward>>::New();
    for (size_t i = 0; i < row.dropTypes.size(); ++i) {
        offer.drops.Add(Make<LiveEventReward>());
        offer.drops.Last()->rewardType = row.dropTypes[i];
        offer.drops.Last()->rewardAmount = row.dropAmounts.at(i);
    }
}

}  // namespace

Shared<LiveConfigVars> LiveConfigOf(const Tables& tables) {
    const auto config = Make<LiveConfigVars>();
    tables.FillFromValues("LiveConfig", *config);
    config->CostPerFuel = tables.Value("Fuel", "CostPerFuel");
    return config;
}

Shared<CarLiveData> CarLiveDataOf(const Tables& tables) {
    const auto data = Make<CarLiveData>();
    data->availableToBuyDates = Dictionary<Guid, DateTime>::New();
    data->onSaleDates = Dictionary<Guid, Shared<CarLiveData::SaleData>>::New();
    for (const CarDatesRow& row : tables.Rows<CarDatesRow>("CarDates")) {
        if (!row.availableFrom.empty()) data->availableToBuyDates.Set(row.carId, DateOf(row.availableFrom));
        if (row.saleStart.empty()) continue;
        const auto sale = data->onSaleDates[row.carId] = Make<CarLiveData::SaleData>();
        sale->startDate = DateOf(row.saleStart);
        sale->endDate = DateOf(row.saleEnd);
    }
    return data;
}

List<Shared<Offer>> RunningOffers(const Tables& tables, DateTime now) {
    const auto running = List<Shared<Offer>>::New();
    std::map<std::string, Shared<Offer>> byName;
    const std::vector<OfferRow>& rows = tables.Rows<OfferRow>("Offers");
    for (size_t i = 0; i < rows.size(); ++i) {
        const OfferRow& row = rows[i];
        const auto window = WindowOf(row, now);
        const auto previous = byName.find(row.afterClaimOf);
        if (!window || (!row.afterClaimOf.empty() && previous == byName.end())) continue;

        const auto offer = Make<Offer>();
        tables.FillFromRow("Offers", i, *offer);
        offer->id = IdOf(row.offer, window->start);
        offer->startDate = window->start;
        offer->expiryDate = window->end;
        AddContents(*offer, row);
        if (previous != byName.end()) {
            offer->chainPreviousOfferId = previous->second->id;
            previous->second->chainPurchasedNextOfferId = offer->id;
        }
        running.Add(byName[row.offer] = offer);
    }
    return running;
}

}  // namespace torvex::backend
