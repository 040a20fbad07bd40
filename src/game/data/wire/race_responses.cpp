/*
 * Gives the answers to starting, rematching and ending a race their keys, on top of those of
 * BaseResponse.
 */
#include "game/data/wire/race_responses.h"

namespace torvex::game {

DESCRIBE(StartRaceResponse, BaseResponse) {
    KEYS("raceToken", raceToken, "fuel", fuel, "userTier", userTier);
}
DESCRIBE(AdResponse, BaseResponse) { KEYS("rewardedAd", rewardedAd); }
// StartsRace registers nothing itself, so its three members are listed here and in
// StartRaceResponse; rewardedAd comes from AdResponse.
DESCRIBE(RematchAdResponse, AdResponse) { KEYS("raceToken", raceToken, "fuel", fuel, "userTier", userTier); }
DESCRIBE(EndRaceResponse, BaseResponse) {
    KEYS("userTier", userTier, "unlockedTiers", unlockedTiers, "rewardsBreakdown", rewardsBreakdown, "prizes",
         prizes, "refunds", refunds, "lootCratePrizes", lootCratePrizes, "levelUpPrizes", levelUpPrizes);
}

}  // namespace torvex::game
