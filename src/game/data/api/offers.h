// Shop offers, and the fuel and money that rewarded adverts pay.
#pragma once

#include "game/data/api/endpoint.h"
#include "game/data/wire/rewarded_ads.h"

namespace torvex::game {

struct TriggerOfferRequest {
    REGISTERED_VALUE(TriggerOfferRequest)
    Guid offerId;
};

struct ClaimOfferRequest {
    REGISTERED_VALUE(ClaimOfferRequest)
    std::optional<std::string> currencyType;  // only for an offer that costs money or keys
    Guid offerId;
    // Only for an offer whose claims are counted within a live event.
    std::optional<Guid> eventId;
    std::optional<LiveEventType> eventType;
    bool haveGoalsProgressed = false;
};

inline constexpr int32_t kFuelPerAdvert = 3;  // pips; what the popups promise and the backend pays

// None for a tier without one.
inline Shared<LadderRewardedAdGameConfig> CashLadderOf(const AdConfig& config, int32_t tier) {
    for (const auto& [ladderTier, ladder] : config.gameConfig)
        if (ladderTier == tier) return ladder;
    return nullptr;
}

struct AdRewardRequest {
    REGISTERED_VALUE(AdRewardRequest)
    bool haveGoalsProgressed = false;
};

struct AdTypeRequest {
    REGISTERED_VALUE(AdTypeRequest)
    std::string adType;  // the reward's name in lower case
};

struct ActiveOffersResponse : BaseResponse {
    REGISTERED(ActiveOffersResponse)
public:
    List<Shared<Offer>> offers;
};

struct OfferReceiptsResponse : BaseResponse {
    REGISTERED(OfferReceiptsResponse)
public:
    List<Shared<OfferReceipt>> offerReceipts;
};

struct TriggerOfferResponse : BaseResponse {
    REGISTERED(TriggerOfferResponse)
public:
    Shared<OfferReceipt> offerReceipt;
};

// The offer's prizes are the crate's if it has any, else the fusion credits if present, else gainedPrizes.
struct ClaimOfferResponse : BaseResponse {
    REGISTERED(ClaimOfferResponse)
public:
    Shared<LootCratePrizes> lootCratePrizes;
    Shared<Refunds> refunds;
    Shared<OfferReceipt> offerReceipt;
    Shared<UserCar> userCar;
    List<Shared<ManufacturerFusionCredits>> fusionCredits;
    Shared<EventLinkedOfferHistory> eventLinkedOfferHistory;
    List<Shared<UserTier>> unlockedTiers;
    Shared<Prizes> gainedPrizes, levelUpPrizes;
    Shared<ClubPlayerDataObject> clubPlayerData;
};

struct AdFuelResponse : AdResponse {
    REGISTERED(AdFuelResponse)
public:
    Shared<Fuel> fuel;
};

struct AdGoldResponse : AdResponse {
    REGISTERED(AdGoldResponse)
public:
    int32_t gold = 0;
};

struct AdLadderResponse : AdResponse {
    REGISTERED(AdLadderResponse)
public:
    int32_t rewardAmount = 0;  // cash; shown unless there is a crate
    Shared<LootCratePrizes> lootCratePrizes;
    Shared<Refunds> refunds;
};

struct AdCashResponse : AdLadderResponse {
    REGISTERED(AdCashResponse)
public:
    int32_t cash = 0;
};

namespace Api {

inline const Endpoint<NoRequest, ActiveOffersResponse> ActiveOffers{Method::Get, "api/user/activeoffers"};
inline const Endpoint<NoRequest, OfferReceiptsResponse> OfferReceipts{Method::Get, "api/user/offerreceipts"};
inline const Endpoint<TriggerOfferRequest, TriggerOfferResponse> TriggerOffer{Method::Post,
                                                                              "api/user/triggeroffer"};
inline const Endpoint<ClaimOfferRequest, ClaimOfferResponse> ClaimOffer{Method::Post, "api/game/claimoffer"};
inline const Endpoint<AdRewardRequest, AdFuelResponse> FuelForAd{RewardedAdType{"fuel"}, kIsKept};
inline const Endpoint<AdRewardRequest, AdGoldResponse> GoldForAd{RewardedAdType{"gold"}, kIsKept};
inline const Endpoint<AdRewardRequest, AdCashResponse> CashForAd{RewardedAdType{"cash"}, kIsKept};

inline const Endpoint<AdTypeRequest, AdResponse> DebugRemoveAdCooldown{
    Method::Post, "debug/api/user/rewardedad/removecooldown"};
inline const Endpoint<AdTypeRequest, AdResponse> DebugResetAdCapPeriod{
    Method::Post, "debug/api/user/rewardedad/resetcapperiod"};

}  // namespace Api
}  // namespace torvex::game
