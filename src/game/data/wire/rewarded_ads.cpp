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

Duration RewardedAd::UntilNext(DateTime now) const {
    if (!config || !playerdata) return {};
    const bool isCapped = playerdata->numAdsWatched == config->cap;
    const auto& since = isCapped ? playerdata->firstAdWatchedInPeriod : playerdata->lastAdWatched;
    if (!since || (isCapped && config->IsPeriodOver(*since, now))) return {};
    return std::max(since->AddSeconds(isCapped ? config->capPeriod : config->cooldown) - now, Duration());
}

}  // namespace torvex::game
