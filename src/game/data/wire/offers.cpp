/*
 * Binds the shop's offer records to their keys and answers questions about an offer from its own
 * fields: whether it is a mystery gift, whether it costs anything, and whether its drop rates can
 * be shown. The last check combines the loot crate's id with the rules for the foreground images,
 * and logs what is wrong when an offer asks for drop rates but does not meet them.
 */
#include "game/data/wire/offers.h"

#include "core/debug.h"

namespace torvex::game {

DESCRIBE(OfferImageMetadata, Record) {
    KEYS("type", type, "value", value, "value2", value2, "text", text, "isPrimary", isPrimary);
}
DESCRIBE(OfferHeaderImageMetadata, Record) { KEYS("type", type, "value", value); }
DESCRIBE(Offer, Record) {
    KEYS("id", id, "version", version, "name", name, "description", description, "type", type, "maxClaims",
         maxClaims, "softCurrency1Cost", softCurrency1Cost, "hardCurrency1Cost", hardCurrency1Cost,
         "hardCurrency2Cost", hardCurrency2Cost, "bronzeKeyCost", bronzeKeyCost, "silverKeyCost",
         silverKeyCost, "goldKeyCost", goldKeyCost, "resourceKeyCost", resourceKeyCost, "fusionKeyCost",
         fusionKeyCost, "duration", duration, "startDate", startDate, "expiryDate", expiryDate, "priority",
         priority, "isKilled", isKilled, "iap", iap, "lootCrateId", lootCrateId, "carId", carId,
         "triggerClass", triggerClass, "minTriggerTier", minTriggerTier);
    // Carries on the list begun above; the three KEYS calls together cover the fields of Offer.
    KEYS("maxTriggerTier", maxTriggerTier, "minTriggerGold", minTriggerGold, "maxTriggerGold", maxTriggerGold,
         "minTriggerVIPTier", minTriggerVIPTier, "maxTriggerVIPTier", maxTriggerVIPTier,
         "minTriggerDaysLapsed", minTriggerDaysLapsed, "maxTriggerDaysLapsed", maxTriggerDaysLapsed,
         "minTriggerPlayerLevel", minTriggerPlayerLevel, "maxTriggerPlayerLevel", maxTriggerPlayerLevel,
         "placementType", placementType, "backgroundImage", backgroundImage, "isTiledBackground",
         isTiledBackground, "foregroundImage", foregroundImage, "headerImage", headerImage, "optionalText",
         optionalText, "optionalTextBackgroundColor", optionalTextBackgroundColor, "optionalTextColor",
         optionalTextColor, "nameColor", nameColor, "combinedImageLayout", combinedImageLayout,
         "helpshiftPage", helpshiftPage, "fusionCreditType", fusionCreditType, "fusionCreditAmount",
         fusionCreditAmount, "showDropRates", showDropRates, "pityTimerLength", pityTimerLength);
    KEYS("pityTimerLootCrateId", pityTimerLootCrateId, "pityTimerCarTracked", pityTimerCarTracked,
         "chainPreviousOfferId", chainPreviousOfferId, "chainExpiredNextOfferId", chainExpiredNextOfferId,
         "chainPurchasedNextOfferId", chainPurchasedNextOfferId, "maxClaimsPerEvent", maxClaimsPerEvent,
         "drops", drops, "useOtherDrops", useOtherDrops, "massOfferTrigger", massOfferTrigger);
}
DESCRIBE(OfferReceipt, Record) {
    KEYS("offerId", offerId, "numTimesClaimed", numTimesClaimed, "triggeredDate", triggeredDate, "offer",
         offer);
}
DESCRIBE(EventLinkedOfferHistory, Record) {
    KEYS("vantorId", vantorId, "eventId", eventId, "claimedOfferIds", claimedOfferIds);
}

// One GiftBox image is enough, wherever it stands in the list and whether or not it is primary.
// Null entries are skipped, and an empty list gives false.
bool Offer::IsMysteryGift() const {
    return std::any_of(foregroundImage.begin(), foregroundImage.end(), [](const auto& image) {
        return image && image->type == OfferForegroundImageType::GiftBox;
    });
}

bool Offer::HasCost(bool includeIAP) const {
    // A store product counts as a cost just when the caller asks for it, and an empty product text
    // counts as none.
    if (includeIAP && iap && !iap->empty()) return true;
    // The largest cost is above 0 exactly when at least one of them is, so a goldKeyCost of 5
    // among zeros is enough. softCurrency1Cost takes no part. A new kind of price has to be added
    // to this list.
    return std::max({hardCurrency1Cost, hardCurrency2Cost, bronzeKeyCost, silverKeyCost, goldKeyCost,
                     resourceKeyCost, fusionKeyCost}) > 0;
}

bool Offer::IsSetupCorrectlyToShowDropRates() const {
    if (!showDropRates) return false;
    // The first fault found is the one reported: with a bad crate id the images are not looked at.
    // A null fault means that both checks passed.
    const char* fault = !lootCrateId.IsValid() ? "lootCrateId is invalid"
                        : !HasCorrectForegroundImagesForShowingDropRates()
                            ? "foregroundImage is incorrectly set"
                            : nullptr;
    if (fault) Debug::LogError("showDropRates is on for offer {0}, but {1}.", name.value_or(""), fault);
    return !fault;
}

bool Offer::HasCorrectForegroundImagesForShowingDropRates() const {
    using enum OfferForegroundImageType;
    // A list that does not exist passes, but one that exists without images fails at the end, its
    // count being neither 2 nor 1.
    if (!foregroundImage.Exists()) return true;
    const auto shows = [this](OfferForegroundImageType kind) {
        return std::ranges::any_of(foregroundImage,
                                   [kind](const auto& image) { return image && image->type == kind; });
    };
    // Two images must be one car and one loot crate, in either order, and need the combined
    // layout; two cars fail.
    if (foregroundImage.Count() == 2) return combinedImageLayout && shows(Car) && shows(LootCrate);
    // A single image must be of one of these four kinds, so a lone Cash image fails, as do three
    // or more images. Null here is a kind of image; an entry that is a null pointer matches no
    // kind.
    return foregroundImage.Count() == 1 && (shows(Null) || shows(GiftBox) || shows(LootCrate) || shows(Car));
}

}  // namespace torvex::game
