// Adverts that the player watches for something: how often he may, and how often he did. Member names are the keys.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

struct LadderRewardedAdGameConfig : Record {
    REGISTERED(LadderRewardedAdGameConfig)
public:
    List<int32_t> rewardAmount;  // cash, for each advert in turn
    Guid lootCrateId;
};

struct AdConfig : Record {
    REGISTERED(AdConfig)
public:
    int32_t cap = 0, capPeriod = 0;  // so many in so many seconds, from the first one on
    int32_t cooldown = 0;            // seconds between two
    bool midnightReset = false;      // a new day lifts the cap
    Dictionary<int32_t, Shared<LadderRewardedAdGameConfig>> gameConfig;  // by the number of Road tiers held

    DateTime EndOfPeriod(DateTime firstAd) const;
    bool IsPeriodOver(DateTime firstAd, DateTime now) const;  // then the count starts again
};

struct AdProgress : Record {
    REGISTERED(AdProgress)
public:
    std::optional<DateTime> firstAdWatchedInPeriod, lastAdWatched;
    int32_t numAdsWatched = 0;  // in this period
};

struct RewardedAd : Record {
    REGISTERED(RewardedAd)
public:
    Shared<AdConfig> config;
    Shared<AdProgress> playerdata;

    Duration UntilNext(DateTime now) const;  // zero for now
};

// With what it is watched for.
struct TypedRewardedAd : Record {
    REGISTERED(TypedRewardedAd)
public:
    NESTED_ENUM(RewardType, int32_t, None = -1, Fuel, Gold, Cash, PVGRematch, PVGTicket, Rematch)

    TypedRewardedAd() = default;
    TypedRewardedAd(RewardType type, const Shared<RewardedAd>& ad) : type(type), ad(ad) {}
    RewardType type = RewardType::None;
    Shared<RewardedAd> ad;
};

}  // namespace torvex::game
