/*
 * Holds the keys of the advert records and works out when the next advert may be watched.
 * UntilNext picks either the cap or the cooldown as the limit, and leaves the length of a capped
 * period to AdConfig.
 */
#include "game/data/wire/rewarded_ads.h"

#include "core/time_text.h"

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
// The type has no key, so it keeps what the constructor gave it.
DESCRIBE(TypedRewardedAd, Record) { KEYS("ad", ad); }

// With a first advert at 22:00 and a capPeriod of 14400 seconds the period ends at 02:00, or at
// 00:00 with midnightReset.
DateTime AdConfig::EndOfPeriod(DateTime firstAd) const {
    const DateTime end = firstAd.AddSeconds(capPeriod),
                   midnight = firstAd - Duration(firstAd.Ticks() % SingleDay.Ticks()) + SingleDay;
    return midnightReset ? std::min(end, midnight) : end;
}

bool AdConfig::IsPeriodOver(DateTime firstAd, DateTime now) const {
    const bool isAnotherDay = firstAd.Ticks() / SingleDay.Ticks() != now.Ticks() / SingleDay.Ticks();
    return now >= firstAd.AddSeconds(capPeriod) || (midnightReset && isAnotherDay);
}

Duration RewardedAd::UntilNext(DateTime now) const {
    if (!config || !playerdata) return {};
    const bool isCapped = playerdata->numAdsWatched == config->cap;
    const auto& since = isCapped ? playerdata->firstAdWatchedInPeriod : playerdata->lastAdWatched;
    // Without a starting time there is nothing to wait for.
    if (!since || (isCapped && config->IsPeriodOver(*since, now))) return {};
    const DateTime next = isCapped ? config->EndOfPeriod(*since) : since->AddSeconds(config->cooldown);
    // A cooldown that has already passed would give a negative span.
    return std::max(next - now, Duration());
}

}  // namespace torvex::game
