// The offers that the sheets describe, with their dates in the current week. Which of them fit a player is another
// matter.
#pragma once

#include "backend/tables.h"
#include "game/data/wire/offers.h"

namespace torvex::backend {

// Also those that ended this week, since others follow them, and withdrawn ones for some days, so that each game
// hears of it.
List<Shared<game::Offer>> PublishedOffers(const Tables& tables, DateTime now);
// Sold for live events of that kind, before or after the player has entered; none without one.
std::optional<Guid> OfferOfEvent(const Tables& tables, game::LiveEventType kind,
                                 game::OfferPlacementType placement, DateTime now);

}  // namespace torvex::backend
