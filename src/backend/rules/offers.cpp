/*
 * Turns the rows of the Offers sheet into offers with ids, dates, colours, pictures and drops, and
 * links those that follow one another. PublishedOffers goes through the rows from top to bottom
 * and keeps the offers made so far by name, so a chain can only point upwards. An offer's id comes
 * from its name and the start of its latest run, and OfferOfEvent computes the same id without
 * building the offer. Cells that can't be understood raise ContentError.
 */
#include "backend/rules/offers.h"

#include "backend/rules/live_data.h"
#include "backend/rules/schedule.h"
#include "game/data/api/endpoint.h"
#include "game/data/cars/car_data.h"

namespace torvex::backend {
namespace {

using namespace game;

// Seven days, counted from the moment of withdrawal.
constexpr double kSecondsWithdrawnOffersAreSent = 7 * 86'400;

// The columns that are named like an offer's keys go into it as they are.
struct OfferRow {
    REGISTERED_VALUE(OfferRow)
    static constexpr bool kMayBeEmpty = true;
    std::string offer, afterClaimOf,
        afterExpiryOf;  // names within the sheet; a chain's rows follow each other
    int32_t startDay = 1, startHour = 0, lengthHours = 0;  // of every week; no length: always
    std::string withdrawn;                                 // since that date; empty for no
    LiveEventType linkedEvent = LiveEventType::None;
    OfferPlacementType placementType = OfferPlacementType::Standard;
    std::string nameColour, tagColour, tagTextColour;  // empty for the tile's own
};
DESCRIBE_VALUE(OfferRow) {
    MEMBER_KEYS(offer, afterClaimOf, afterExpiryOf, startDay, startHour, lengthHours, withdrawn, linkedEvent,
                placementType, nameColour, tagColour, tagTextColour);
}

// What an offer's picture shows, and what it gives beside its car, crate and credits.
struct OfferPart {
    REGISTERED_VALUE(OfferPart)
    std::string offer;
};
DESCRIBE_VALUE(OfferPart) { MEMBER_KEYS(offer); }

// Reads the sheet in two steps: the OfferPart rows tell which offer a row belongs to, then
// FillFromRow reads the same row into a T. The index must therefore count all rows, including the
// skipped ones.
template <class T>
List<Shared<T>> PartsOf(const Tables& tables, const std::string& sheet, const std::string& offer) {
    const auto parts = List<Shared<T>>::New();
    const std::vector<OfferPart>& rows = tables.Rows<OfferPart>(sheet);
    for (size_t i = 0; i < rows.size(); ++i) {
        if (rows[i].offer != offer) continue;
        parts.Add(Make<T>());
        tables.FillFromRow(sheet, i, *parts.Last());
    }
    return parts;
}

// An offer without a length gets a fixed window from 1970 to 2100. Its start never moves, so its
// id doesn't either, while a weekly offer gets a new id with each run.
Window LatestRun(const OfferRow& row, DateTime now) {
    if (row.lengthHours > 0) return LatestWeeklyRun(row.startDay, row.startHour, row.lengthHours, now);
    return {DateTime::FromUnixSeconds(0), *DateTime::ParseIso("2100-01-01T00:00:00Z")};
}

// An empty cell gives null, which leaves the colour to the tile. Text that is there but can't be
// read as a colour throws, so a typing error doesn't pass for an empty cell.
Shared<ColorDto> ColourOf(const OfferRow& row, const std::string& hex) {
    const std::optional<Colour> colour = Colour::FromHex(hex);
    if (!colour && !hex.empty())
        throw ContentError(Format("Offers, {0}: \"{1}\" is no colour", row.offer, hex));
    return colour ? Make<ColorDto>(*colour) : nullptr;
}

Shared<Offer> MakeOffer(const Tables& tables, size_t index, const OfferRow& row, const Window& run) {
    const auto offer = Make<Offer>();
    // Must come first: the assignments below replace whatever the row's columns put into the same
    // members.
    tables.FillFromRow("Offers", index, *offer);
    offer->id = IdOf(row.offer, run.start);
    offer->startDate = run.start;
    offer->expiryDate = run.end;
    offer->nameColor = ColourOf(row, row.nameColour);
    offer->optionalTextBackgroundColor = ColourOf(row, row.tagColour);
    offer->optionalTextColor = ColourOf(row, row.tagTextColour);
    offer->foregroundImage = PartsOf<OfferImageMetadata>(tables, "OfferImages", row.offer);
    offer->drops = PartsOf<LiveEventReward>(tables, "OfferDrops", row.offer);
    offer->useOtherDrops = !offer->drops.IsEmpty();
    return offer;
}

// Of a car that the showroom sells, too. False while it isn't on sale: the same price every day is no offer.
bool UseSalePrice(const Tables& tables, Offer& offer, DateTime now) {
    // An offer whose iap belongs to no car passes unchanged. For a car the iap is switched to the
    // sale's, and the offer counts only if there is such an id and the car is on sale now.
    const Shared<CarData> car = CarDatabase::GetByIAPId(offer.iap.value_or(""));
    if (!car) return true;
    offer.iap = car->SaleIAPid;
    return !car->SaleIAPid.empty() && IsCarOnSale(tables, car->Guid, now);
}

}  // namespace

List<Shared<Offer>> PublishedOffers(const Tables& tables, DateTime now) {
    const auto offers = List<Shared<Offer>>::New();
    // Also holds offers that are left out of the result, so that rows further down can still name
    // them as predecessors.
    std::map<std::string, Shared<Offer>> byName;
    // No name gives null, which means no link. A name that hasn't been met yet throws; indexing
    // the map without the check would insert an empty entry instead.
    const auto previousOf = [&](const std::string& name) {
        if (name.empty()) return Shared<Offer>();
        if (!byName.contains(name))
            throw ContentError("Offers: " + name + " must stand above what follows it");
        return byName[name];
    };
    const auto add = [&](size_t i, const OfferRow& row) {
        if (row.offer.empty()) return;
        // Stored by name before the tests below, which may return early and keep the offer out of
        // the list.
        const Shared<Offer> offer = byName[row.offer] = MakeOffer(tables, i, row, LatestRun(row, now));
        // Links are set in both directions, and the predecessor may already stand in the list.
        // When a row names both kinds of predecessor, chainPreviousOfferId ends up with the one
        // from afterExpiryOf.
        if (const Shared<Offer> claimed = previousOf(row.afterClaimOf)) {
            offer->chainPreviousOfferId = claimed->id;
            claimed->chainPurchasedNextOfferId = offer->id;
        }
        if (const Shared<Offer> expired = previousOf(row.afterExpiryOf)) {
            offer->chainPreviousOfferId = expired->id;
            expired->chainExpiredNextOfferId = offer->id;
        }
        if (!row.withdrawn.empty()) {
            const std::optional<DateTime> since = DateTime::ParseIso(row.withdrawn);
            if (!since) throw ContentError("Offers: " + row.withdrawn + " is no date");
            // Withdrawn since the 1st at midnight: before that the offer goes out as usual, from
            // then until the 8th it goes out with isKilled set, and afterwards it is left out.
            if (now >= since->AddSeconds(kSecondsWithdrawnOffersAreSent)) return;
            offer->isKilled = now >= *since;
        }
        if (UseSalePrice(tables, *offer, now)) offers.Add(offer);
    };
    const std::vector<OfferRow>& rows = tables.Rows<OfferRow>("Offers");
    // Each row runs in its own call, so the early returns in add end that row and not the loop.
    // The index goes along because FillFromRow needs it.
    for (size_t i = 0; i < rows.size(); ++i) ReportWrongCellsOf([&] { add(i, rows[i]); });
    return offers;
}

// Takes the first row in the sheet's order that matches both kind and placement. The id has to be
// built from the same name and run start as in MakeOffer, or the game couldn't find the offer
// among the published ones.
std::optional<Guid> OfferOfEvent(const Tables& tables, LiveEventType kind, OfferPlacementType placement,
                                 DateTime now) {
    for (const OfferRow& row : tables.Rows<OfferRow>("Offers"))
        if (row.linkedEvent == kind && row.placementType == placement)
            return IdOf(row.offer, LatestRun(row, now).start);
    return std::nullopt;
}

}  // namespace torvex::backend
