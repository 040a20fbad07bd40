// The offers that the backend publishes, and what the player has done with them. Once a second it finds out which
// offers he may see now; those that are new wait for the hub to show them.
#pragma once

#include "core/events/event_payload.h"
#include "game/base/analytics.h"
#include "game/base/request.h"
#include "game/data/offer_rules.h"
#include "game/data/reward_item_data.h"
#include "game/shop/offers_save_data.h"

namespace torvex::game {

struct ClaimOfferResponse;

// What a claimed offer has brought; the payload of Offers_OfferClaimed. Several claims in one purchase give only the
// rewards.
struct OfferClaim {
    Shared<Offer> offer;
    Shared<OfferReceipt> receipt;
    RewardItemData::Items rewards;
    Shared<Refunds> refunds;
    static constexpr std::tuple kItems{&OfferClaim::offer, &OfferClaim::receipt, &OfferClaim::rewards,
                                       &OfferClaim::refunds};
};

class OffersManager : public EventSubscriber {
    REGISTERED(OffersManager)
public:
    using Offers = List<Shared<Offer>>;
    using Location = Analytics::Offer::Location;
    static constexpr const char* kSaveDataFilePath = "/offerSaveData.dat";

    // ---- what the player may see now. Records are replaced every hour, so compare offers by their id.
    const Offers& AvailableOffers() const {
        return m_availableOffers;
    }  // the highest priority first; none at first
    const Offers& OffersToReveal() const { return m_offersToReveal; }  // the hub takes them from the front
    Shared<Offer> FindAvailable(const Guid& offerId) const;
    Shared<Offer> GetOffer(const Guid& offerId) const;  // any that was ever received
    const OrderedMap<Guid, Shared<Offer>>& AllOffers() const { return m_offers; }
    bool CanCheckOfferAvailability() const { return m_canCheckOfferAvailability; }  // not during a race
    void SetCanCheckOfferAvailability(bool canCheck);

    bool IsTriggering() const { return !m_offersTriggering.empty(); }  // the backend is asked for new ones

    // ---- questions about one offer
    Shared<OfferReceipt> GetOfferReceipt(const Guid& offerId) const;  // none before it came up for the player
    bool IsOfferClaimed(const Guid& offerId) const;
    bool HasOfferStarted(const Shared<Offer>& offer) const;
    bool HasOfferExpired(const Shared<Offer>& offer) const;
    bool CanOfferBeClaimed(const Shared<Offer>& offer) const;
    DateTime GetOfferExpiryDateTime(const Shared<Offer>& offer) const;  // of a lockbox: when it opens
    // Some offers count their claims within each live event; others ignore the event.
    int32_t GetOfferClaimsLeft(const Shared<Offer>& offer, const Guid& eventId) const;
    int32_t GetEventLinkedOfferClaims(const Guid& eventId, const Guid& offerId) const;

    // ---- which ones the player was shown, across runs of the game
    bool IsOfferShown(const Guid& offerId) const { return m_offerSaveData.IsOffersShown(offerId); }
    void AddOfferShown(const Guid& offerId);
    void RemoveOfferShown(const Guid& offerId);
    void DestroyDataFile();  // and forgets everything else about the player

    // ---- claiming (offer_requests.cpp). Offers_OfferClaimed follows.
    void ClaimOffer(const Shared<Offer>& offer, Currency::Type currency, Location location,
                    const Shared<EventBase>& linkedEvent, bool isQuiet);
    void SetLastIAPOfferLocation(Location location) { m_lastIAPOfferLocation = location; }

    void CheckForAvailableOffers();
    void RefreshOffersAndReceipts();
    void OnStart() override;
    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    // ---- what the backend tells
    void ReceiveOffers(const Offers& offers);
    void ReceiveOfferReceipts(const List<Shared<OfferReceipt>>& receipts);
    Shared<OfferReceipt> ReceiveOfferReceipt(const Shared<OfferReceipt>& receipt);
    void ReceiveEventLinkedOffer(const Shared<EventLinkedOfferHistory>& history);

    // ---- availability
    OfferCustomer CurrentCustomer();
    bool IsOfferAvailable(const Offer& offer, const OfferCustomer& customer) const;
    bool CanOfferBeTriggered(const Offer& offer, const OfferCustomer& customer) const;
    bool HasValidContents(const Offer& offer) const;
    bool IsOfferChainBlocked(const Offer& offer) const;
    void AddAvailableOffer(const Shared<Offer>& offer);
    void AddOfferToReveal(const Shared<Offer>& offer);
    void RemoveOffer(const Guid& offerId);
    void SaveShownOffers();

    // ---- requests and claims (offer_requests.cpp)
    void NetworkRequestOffers();
    void NetworkRequestOfferReceipts();
    void TriggerOffer(const Shared<Offer>& offer);
    void OnOfferTriggered(const Shared<Offer>& offer, const Shared<OfferReceipt>& receipt);
    void OnTriggerFailed(const Guid& offerId, int status);
    void OnIAPValidationSucceeded(const Value& payload);
    void ClaimSingleIAPOffer(const Shared<ClaimOfferResponse>& response);
    void ReceiveClaim(const ClaimOfferResponse& response, const Shared<Offer>& offer, Location location);
    // Gives the rewards to show; none when there are none.
    RewardItemData::Items TakeClaim(const ClaimOfferResponse& response, const Shared<Offer>& offer,
                                    Location location);
    void CountClaim(const Shared<Offer>& offer, const Shared<OfferReceipt>& receipt, Location location);

    int32_t m_refreshInterval = 3600;          // seconds
    OrderedMap<Guid, Shared<Offer>> m_offers;  // all since the start of the game
    std::unordered_map<Guid, Shared<OfferReceipt>> m_receipts;
    std::unordered_map<Guid, std::unordered_map<Guid, int32_t>>
        m_eventLinkOfferDictionary;  // event, offer: claims
    bool m_networkOffersReceived = false, m_networkReceiptsReceived = false;

    Offers m_availableOffers, m_offersToReveal = Offers::New();
    std::unordered_set<Guid> m_offersTriggering;  // whose request is open
    std::unordered_map<Guid, int32_t> m_triggerOfferFailCount;
    OffersSaveData m_offerSaveData;
    std::optional<int32_t>
        m_currentDaysLapsed;  // stays for the run: a new login would end the player's absence

    double m_nextOfferRefreshTime = 0, m_nextAvailabilityCheckTime = 0;  // real time; 0 for none
    bool m_canCheckOfferAvailability = false;
    Location m_lastIAPOfferLocation = Location::Unknown;
};

}  // namespace torvex::game
