/*
 * Decides what an offer costs, whom it suits and when it is over. OfferCustomer::Of boils a
 * profile down to a few numbers, which MeetsConditions holds against the offer's bounds. EndOf
 * works out the end from the offer and its receipt, HasExpired compares it with the time passed
 * in, and IsChainBlocked uses that answer for the previous offer in a chain. Nothing here keeps
 * state or reads a clock.
 */
#include "game/data/offer_rules.h"

#include "core/time_text.h"

namespace torvex::game {
namespace {

// Bounds below 1 ask for nothing.
bool IsWithin(int32_t value, int32_t least, int32_t most) {
    // With least 5 and most 0, 5 and everything above pass. A most of 0 therefore can't limit a
    // value to 0.
    return (least < 1 || value >= least) && (most < 1 || value <= most);
}

int32_t VIPTierOf(const TorvexRacingUserAppProfile& profile) {
    using enum TorvexRacingUserAppProfileFlags;
    int32_t tier = 4;
    // The flags run from the highest down in step with tier, so the best one wins: with VIP3 and
    // VIP1 set the result is 3.
    for (const TorvexRacingUserAppProfileFlags flag : {VIP4, VIP3, VIP2, VIP1}) {
        if (profile.hasFlagSet(static_cast<int32_t>(flag))) return tier;
        --tier;
    }
    return 0;
}

// 0 unless both dates can be read.
int32_t DaysLapsedOf(const TorvexRacingUserAppProfile& profile) {
    const auto last = TryParseIso8601Milli(profile.lastLoginDate.value_or("")),
               previous = TryParseIso8601Milli(profile.previousLoginDate.value_or(""));
    // The division drops the part of a day: 47 hours between the logins count as 1.
    return last && previous ? static_cast<int32_t>((*last - *previous).Ticks() / SingleDay.Ticks()) : 0;
}

}  // namespace

OfferPrice PriceOf(const Offer& offer) {
    using enum Currency::Type;
    // The order decides when several prices are set: with no gold, 500 cash and 2 bronze keys the
    // price is 500 cash.
    for (const OfferPrice& price : {OfferPrice{Gold, offer.hardCurrency1Cost},
                                    {Cash, offer.hardCurrency2Cost},
                                    {BronzeKey, offer.bronzeKeyCost},
                                    {SilverKey, offer.silverKeyCost},
                                    {GoldKey, offer.goldKeyCost},
                                    {ResourceKey, offer.resourceKeyCost},
                                    {FusionKey, offer.fusionKeyCost}})
        if (price.amount > 0) return price;
    return {};
}

OfferCustomer OfferCustomer::Of(const TorvexRacingUserAppProfile& profile) {
    return {profile.level, profile.gold(), VIPTierOf(profile), DaysLapsedOf(profile)};
}

bool MeetsConditions(const Offer& offer, const OfferCustomer& customer, int32_t tierInClass) {
    // The test for a tier below 1 is needed on its own, since IsWithin lets 0 pass when the offer
    // sets no tier bounds. Without a trigger class the tier doesn't matter.
    if (offer.triggerClass != CarClass::None &&
        (tierInClass < 1 || !IsWithin(tierInClass, offer.minTriggerTier, offer.maxTriggerTier)))
        return false;
    return IsWithin(customer.level, offer.minTriggerPlayerLevel, offer.maxTriggerPlayerLevel) &&
           IsWithin(customer.gold, offer.minTriggerGold, offer.maxTriggerGold) &&
           IsWithin(customer.vipTier, offer.minTriggerVIPTier, offer.maxTriggerVIPTier) &&
           IsWithin(customer.daysLapsed, offer.minTriggerDaysLapsed, offer.maxTriggerDaysLapsed);
}

DateTime EndOf(const Offer& offer, const OfferReceipt* receipt) {
    if (offer.type == OfferType::SetDates || !receipt || !receipt->triggeredDate) return offer.expiryDate;
    const Offer& terms = receipt->offer ? *receipt->offer : offer;  // as they were when it came up
    // The duration is in minutes: 90 gives 5400 seconds.
    return receipt->triggeredDate->AddSeconds(terms.duration * 60.0);
}

bool HasExpired(const Offer& offer, const OfferReceipt* receipt, DateTime now) {
    // A box that has come up stays until the next one does. Those of the week begin with it.
    if (offer.type == OfferType::Lockbox)
        return offer.expiryDate <= now &&
               (!receipt || offer.startDate + Duration(7 * SingleDay.Ticks()) <= now);
    return EndOf(offer, receipt) <= now;
}

bool IsChainBlocked(const Offer& offer, const Offer& previous, const OfferReceipt* previousReceipt,
                    DateTime now) {
    const bool isClaimed = previousReceipt && previousReceipt->numTimesClaimed > 0;
    // This test comes first, so if both links name the same offer, it waits for the previous one
    // to run out unclaimed. An offer that neither link names is not blocked.
    if (previous.chainExpiredNextOfferId == offer.id)
        return isClaimed || !HasExpired(previous, previousReceipt, now);
    return previous.chainPurchasedNextOfferId == offer.id && !isClaimed;
}

}  // namespace torvex::game
