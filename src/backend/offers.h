// The shop offers of one player: which he may have, and what a claim gives.
#pragma once

#include "backend/call.h"
#include "game/data/api/offers.h"

namespace torvex::backend {

// All that are published, and those of earlier weeks that he can still claim. One with a receipt is as it was then, since
// a claim gives and costs just that.
List<Shared<game::Offer>> OffersOf(Call& call);
List<Shared<game::OfferReceipt>> OfferReceiptsOf(Call& call, const List<Shared<game::Offer>>& offers);
// The stored one, or a new one for a running offer that is meant for this player; else a refusal.
Shared<game::OfferReceipt> OfferReceiptFor(Call& call, const Guid& offerId);
// Refuses what is over, locked or used up. Claims within a live event need that event.
void RequireClaimable(Call& call, const game::OfferReceipt& receipt);
// Counts the claim and gives the contents; paying is the caller's affair.
Shared<game::ClaimOfferResponse> GiveOffer(Call& call, const Shared<game::OfferReceipt>& receipt);

// The offer that sells a store's product to this player; none when he can't have it. One that is paid already he gets
// even if it has ended meanwhile.
Shared<game::OfferReceipt> OfferOfProduct(Call& call, const std::string& productId, bool isPaid);

}  // namespace torvex::backend
