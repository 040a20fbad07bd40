/*
 * Pairs the members of the prize, refund, crate and race breakdown records with their keys, and
 * turns a filled Prizes into events. BroadcastNetworkReceivedEvents reads the record without
 * changing it, so a second call sends the same events again. Gold, cash, xp, keys and
 * customisation credits have keys here but cause no event.
 */
#include "game/data/wire/prizes.h"
#include "core/events/event_router.h"
#include "core/events/game_event_codes.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

DESCRIBE(Prizes, Record) {
    KEYS("userCars", userCars, "userAugments", userAugments, "userResources", userResources, "gold", gold,
         "cash", cash, "xp", xp, "bronzeKeys", bronzeKeys, "silverKeys", silverKeys, "goldKeys", goldKeys,
         "resourceKeys", resourceKeys, "fusionKeys", fusionKeys, "customisationCredits", customisationCredits,
         "clubPoints", clubPoints, "unequippedCustomisations", unequippedCustomisations, "fusionCredits",
         fusionCredits, "manufacturerFusionCredits", manufacturerFusionCredits);
}
DESCRIBE(Refunds, Record) { KEYS("userResources", userResources); }
DESCRIBE(LootCratePrizes, Record) { KEYS("id", id, "prizes", prizes); }
DESCRIBE(RaceEventRewardBreakdown, Record) {
    KEYS("goldForWin", goldForWin, "cashForWin", cashForWin, "xpForWin", xpForWin, "gold", gold, "cash", cash,
         "xp", xp, "clubPoints", clubPoints, "levels", levels, "xpForPoints", xpForPoints, "cashForPoints",
         cashForPoints);
}

void Prizes::BroadcastNetworkReceivedEvents() const {
    using Code = GameEventCode;
    if (clubPoints > 0) EventRouter::Route(ClubEventCode::Network_ReceivedUserClubPointsPrize, clubPoints);
    for (const auto& car : userCars) EventRouter::Route(Code::Network_ReceivedUserCar, car);
    for (const auto& augment : userAugments) EventRouter::Route(Code::Network_ReceivedUserAugment, augment);
    // A resource entry also holds what the player now has, so its presence alone proves no prize:
    // null entries and those with an addedAmount of 0 or less are skipped.
    for (const auto& resource : userResources)
        if (resource && resource->addedAmount > 0)
            EventRouter::Route(Code::Network_ReceivedUserResource, resource);
    // Goes out as one event with the whole list, unlike cars and augments, which get one event
    // apiece.
    if (!unequippedCustomisations.IsEmpty())
        EventRouter::Route(Code::Network_ReceivedUnequippedCustomisations, unequippedCustomisations);
    // Just one of the two lists is sent, never both: with two entries in fusionCredits and one in
    // manufacturerFusionCredits, a single event goes out.
    for (const auto& credits :
         UsesManufacturerFusionCreditsArray() ? manufacturerFusionCredits : fusionCredits)
        EventRouter::Route(Code::Network_ReceivedManufacturerFusionCreditPrize, credits);
}

}  // namespace torvex::game
