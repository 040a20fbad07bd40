// Shop offers: who may see one, for how long, and how often it can be claimed.
#include "game/data/api/offers.h"
#include "backend/routes.h"
#include "backend/rules/live_data.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {
namespace {

using namespace game;

// Bounds below 1 ask for nothing.
bool IsWithin(int64_t value, int32_t least, int32_t most) {
    return (least < 1 || value >= least) && (most < 1 || value <= most);
}

bool MeetsConditions(Call& call, const Offer& offer) {
    if (offer.chainPreviousOfferId.IsValid()) {
        const auto previous = call.Item<OfferReceipt>(offer.chainPreviousOfferId);
        if (!previous || previous->numTimesClaimed == 0) return false;
    }
    if (offer.triggerClass != CarClass::None) {
        int32_t tier = 0;
        for (const auto& held : call.Items<UserTier>())
            if (held->carClass == offer.triggerClass) tier = std::max(tier, held->tierIndex);
        if (tier == 0 || !IsWithin(tier, offer.minTriggerTier, offer.maxTriggerTier)) return false;
    }
    return IsWithin(call.player.level, offer.minTriggerPlayerLevel, offer.maxTriggerPlayerLevel) &&
           IsWithin(call.player.Of(Currency::Gold), offer.minTriggerGold, offer.maxTriggerGold);
}

// The stored one, or a new one for a running offer that is meant for this player.
Shared<OfferReceipt> ReceiptFor(Call& call, const Guid& offerId) {
    if (const auto stored = call.Item<OfferReceipt>(offerId)) return stored;

    const auto offers = RunningOffers(call.GetTables(), call.Now());
    const auto offer = std::ranges::find(offers, offerId, [](const auto& one) { return one->id; });
    call.Require(offer != offers.end(), "This offer is over");
    call.Require(MeetsConditions(call, **offer), "This offer isn't open to you");

    const auto receipt = Make<OfferReceipt>();
    receipt->offerId = offerId;
    receipt->triggeredDate = call.Now();
    receipt->offer = *offer;
    return receipt;
}

// The duration of a personal offer is how long it lasts; that of a lockbox is how long it stays shut.
void CheckClaim(Call& call, const OfferReceipt& receipt) {
    const Offer& offer = *receipt.offer;
    const DateTime now = call.Now(), afterDuration = receipt.triggeredDate->AddSeconds(offer.duration * 60.0);
    if (offer.type == OfferType::Lockbox)
        call.Require(now >= afterDuration, "This box is still locked");
    else
        call.Require(now < (offer.type == OfferType::SetDates ? offer.expiryDate : afterDuration),
                     "This offer is over");
    call.Require(offer.maxClaims < 1 || receipt.numTimesClaimed < offer.maxClaims,
                 "You have claimed this offer already");
    call.Require(offer.iap.value_or("").empty(), "This offer is sold in the store");
}

void PayFirstPrice(Call& call, const Offer& offer) {
    const std::pair<Currency, int32_t> prices[] = {
        {Currency::Gold, offer.hardCurrency1Cost},   {Currency::Cash, offer.hardCurrency2Cost},
        {Currency::BronzeKeys, offer.bronzeKeyCost}, {Currency::SilverKeys, offer.silverKeyCost},
        {Currency::GoldKeys, offer.goldKeyCost},     {Currency::ResourceKeys, offer.resourceKeyCost},
        {Currency::FusionKeys, offer.fusionKeyCost}};
    for (const auto& [currency, price] : prices)
        if (price > 0) return call.Pay(currency, price, "offer");
}

// The game shows one record of prizes, so everything but the car goes into the crate's when there is one.
void GiveContents(Call& call, const Offer& offer, ClaimOfferResponse& response) {
    Drawn drawn;
    for (const auto& drop : offer.drops) drawn.Add(*drop);
    if (offer.fusionCreditType != Manufacturer::None)
        drawn.fusionCredits[offer.fusionCreditType] += offer.fusionCreditAmount;

    if (offer.lootCrateId.IsValid())
        response.lootCratePrizes = call.OpenCrate(offer.lootCrateId, response.refunds, drawn);
    else
        response.gainedPrizes = call.GiveDrawn(drawn, CarReceivedSource::Offer, "offer", response.refunds);
    if (offer.carId.IsValid()) response.userCar = call.GiveCar(offer.carId, CarReceivedSource::Offer);
    response.levelUpPrizes = call.GiveLevels(response.refunds);
}

Shared<ActiveOffersResponse> ActiveOffers(Call& call) {
    const auto response = Make<ActiveOffersResponse>();
    response->offers = RunningOffers(call.GetTables(), call.Now());
    return response;
}

Shared<OfferReceiptsResponse> OfferReceipts(Call& call) {
    const auto response = Make<OfferReceiptsResponse>();
    response->offerReceipts = call.Items<OfferReceipt>();
    return response;
}

Shared<TriggerOfferResponse> TriggerOffer(Call& call, const TriggerOfferRequest& request) {
    const auto response = Make<TriggerOfferResponse>();
    response->offerReceipt = ReceiptFor(call, request.offerId);
    call.SaveItem(request.offerId, *response->offerReceipt);
    return response;
}

// TODO(offers): count claims within a live event, once an offer is linked to one.
Shared<ClaimOfferResponse> ClaimOffer(Call& call, const ClaimOfferRequest& request) {
    const Shared<OfferReceipt> receipt = ReceiptFor(call, request.offerId);
    CheckClaim(call, *receipt);
    PayFirstPrice(call, *receipt->offer);
    ++receipt->numTimesClaimed;
    call.SaveItem(request.offerId, *receipt);

    const auto response = Make<ClaimOfferResponse>();
    response->offerReceipt = receipt;
    GiveContents(call, *receipt->offer, *response);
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
