// What the offers manager asks the backend, and what a claim brings, whether it was paid here or in the store.
#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/base/level_up_rewards.h"
#include "game/data/api/offers.h"
#include "game/data/api/store.h"
#include "game/data/wire/prizes.h"
#include "game/data/wire/user_car.h"
#include "game/data/wire/user_tier.h"
#include "game/player/payloads.h"
#include "game/player/season_goals.h"
#include "game/shop/offers_manager.h"

namespace torvex::game {
namespace {

// Counts rejections of one offer, not of all offers together.
constexpr int32_t kTriggerFailuresBeforeRefresh = 3;

Analytics::CurrencyContextCategory CategoryOf(OfferPlacementType placement) {
    using enum Analytics::CurrencyContextCategory;
    switch (placement) {
        case OfferPlacementType::StarterOffer: return OfferStarterOffer;
        case OfferPlacementType::StarterLockbox: return OfferStarterLockBox;
        case OfferPlacementType::StandardLockbox: return OfferStandardLockedBox;
        default: return OfferStandardOffer;
    }
}

// The sources are tried in order and never merged: crate prizes win over fusion credits, and those
// over gainedPrizes. The result is null if the last is reached and is null too.
Shared<Prizes> PrizesOf(const ClaimOfferResponse& response) {
    if (response.lootCratePrizes && response.lootCratePrizes->prizes) return response.lootCratePrizes->prizes;
    if (!response.fusionCredits.Exists()) return response.gainedPrizes;
    // Bare credits are wrapped in a Prizes record, so TakeClaim can broadcast them and turn them
    // into rewards like any others.
    const auto prizes = Make<Prizes>();
    prizes->manufacturerFusionCredits = response.fusionCredits;
    return prizes;
}

}  // namespace

// ---------------------------------------------------------------- refreshing

void OffersManager::NetworkRequestOffers() {
    Request(Api::ActiveOffers, kQuiet).OnSuccess(this, [this](ActiveOffersResponse& response) {
        ReceiveOffers(response.offers);
    });
}

void OffersManager::NetworkRequestOfferReceipts() {
    Request(Api::OfferReceipts, kQuiet).OnSuccess(this, [this](OfferReceiptsResponse& response) {
        ReceiveOfferReceipts(response.offerReceipts);
    });
}

// ---------------------------------------------------------------- an offer comes up for the player

// One with dates of its own needs no receipt until it is claimed.
void OffersManager::TriggerOffer(const Shared<Offer>& offer) {
    // The receipt in the payload is null here, so listeners must not count on one.
    if (offer->type == OfferType::SetDates)
        return EventRouter::Route(GameEventCode::Offers_OfferTriggered,
                                  List<Value>{offer, Shared<OfferReceipt>()});
    // The set holds the ids whose request is still open. The availability check runs about once a
    // second and finds the offer without a receipt each time, so without this it would send the
    // same trigger again and again.
    if (!m_offersTriggering.insert(offer->id).second) return;
    Request(Api::TriggerOffer, {offer->id}, kQuiet)
        .OnSuccess(this,
                   [this, offer](TriggerOfferResponse& response) {
                       if (response.offerReceipt) OnOfferTriggered(offer, response.offerReceipt);
                   })
        .OnFailure(this, [this, id = offer->id](const RequestFailure& failure) {
            OnTriggerFailed(id, failure.status);
        });
}

// A refresh may have replaced the record meanwhile, or brought the receipt first.
void OffersManager::OnOfferTriggered(const Shared<Offer>& triggered, const Shared<OfferReceipt>& receipt) {
    // From here on the stored record is used if there is one, so the lists don't get the older
    // copy that the request was sent with.
    const Shared<Offer> renewed = GetOffer(triggered->id), offer = renewed ? renewed : triggered;
    m_offersTriggering.erase(offer->id);
    m_triggerOfferFailCount.erase(offer->id);
    // Stored before the event goes out, so a listener that calls GetOfferReceipt finds it.
    ReceiveOfferReceipt(receipt);
    // If a refresh brought the receipt first, a check may have listed the offer already;
    // AddAvailableOffer doesn't look for duplicates itself.
    if (!FindAvailable(offer->id)) AddAvailableOffer(offer);
    AddOfferToReveal(offer);
    EventRouter::Route(GameEventCode::Offers_OfferTriggered, List<Value>{offer, receipt});
}

// The next check tries again. The backend may know better by now what it offers.
void OffersManager::OnTriggerFailed(const Guid& offerId, int status) {
    m_offersTriggering.erase(offerId);
    // Only statuses from 400 to 499 count, since the increment comes after the range test. After
    // 404, 500, 404, 404 the count is 3 and the refresh becomes due at the next update. A
    // successful trigger clears the count.
    if (status >= 400 && status < 500 && ++m_triggerOfferFailCount[offerId] >= kTriggerFailuresBeforeRefresh)
        m_nextOfferRefreshTime = Clock::RealTime();
}

// ---------------------------------------------------------------- claims

void OffersManager::ClaimOffer(const Shared<Offer>& offer, Currency::Type currency, Location location,
                               const Shared<EventBase>& linkedEvent, bool isQuiet) {
    using enum GoalTypeEnum;
    if (!offer) return;
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Offer, CategoryOf(offer->placementType),
                                  offer->name.value_or(""), offer->id.ToString());
    ClaimOfferRequest request{.offerId = offer->id,
                              .haveGoalsProgressed = IsGoalTypeActive({Earn, Hold, AttainCar, Spend})};
    if (offer->HasCost(false)) request.currencyType = Currency::GetCurrencyServerName(currency);
    // The event is named only for offers with a limit per event; for others the request leaves it
    // out even when the caller passed one.
    if (linkedEvent && offer->maxClaimsPerEvent > 0) {
        request.eventId = linkedEvent->id;
        request.eventType = linkedEvent->eventType;
    }
    // The handler keeps the offer and location of the call, so the answer is booked correctly even
    // if the offer has left the lists meanwhile.
    Request(Api::ClaimOffer, request, isQuiet)
        .OnSuccess(this, [this, offer, location](ClaimOfferResponse& response) {
            ReceiveClaim(response, offer, location);
        });
}

