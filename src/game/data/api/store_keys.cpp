/*
 * Lists the members of StoreCreditResponse as keys, with the headers of wire types that they point
 * to.
 */
#include "game/data/api/store.h"

#include "game/data/events/smash_event.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/user_car.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

DESCRIBE(StoreCreditResponse, BaseResponse) {
    MEMBER_KEYS(userCars, fuel, userTier, battlePassPlayerData, claimOfferResponse, raceToken,
                smashPlayerData);
}

}  // namespace torvex::game
