/*
 * Sets the keys of the large sync answer and of the smaller ones that refresh parts of it. The
 * classes build on each other: SyncResponse takes the event keys from SyncEventsResponse, which in
 * turn takes the profile, pass changes and content version from BaseResponse. A member without a
 * key in these lists has no place in the data, so a new one must be added both in the header and
 * here.
 */
#include "game/data/wire/sync_response.h"

#include "game/data/wire/user_car.h"

namespace torvex::game {

DESCRIBE(SyncEventsResponse, BaseResponse) {
    KEYS("ladderEvents", ladderEvents, "ladderPlayerData", ladderPlayerData, "pvgEvents", pvgEvents,
         "pvgPlayerData", pvgPlayerData, "smashEvents", smashEvents, "smashPlayerData", smashPlayerData,
         "milestoneEvents", milestoneEvents, "milestonePlayerData", milestonePlayerData, "clubSeason",
         clubSeason, "clubSeasonRewards", clubSeasonRewards, "eventLinkedOfferHistory",
         eventLinkedOfferHistory);
}
DESCRIBE(SyncResponse, SyncEventsResponse) {
    // Progress and config of each advert arrive under separate keys, such as rewardedAdFuel and
    // rewardedAdFuelConfig, while RewardedAd holds the two together.
    KEYS("userCars", userCars, "fuel", fuel, "fuelRegenTime", fuelRegenTime, "userTiers", userTiers,
         "dailyGiftConfig", dailyGiftConfig, "dailyGift", dailyGift, "userAugments", userAugments,
         "userResources", userResources, "unequippedCustomisations", unequippedCustomisations, "ftueProgress",
         ftueProgress, "fusionCredits", fusionCredits, "offers", offers, "offerReceipts", offerReceipts,
         "resourceShopData", resourceShopData, "rewardedAdFuel", rewardedAdFuel, "rewardedAdGold",
         rewardedAdGold, "rewardedAdCash", rewardedAdCash, "rewardedAdPvGRematch", rewardedAdPvGRematch,
         "rewardedAdPvGTicket", rewardedAdPvGTicket, "rewardedAdRematch", rewardedAdRematch,
         "rewardedAdFuelConfig", rewardedAdFuelConfig, "rewardedAdGoldConfig", rewardedAdGoldConfig,
         "rewardedAdCashConfig", rewardedAdCashConfig, "rewardedAdPvGRematchConfig",
         rewardedAdPvGRematchConfig);
    // Continues the list above for the same record.
    KEYS("rewardedAdPvGTicketConfig", rewardedAdPvGTicketConfig, "rewardedAdRematchConfig",
         rewardedAdRematchConfig, "pvgConfig", pvgConfig, "carLiveData", carLiveData, "configVars",
         configVars, "termsAndConditionsLastUpdated", termsAndConditionsLastUpdated, "clubsConfig",
         clubsConfig, "club", club, "clubPlayerData", clubPlayerData, "chatAvailable", chatAvailable,
         "clubChatPlayerData", clubChatPlayerData, "battlePass", battlePass, "battlePassPlayerData",
         battlePassPlayerData, "endedBattlePass", endedBattlePass, "restoredFrom", restoredFrom);
}
// These keys and types are the same as in SyncResponse, so a change to one of them has to be made
// in both.
DESCRIBE(SyncLiveDataResponse, BaseResponse) {
    KEYS("carLiveData", carLiveData, "configVars", configVars, "clubsConfig", clubsConfig);
}
DESCRIBE(SyncCarLiveDataResponse, BaseResponse) { KEYS("carLiveData", carLiveData); }
DESCRIBE(AssetSyncResponse, BaseResponse) {
    KEYS("carDatabaseUrl", carDatabaseUrl, "lootCratesDatabaseUrl", lootCratesDatabaseUrl);
}
// Has no keys of its own; what it carries is what BaseResponse carries.
DESCRIBE(TimeSyncResponse, BaseResponse) {}

}  // namespace torvex::game
