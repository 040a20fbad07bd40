/*
 * Rations rewarded adverts per kind. Limits come from two tables, and what a player has watched is
 * an item stored under the kind's name. AdConfigOf builds the limits, AdProgressOf fits the stored
 * count to them, and WatchAd uses both to accept or refuse one more advert. Only WatchAd saves
 * progress.
 */
#include "backend/adverts.h"

namespace torvex::backend {
namespace {

struct AdRow {
    REGISTERED_VALUE(AdRow)
    std::string type;
    int32_t cap = 0, capPeriod = 0, cooldown = 0;
    bool midnightReset = false;
};
struct AdCashRow {
    REGISTERED_VALUE(AdCashRow)
    int32_t tier = 0;
    std::vector<int32_t> amounts;
    Guid lootCrateId;
};
DESCRIBE_VALUE(AdRow) { MEMBER_KEYS(type, cap, capPeriod, cooldown, midnightReset); }
DESCRIBE_VALUE(AdCashRow) { KEYS("roadtier", tier, "rewardAmount", amounts, "lootCrateId", lootCrateId); }

}  // namespace

Shared<game::AdConfig> AdConfigOf(const Call& call, const std::string& type) {
    const auto config = Make<game::AdConfig>();
    for (const AdRow& row : call.GetTables().Rows<AdRow>("RewardedAds")) {
        if (row.type != type) continue;
        config->cap = row.cap;
        config->capPeriod = row.capPeriod;
        config->cooldown = row.cooldown;
        config->midnightReset = row.midnightReset;
    }
    config->gameConfig = Dictionary<int32_t, Shared<game::LadderRewardedAdGameConfig>>::New();
    if (type != "Cash") return config;
    for (const AdCashRow& row : call.GetTables().Rows<AdCashRow>("RewardedAdCash")) {
        const auto cash = Make<game::LadderRewardedAdGameConfig>();
        // A cap below 0 counts as 0 here, since the cast to an unsigned size would make it huge.
        const auto cap = static_cast<size_t>(std::max(config->cap, 0));
        std::vector<int32_t> amounts = row.amounts;
        amounts.resize(std::min(cap, amounts.size()));
        cash->rewardAmount = List<int32_t>(std::move(amounts));
        // The crate stands in for adverts that have no amount of their own. With a cap of 5 and 3
        // amounts, all 3 stay and the crate is set; with a cap of 3 and 5 amounts, the first 3
        // stay and there is no crate.
        if (cap > row.amounts.size()) cash->lootCrateId = row.lootCrateId;
        config->gameConfig.Set(row.tier, cash);
    }
    return config;
}

// The game waits only when exactly as many were watched as there are, and after a first one.
Shared<game::AdProgress> AdProgressOf(Call& call, const std::string& type) {
    const auto progress = call.ItemOrNew<game::AdProgress>(type);
    const int32_t cap = AdConfigOf(call, type)->cap;
    progress->numAdsWatched = std::min(progress->numAdsWatched, cap);
    if (cap < 1) progress->firstAdWatchedInPeriod = call.Now();
    return progress;
}

Shared<game::RewardedAd> WatchAd(Call& call, const std::string& type) {
    const auto ad = Make<game::RewardedAd>();
    const game::AdConfig& config = *(ad->config = AdConfigOf(call, type));
    game::AdProgress& progress = *(ad->playerdata = AdProgressOf(call, type));
    const DateTime now = call.Now();
    // Has to be asked before the period is renewed below, which changes the same progress object
    // that the advert holds.
    const bool isTooEarly = ad->UntilNext(now) > Duration();  // as the game told the player
    const auto& first = progress.firstAdWatchedInPeriod;
    if (!first || config.IsPeriodOver(*first, now)) {
        progress.firstAdWatchedInPeriod = now;
        progress.numAdsWatched = 0;
    }
    call.Require(progress.numAdsWatched < config.cap, "There are no more adverts for now");
    call.Require(!isTooEarly, "The next advert comes later");
    ++progress.numAdsWatched;
    progress.lastAdWatched = now;
    call.SaveItem(type, progress);
    return ad;
}

}  // namespace torvex::backend
