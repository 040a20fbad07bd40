// What a screen does when an offer is claimed while it is open: it shows the rewards, and then the offer again if claims
// are left.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/base/analytics.h"
#include "game/data/events/live_event.h"

namespace torvex::game {

// The payload of Offers_OfferClaimed. False when there is nothing to show; a wrong payload is logged with the screen's
// name.
bool ShowOfferRewards(const Value& payload, const char* screen, Analytics::Offer::Location location,
                      const Shared<EventBase>& linkedEvent = nullptr);

// True when the closed popup had the rewards of an offer that opens again now.
bool ReopenOffer(const Ref<VantorScreenBase>& closedPopup);

}  // namespace torvex::game
