// What the shop offers this player, for how long and to whom. Member names are the keys.
#pragma once

#include "game/data/events/live_event.h"

namespace torvex::game {

// clang-format off
ENUM(OfferType, int32_t, SetDates, Lockbox, PersonalizedSetDates)
ENUM(OfferPlacementType, int32_t, Standard, StarterOffer, StarterLockbox, PreEventEntry, EventUpsell, StandardLockbox,
     CarStoreUpsell, TierUnlock, Global)
ENUM(OfferForegroundImageType, int32_t, Null, Car, LootCrate, Cash, Gold, Customisation, Keys, FusionCredits, GiftBox,
     Augment, Resource, CustomisationCredits)
ENUM(OfferHeaderImageType, int32_t, Null, CarBadge, Tier)
// clang-format on

// One of the things that the offer's picture shows; its kind says what the texts name.
struct OfferImageMetadata : Record {
    REGISTERED(OfferImageMetadata)
public:
    OfferForegroundImageType type = OfferForegroundImageType::Null;
    std::optional<std::string> value, value2, text;
    bool isPrimary = false;
};

struct OfferHeaderImageMetadata : Record {
    REGISTERED(OfferHeaderImageMetadata)
public:
    OfferHeaderImageType type = OfferHeaderImageType::Null;
    std::optional<std::string> value;
};

struct Offer : Record {
    REGISTERED(Offer)
public:
    Guid id;
    int32_t version = 0;
    std::optional<std::string> name, description;
    OfferType type = OfferType::SetDates;
    int32_t maxClaims = 0;  // below 1: no limit over all

    // ---- price
    int32_t softCurrency1Cost = 0, hardCurrency1Cost = 0, hardCurrency2Cost = 0;  // -, gold, cash
    int32_t bronzeKeyCost = 0, silverKeyCost = 0, goldKeyCost = 0, resourceKeyCost = 0, fusionKeyCost = 0;

    // ---- when
    int32_t duration = 0;  // minutes, from when it came up for the player
    DateTime startDate, expiryDate;
    int32_t priority = 0;
    bool isKilled = false;

    // ---- what
    std::optional<std::string> iap;  // the store's product
    Guid lootCrateId, carId;

    // ---- for whom; 0 asks for nothing
    CarClass triggerClass = CarClass::None;
    int32_t minTriggerTier = 0, maxTriggerTier = 0, minTriggerGold = 0, maxTriggerGold = 0;
    int32_t minTriggerVIPTier = 0, maxTriggerVIPTier = 0, minTriggerDaysLapsed = 0, maxTriggerDaysLapsed = 0;
    int32_t minTriggerPlayerLevel = 0, maxTriggerPlayerLevel = 0;

    // ---- how it looks
    OfferPlacementType placementType = OfferPlacementType::Standard;
    std::optional<std::string> backgroundImage;
    bool isTiledBackground = false;
    List<Shared<OfferImageMetadata>> foregroundImage;
    Shared<OfferHeaderImageMetadata> headerImage;
    std::optional<std::string> optionalText;
    Shared<ColorDto> optionalTextBackgroundColor, optionalTextColor, nameColor;
    bool combinedImageLayout = false;
    std::optional<std::string> helpshiftPage;

    // ---- more of what
    Manufacturer fusionCreditType = Manufacturer::None;
    int32_t fusionCreditAmount = 0;
    bool showDropRates = false;
    int32_t pityTimerLength = 0;
    std::optional<std::string> pityTimerLootCrateId, pityTimerCarTracked;
    Guid chainPreviousOfferId, chainExpiredNextOfferId, chainPurchasedNextOfferId;
    int32_t maxClaimsPerEvent = 0;
    List<Shared<LiveEventReward>> drops;
    bool useOtherDrops = false, massOfferTrigger = false;

    Guid offerGUID() const { return id; }
    Guid lootCrateGUID() const { return lootCrateId; }
    Guid carGUID() const { return carId; }
    bool IsMysteryGift() const;
    bool HasCost(bool includeIAP) const;
    bool IsSetupCorrectlyToShowDropRates() const;  // logs an error when it asks for them and can't show them
    bool HasCorrectForegroundImagesForShowingDropRates() const;
};

struct OfferReceipt : Record {
    REGISTERED(OfferReceipt)
public:
    Guid offerId;
    int32_t numTimesClaimed = 0;  // 0: it only came up
    std::optional<DateTime> triggeredDate;
    Shared<Offer> offer;  // as it was then

    Guid offerGUID() const { return offerId; }
};

struct EventLinkedOfferHistory : Record {
    REGISTERED(EventLinkedOfferHistory)
public:
    Guid vantorId, eventId;
    List<Guid> claimedOfferIds;  // once for each claim
};

}  // namespace torvex::game
