/*
 * Decides which shop offers a player sees and may claim, and hands out their contents. Published
 * offers come from the tables, while an OfferReceipt holds the offer as it was when the receipt
 * was made, and that copy decides what a claim gives. A claim needs a receipt from OfferReceiptFor
 * or OfferOfProduct; GiveOffer then counts and stores it without asking whether it may be claimed,
 * which is RequireClaimable's part.
 */
#include "backend/offers.h"

#include "backend/player_club.h"
#include "backend/rules/offers.h"
#include "backend/translation.h"
#include "game/data/offer_rules.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_tier.h"

namespace torvex::backend {

using namespace game;

// How often the player has claimed an offer that promises a car, since it last brought that car.
struct CarPromise : Record {
    REGISTERED(CarPromise)
public:
    // Stored under the car's id and not the offer's, so offers that track the same car raise one
    // common count.
    int32_t claims = 0;
};
DESCRIBE(CarPromise, Record) { MEMBER_KEYS(claims); }

namespace {

int32_t TierInClass(Call& call, CarClass carClass) {
    int32_t tier = 0;
    for (const auto& held : call.Items<UserTier>())
        if (held->carClass == carClass) tier = std::max(tier, held->tierIndex);
    return tier;
}

bool HasClaimsLeft(const OfferReceipt& receipt) {
    // A maximum below 1 means no limit. With a maximum of 2, the counts 0 and 1 leave a claim and
    // 2 doesn't.
    return receipt.offer->maxClaims < 1 || receipt.numTimesClaimed < receipt.offer->maxClaims;
}

Shared<Offer> Find(const List<Shared<Offer>>& offers, const Guid& id) {
    const auto offer = std::ranges::find(offers, id, [](const auto& one) { return one->id; });
    return offer == offers.end() ? nullptr : *offer;
}

// Why the player can't have an offer that hasn't come up for him yet; empty when he can.
std::string Objection(Call& call, const List<Shared<Offer>>& offers, const Offer& offer) {
    const DateTime now = call.Now();
    if (offer.isKilled || offer.startDate > now || offer.expiryDate <= now) return "This offer is over";
    const int32_t tier = offer.triggerClass == CarClass::None ? 0 : TierInClass(call, offer.triggerClass);
    // A previous offer that isn't in the list blocks nothing.
    const Shared<Offer> previous = Find(offers, offer.chainPreviousOfferId);
    if ((previous && IsChainBlocked(offer, *previous, call.Item<OfferReceipt>(previous->id).Get(), now)) ||
        !MeetsConditions(offer, OfferCustomer::Of(*call.player.Profile()), tier))
        return "This offer isn't open to you";
    return "";
}

// Builds the receipt without storing it. It lasts beyond the call only once GiveOffer has saved
// it.
Shared<OfferReceipt> NewReceipt(const Call& call, const Shared<Offer>& offer) {
    const auto receipt = Make<OfferReceipt>();
    receipt->offerId = offer->id;
    receipt->triggeredDate = call.Now();
    receipt->offer = offer;
    return receipt;
}

// Opens the offer's crate. One that tracks a car holds it after so many claims at the latest.
Shared<LootCratePrizes> OpenOffersCrate(Call& call, const Offer& offer, Shared<Refunds>& refunds,
                                        Drawn extras) {
    const Guid car = Guid::Parse(offer.pityTimerCarTracked.value_or("")).value_or(Guid());
    if (!car.IsValid() || offer.pityTimerLength < 1)
        return call.OpenCrate(offer.lootCrateId, refunds, extras);

    const auto promise = call.ItemOrNew<CarPromise>(car);
    // With a length of 3 and no luck, the count goes to 1, 2 and 3, and the third claim puts the
    // car among the extras. It has to be >=, because another offer with a greater length may have
    // left a count above this one.
    if (++promise->claims >= offer.pityTimerLength) extras.cars.push_back(car);
    const Shared<LootCratePrizes> opened = call.OpenCrate(offer.lootCrateId, refunds, extras);
    const auto& cars = opened->prizes->userCars;
    // The count starts over also when the crate brought the car by luck before it was due.
    if (std::ranges::any_of(cars, [&](const auto& won) { return won->carId == car; })) promise->claims = 0;
    call.SaveItem(car, *promise);
    return opened;
}

}  // namespace

List<Shared<Offer>> OffersOf(Call& call) {
    const List<Shared<Offer>> offers = PublishedOffers(call.GetTables(), call.Now());
    for (const Shared<OfferReceipt>& receipt : call.Items<OfferReceipt>()) {
        const auto published = std::ranges::find(offers.All(), receipt->offerId, &Offer::id);
        if (published != offers.All().end()) {
            // The receipt's copy takes the published one's place in the list but adopts its
            // current flag, so stopping an offer also reaches players who have a receipt.
            receipt->offer->isKilled = (*published)->isKilled;
            *published = receipt->offer;
        } else if (HasClaimsLeft(*receipt) && !HasExpired(*receipt->offer, receipt.Get(), call.Now())) {
            offers.Add(receipt->offer);
        }
    }
    for (const Shared<Offer>& offer : offers) {
        for (std::optional<std::string>* text : {&offer->name, &offer->description, &offer->optionalText})
            Translate(call, "OfferTexts", *text);
        for (const Shared<OfferImageMetadata>& image : offer->foregroundImage)
            Translate(call, "OfferTexts", image->text);
    }
    return offers;
}

List<Shared<OfferReceipt>> OfferReceiptsOf(Call& call, const List<Shared<Offer>>& offers) {
    const List<Shared<OfferReceipt>> receipts = call.Items<OfferReceipt>();
    std::erase_if(receipts.All(), [&](const auto& receipt) { return !Find(offers, receipt->offerId); });
    return receipts;
}

Shared<OfferReceipt> OfferReceiptFor(Call& call, const Guid& offerId) {
    // A stored receipt is returned without asking whether its offer still runs; RequireClaimable
    // judges that.
    if (const auto stored = call.Item<OfferReceipt>(offerId)) return stored;
    const List<Shared<Offer>> offers = PublishedOffers(call.GetTables(), call.Now());
    const Shared<Offer> offer = Find(offers, offerId);
    call.Require(offer != nullptr, "This offer is over");
    const std::string objection = Objection(call, offers, *offer);
    call.Require(objection.empty(), objection);
    return NewReceipt(call, offer);
}

void RequireClaimable(Call& call, const OfferReceipt& receipt) {
    const Offer& offer = *receipt.offer;
    const Shared<Offer> published = Find(PublishedOffers(call.GetTables(), call.Now()), receipt.offerId);
    // An offer that isn't published any more passes this step, because the receipt still carries
    // its contents.
    call.Require(!published || !published->isKilled, "This offer is over");
    // For a lockbox the end is the moment it opens and not the last chance: one that ends at 12:00
    // is refused at 11:59 and can be claimed from 12:00 on.
    if (offer.type == OfferType::Lockbox)
        call.Require(EndOf(offer, &receipt) <= call.Now(), "This box is still locked");
    else
        call.Require(!HasExpired(offer, &receipt, call.Now()), "This offer is over");
    call.Require(HasClaimsLeft(receipt), "You have claimed this offer already");
}

// The game shows one record of prizes, so everything but the car goes into the crate's when there is one.
Shared<ClaimOfferResponse> GiveOffer(Call& call, const Shared<OfferReceipt>& receipt) {
    const Offer& offer = *receipt->offer;
    const auto response = Make<ClaimOfferResponse>();
    // Raised before saving, so both the stored count and the one in the answer include this claim.
    ++receipt->numTimesClaimed;
    call.SaveItem(receipt->offerId, *receipt);
    response->offerReceipt = receipt;

    Drawn drawn;
    for (const auto& drop : offer.drops) drawn.Add(*drop);
    // Adds to what the drops have brought for the same manufacturer instead of replacing it.
    if (offer.fusionCreditType != Manufacturer::None)
        drawn.fusionCredits[offer.fusionCreditType] += offer.fusionCreditAmount;
    if (offer.lootCrateId.IsValid())
        response->lootCratePrizes = OpenOffersCrate(call, offer, response->refunds, drawn);
    else
        response->gainedPrizes = call.GiveDrawn(drawn, CarReceivedSource::Offer, "offer", response->refunds);
    if (offer.carId.IsValid()) response->userCar = call.GiveCar(offer.carId, CarReceivedSource::Offer);
    response->levelUpPrizes = call.GiveLevels(response->refunds).first;
    response->clubPlayerData = ClubPlayerDataOf(call);
    return response;
}

Shared<OfferReceipt> OfferOfProduct(Call& call, const std::string& productId, bool isPaid) {
    const List<Shared<Offer>> offers = PublishedOffers(call.GetTables(), call.Now());
    const List<Shared<OfferReceipt>> receipts = call.Items<OfferReceipt>();
    // Receipts go first, so an offer that the player has already is sold with the contents it had
    // then. The second loop leaves out offers with a receipt, so one that is used up can't come
    // back as new. isPaid lifts the expiry and the conditions, but not the limit on claims.
    for (const Shared<OfferReceipt>& receipt : receipts)
        if (receipt->offer->iap == productId && HasClaimsLeft(*receipt) &&
            (isPaid || !HasExpired(*receipt->offer, receipt.Get(), call.Now())))
            return receipt;
    for (const Shared<Offer>& offer : offers)
        if (offer->iap == productId && !call.Item<OfferReceipt>(offer->id) &&
            (isPaid || Objection(call, offers, *offer).empty()))
            return NewReceipt(call, offer);
    return nullptr;
}

}  // namespace torvex::backend
