#include "ui/offers/offer_claims.h"

#include "game/base/game.h"
#include "game/data/wire/prizes.h"
#include "game/popups/hub_popup_data.h"
#include "game/shop/offers_manager.h"
#include "ui/rewards/rewards_popups.h"

namespace torvex::game {

bool ShowOfferRewards(const Value& claim, const char* screen, Analytics::Offer::Location location,
                      const Shared<EventBase>& linkedEvent) {
    const List<Value> parts = claim.If<List<Value>>().value_or(nullptr);
    if (parts.Count() != 4) {
        Debug::LogError("{0}:OnOfferClaimed - expected an offer, its receipt, rewards and refunds.", screen);
        return false;
    }
    const auto rewards = parts[2].If<RewardItemData::Items>().value_or(nullptr);
    if (!rewards.Exists()) return false;

    Game::Get()->AddPendingCarsFromRewards(PendingCarsToReveal::PrizeCars, rewards);
    const auto data = Make<RewardsPopupData>();
    data->m_rewards = rewards;
    data->m_refunds = parts[3].If<Shared<Refunds>>().value_or(nullptr);
    data->m_sourceOffer = parts[0].If<Shared<Offer>>().value_or(nullptr);
    data->m_sourceOfferReceipt = parts[1].If<Shared<OfferReceipt>>().value_or(nullptr);
    data->m_sourceOfferLocation = location;
    data->m_sourceOfferLinkedEvent = linkedEvent;
    Navigation::OpenPopup(PopupNames::RewardsPopup, data);
    return true;
}

bool ReopenOffer(const Ref<VantorScreenBase>& closedPopup) {
    const auto rewards = closedPopup.As<RewardsPopup>();
    const Shared<RewardsPopupData> data = rewards ? rewards->Contents() : nullptr;
    if (!data || !data->m_sourceOffer) return false;
    const Shared<EventBase>& event = data->m_sourceOfferLinkedEvent;
    if (Game::OffersManager()->GetOfferClaimsLeft(data->m_sourceOffer, event ? event->id : Guid()) < 1)
        return false;
    Navigation::OpenPopup(PopupNames::OfferPopup,
                          Make<OfferPopupData>(data->m_sourceOffer, data->m_sourceOfferLocation, event));
    return true;
}

}  // namespace torvex::game
