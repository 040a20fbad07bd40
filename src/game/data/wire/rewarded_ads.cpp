#include "game/data/wire/rewarded_ads.h"

namespace torvex::game {

DESCRIBE(LadderRewardedAdGameConfig, Record) {
    KEYS("rewardAmount", rewardAmount, "lootCrateId", lootCrateId);
}
DESCRIBE(AdConfig, Record) {
    KEYS("cap", cap, "capPeriod", capPeriod, "cooldown", cooldown, "midnightReset", midnightReset,
         "gameConfig", gameConfig);
}
DESCRIBE(AdProgress, Record) {
    KEYS("firstAdWatchedInPeriod", firstAdWatchedInPeriod, "lastAdWatched", lastAdWatched, "numAdsWatched",
         numAdsWatched);
}
DESCRIBE(RewardedAd, Record) { KEYS("config", config, "playerdata", playerdata); }
DESCRIBE(TypedRewardedAd, Record) { KEYS("ad", ad); }

bool AdConfig::IsPeriodOver(DateTime firstAd, DateTime now) const {
    constexpr int64_t kDay = 86'400 * Duration::kTicksPerSecond;
    return now >= firstAd.AddSeconds(capPeriod) ||
           (midnightReset && firstAd.Ticks() / kDay != now.Ticks() / kDay);
}

}  // namespace torvex::game