// The store's answer can hold one claim under its own key, a list of claims, or both. Each is
// handled in turn, and a payload that can't be read ends the method.
void OffersManager::OnIAPValidationSucceeded(const Value& payload) {
    const JsonObject response = StorePurchaseResponse(payload, "OffersManager");
    if (!response.Exists()) return;
    ClaimSingleIAPOffer(Game::NetworkDeserializeObject<ClaimOfferResponse>(response, "claimOfferResponse"));

    // A missing key and a value that is not a list both give null here.
    const List<Value> claims = response.Contains("claimOfferResponses")
                                   ? response["claimOfferResponses"].If<List<Value>>().value_or(nullptr)
                                   : nullptr;
    // A lone entry takes the single route, whose event also carries the offer, receipt and
    // refunds. The joined event below has only rewards.
    if (claims.Count() == 1)
        return ClaimSingleIAPOffer(Game::NetworkDeserializeObject<ClaimOfferResponse>(claims[0]));

    // Several claims are booked one by one but announced once, with all their rewards in one list,
    // so listeners get one event for one payment.
    const auto rewards = RewardItemData::Items::New();
    for (const Value& entry : claims) {
        const auto claim = Game::NetworkDeserializeObject<ClaimOfferResponse>(entry);
        // An entry without a receipt can't be tied to an offer and is passed over; the rest still
        // count.
        if (!claim || !claim->offerReceipt) continue;
        for (const auto& reward :
             TakeClaim(*claim, GetOffer(claim->offerReceipt->offerId), m_lastIAPOfferLocation))
            rewards.Add(reward);
    }
    if (!rewards.IsEmpty())
        EventRouter::Route(GameEventCode::Offers_OfferClaimed, ToPayload(OfferClaim{.rewards = rewards}));
}

void OffersManager::ClaimSingleIAPOffer(const Shared<ClaimOfferResponse>& response) {
    if (!response || !response->offerReceipt) return;
    const Shared<Offer> offer =
        GetOffer(response->offerReceipt->offerId);  // none if it ended before the payment
    // When the offer is no longer stored, the copy inside the receipt stands in for it.
    ReceiveClaim(*response, offer ? offer : response->offerReceipt->offer, m_lastIAPOfferLocation);
}

void OffersManager::ReceiveClaim(const ClaimOfferResponse& response, const Shared<Offer>& offer,
                                 Location location) {
    const RewardItemData::Items rewards = TakeClaim(response, offer, location);
    // Without a receipt the prizes are still handed out by TakeClaim, but nobody hears of a claim.
    if (response.offerReceipt)
        EventRouter::Route(GameEventCode::Offers_OfferClaimed,
                           ToPayload(OfferClaim{offer, response.offerReceipt, rewards, response.refunds}));
}

// Passes each part of the answer on as its own event, then counts the claim and returns the
// rewards to show. It doesn't send the claimed event itself, which lets the store's route join
// several claims into one.
RewardItemData::Items OffersManager::TakeClaim(const ClaimOfferResponse& response, const Shared<Offer>& offer,
                                               Location location) {
    const Shared<Prizes> prizes = PrizesOf(response);
    if (response.levelUpPrizes) response.levelUpPrizes->BroadcastNetworkReceivedEvents();
    QueueLevelUpRewards(response.levelUpPrizes, nullptr);
    if (response.unlockedTiers.Exists())
        EventRouter::Route(GameEventCode::Network_ReceivedUnlockedUserTiers, response.unlockedTiers);
    if (response.userCar) EventRouter::Route(GameEventCode::Network_ReceivedUserCar, response.userCar);
    if (prizes) prizes->BroadcastNetworkReceivedEvents();
    if (response.eventLinkedOfferHistory)
        EventRouter::Route(GameEventCode::Network_ReceivedEventLinkedOffer, response.eventLinkedOfferHistory);
    if (response.offerReceipt) CountClaim(offer, response.offerReceipt, location);

    // Null, not an empty list, when the claim brought neither prizes nor a car.
    if (!prizes && !response.userCar) return nullptr;
    const RewardItemData::Items rewards = RewardItemData::GetRewardsDataList(prizes, response.refunds);
    // The car comes beside the prizes in the answer, so the conversion above doesn't include it
    // and its card is added last.
    if (response.userCar) rewards.Add(Make<RewardItemData>(RewardType::Car, response.userCar->userCarId));
    return rewards;
}

// After the last claim, the offer is gone before anybody hears of the claim.
void OffersManager::CountClaim(const Shared<Offer>& offer, const Shared<OfferReceipt>& receipt,
                               Location location) {
    // Must come before the new receipt is stored: analytics gets the receipt as it was before this
    // claim, or null on the first one.
    if (offer) Analytics::Offer::Purchased(offer, GetOfferReceipt(offer->id), location);
    ReceiveOfferReceipt(receipt);
    // A limit below 1 means no limit. With a limit of 3, the offer stays after the second claim
    // and goes after the third.
    if (!offer || offer->maxClaims < 1 || receipt->numTimesClaimed != offer->maxClaims) return;
    RemoveOffer(offer->id);
    // RemoveOffer changes the record of shown offers only in memory, so it is written out here.
    SaveShownOffers();
    EventRouter::Route(GameEventCode::Offers_OfferExpired, offer);
}

}  // namespace torvex::game
