// What the game asks about shop offers. Those of the store are paid there, and credited with the purchase.
#include "backend/offers.h"
#include "backend/economy.h"
#include "backend/entries.h"
#include "backend/routes.h"
#include "game/data/offer_rules.h"

namespace torvex::backend {
namespace {

using namespace game;

void PayFor(Call& call, const Offer& offer) {
    // A price of zero is never charged. For any other, the currency must be one that CurrencyOfKey
    // knows, since its result is used directly.
    const OfferPrice price = PriceOf(offer);
    if (price.amount > 0)
        call.Pay(*CurrencyOfKey(game::Currency::GetCurrencyServerName(price.currency)), price.amount,
                 "offer");
}

// From the opening of its registration on.
Shared<EventBase> RunningEvent(Call& call, LiveEventType kind, const Guid& id) {
    // Generic because each kind of event has its own list type; the match is returned as the
    // common base. The end date itself no longer counts as running.
    const auto find = [&](const auto& events) -> Shared<EventBase> {
        for (const auto& event : events)
            if (event->id == id && call.Now() < event->endDate) return event;
        return nullptr;
    };
    switch (kind) {
        case LiveEventType::Ladder: return find(LaddersOf(call));
        case LiveEventType::PvG: return find(GhostEventsOf(call));
        case LiveEventType::Milestone: return find(MilestonesOf(call));
        case LiveEventType::Smash: return find(SmashEventsOf(call));
        // A request without an event type arrives here as None and gets null, which
        // CountWithinEvent refuses.
        default: return nullptr;
    }
}

// Each kind keeps its entry as a type of its own under the event's id, so the kind decides which
// type to look for.
bool HasEntered(Call& call, LiveEventType kind, const Guid& id) {
    switch (kind) {
        case LiveEventType::Ladder: return bool(call.Item<LadderEventPlayerData>(id));
        case LiveEventType::PvG: return bool(call.Item<PvGEventPlayerData>(id));
        case LiveEventType::Milestone: return bool(call.Item<MilestoneEventPlayerData>(id));
        case LiveEventType::Smash: return bool(call.Item<SmashEventPlayerData>(id));
        default: return false;
    }
}

// Claims within one event are counted by themselves.
Shared<EventLinkedOfferHistory> CountWithinEvent(Call& call, const ClaimOfferRequest& request,
                                                 const Offer& offer) {
    const Guid eventId = request.eventId.value_or(Guid());
    const auto event = RunningEvent(call, request.eventType.value_or(LiveEventType::None), eventId);
    // The offer must be one of the two this event names, so a claim can't be counted against an
    // unrelated event.
    call.Require(event && (event->preEntryOfferId == offer.id || event->postEntryOfferId == offer.id),
                 "The event of this offer is over");
    // An offer for after entry needs an entry, and one for before entry needs there to be none.
    // The single comparison below covers both cases.
    const bool isForEntrants = event->postEntryOfferId == offer.id;
    call.Require(HasEntered(call, event->eventType, eventId) == isForEntrants,
                 isForEntrants ? "This offer is for who has entered" : "This offer ends with the entry");
    auto history = call.Item<EventLinkedOfferHistory>(eventId);
    if (!history) {
        history = Make<EventLinkedOfferHistory>();
        history->vantorId = call.player.id;
        history->eventId = eventId;
        history->claimedOfferIds = List<Guid>::New();
    }
    // Counts this offer only. With a limit of 2 and a history of A, B, A, another A is refused
    // while B may still be claimed once. The test comes before the new claim is added.
    call.Require(std::ranges::count(history->claimedOfferIds, offer.id) < offer.maxClaimsPerEvent,
                 "You have claimed this offer already");
    history->claimedOfferIds.Add(offer.id);
    call.SaveItem(eventId, *history);
    return history;
}

Shared<ActiveOffersResponse> ActiveOffers(Call& call) {
    const auto response = Make<ActiveOffersResponse>();
    response->offers = OffersOf(call);
    return response;
}

// Built from the same list that ActiveOffers returns, so the receipts belong to the offers the
// game sees.
Shared<OfferReceiptsResponse> OfferReceipts(Call& call) {
    const auto response = Make<OfferReceiptsResponse>();
    response->offerReceipts = OfferReceiptsOf(call, OffersOf(call));
    return response;
}

// Saves the receipt under the offer's id, so that it is kept for later requests and not just
// returned.
Shared<TriggerOfferResponse> TriggerOffer(Call& call, const TriggerOfferRequest& request) {
    const auto response = Make<TriggerOfferResponse>();
    response->offerReceipt = OfferReceiptFor(call, request.offerId);
    call.SaveItem(request.offerId, *response->offerReceipt);
    return response;
}

// Every refusal that depends on the offer, the receipt or the event comes before PayFor, and the
// goods are given only after payment.
Shared<ClaimOfferResponse> ClaimOffer(Call& call, const ClaimOfferRequest& request) {
    const Shared<OfferReceipt> receipt = OfferReceiptFor(call, request.offerId);
    // Refers to the offer inside the receipt, so the receipt must stay alive for as long as this
    // is used.
    const Offer& offer = *receipt->offer;
    call.Require(offer.iap.value_or("").empty(), "This offer is sold in the store");
    RequireClaimable(call, *receipt);
    // Only offers with a limit per event have such a history; for the others it stays null in the
    // response.
    const auto history = offer.maxClaimsPerEvent > 0 ? CountWithinEvent(call, request, offer) : nullptr;
    PayFor(call, offer);
    const Shared<ClaimOfferResponse> response = GiveOffer(call, receipt);
    response->eventLinkedOfferHistory = history;
    return response;
}

}  // namespace

void AddOfferRoutes(Routes& routes) {
    routes.Add(Api::ActiveOffers, &ActiveOffers);
    routes.Add(Api::OfferReceipts, &OfferReceipts);
    routes.Add(Api::TriggerOffer, &TriggerOffer);
    routes.Add(Api::ClaimOffer, &ClaimOffer);
}

}  // namespace torvex::backend
