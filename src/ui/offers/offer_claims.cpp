/*
 * Opens the rewards popup for a claimed offer, and brings the offer back after that popup if it
 * can be claimed again. The popup's data carries the offer, its location and its event from the
 * first step to the second.
 */
#include "ui/offers/offer_claims.h"

#include "game/base/game.h"
#include "game/data/wire/prizes.h"
#include "game/popups/hub_popup_data.h"
#include "game/shop/offers_manager.h"
#include "ui/rewards/rewards_popups.h"

namespace torvex::game {

bool ShowOfferRewards(const Value& payload, const char* screen, Analytics::Offer::Location location,
                      const Shared<EventBase>& linkedEvent) {
    const auto claim = FromPayload<OfferClaim>(payload, screen);
    // False tells the caller that nothing was opened: there was no claim in the payload, or no
    // rewards in the claim.
    if (!claim || !claim->rewards.Exists()) return false;

    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, claim->rewards);
    const auto data = Make<RewardsPopupData>();
    data->m_rewards = claim->rewards;
    data->m_refunds = claim->refunds;
    data->m_sourceOffer = claim->offer;
    data->m_sourceOfferReceipt = claim->receipt;
    data->m_sourceOfferLocation = location;
    data->m_sourceOfferLinkedEvent = linkedEvent;
    Navigation::OpenPopup(PopupNames::RewardsPopup, data);
    return true;
}

bool ReopenOffer(const Ref<VantorScreenBase>& closedPopup) {
    const auto rewards = closedPopup.As<RewardsPopup>();
    const Shared<RewardsPopupData> data = rewards ? rewards->Contents() : nullptr;
    // Other closed popups, and rewards that came from no offer, end here.
    if (!data || !data->m_sourceOffer) return false;
    const Shared<EventBase>& event = data->m_sourceOfferLinkedEvent;
    // An offer without an event is counted under a default Guid.
    if (Game::OffersManager()->GetOfferClaimsLeft(data->m_sourceOffer, event ? event->id : Guid()) < 1)
        return false;
    Navigation::OpenPopup(PopupNames::OfferPopup,
                          Make<OfferPopupData>(data->m_sourceOffer, data->m_sourceOfferLocation, event));
    return true;
}

}  // namespace torvex::game
