// When an offer runs and whom it is meant for. The game and the backend ask the same rules.
#pragma once

#include "game/data/wire/offers.h"
#include "game/data/wire/profile.h"

namespace torvex::game {

// An offer that isn't sold in the store costs the first of its prices that is above 0; without one it is free.
struct OfferPrice {
    Currency::Type currency = Currency::Type::None;
    int32_t amount = 0;
};
OfferPrice PriceOf(const Offer& offer);

// What the conditions of an offer are measured by.
struct OfferCustomer {
    int32_t level = 0, gold = 0;
    int32_t vipTier = 0;     // 0 to 4
    int32_t daysLapsed = 0;  // whole days between the last two logins

    static OfferCustomer Of(const TorvexRacingUserAppProfile& profile);
};

// The tier that the player has reached in the offer's class; 0 while the class is locked.
bool MeetsConditions(const Offer& offer, const OfferCustomer& customer, int32_t tierInClass);

// The receipt, here and below, may be none. A personal offer ends its duration after it came up; for a lockbox this
// is when it opens.
DateTime EndOf(const Offer& offer, const OfferReceipt* receipt);
bool HasExpired(const Offer& offer, const OfferReceipt* receipt, DateTime now);

// A chain goes on in two ways: one offer follows when the previous one was claimed, another when it ran out.
bool IsChainBlocked(const Offer& offer, const Offer& previous, const OfferReceipt* previousReceipt,
                    DateTime now);

}  // namespace torvex::game
