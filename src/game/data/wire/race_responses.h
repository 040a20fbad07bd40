// The answers of the race endpoints. Member names are the keys.
#pragma once

#include "game/data/wire/prizes.h"
#include "game/data/wire/profile.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

// A start, a retry and a rematch for an advert are taken alike.
struct IStartRaceResponse {
    virtual ~IStartRaceResponse() = default;
    virtual Guid& GetRaceToken() = 0;
    virtual Shared<Fuel>& GetFuel() = 0;
    virtual Shared<UserTier>& GetUserTier() = 0;
};

// Of whatever the player paid by watching an advert.
struct AdResponse : BaseResponse {
    REGISTERED(AdResponse)
public:
    Shared<RewardedAd> rewardedAd;
};

template <class Base>
struct StartsRace : Base, IStartRaceResponse {
    Guid raceToken;
    Shared<Fuel> fuel;
    Shared<UserTier> userTier;

    Guid& GetRaceToken() override { return raceToken; }
    Shared<Fuel>& GetFuel() override { return fuel; }
    Shared<UserTier>& GetUserTier() override { return userTier; }
};

struct StartRaceResponse : StartsRace<BaseResponse> {
    REGISTERED(StartRaceResponse)
};

struct RematchAdResponse : StartsRace<AdResponse> {
    REGISTERED(RematchAdResponse)
};

struct EndRaceResponse : BaseResponse {
    REGISTERED(EndRaceResponse)
public:
    Shared<UserTier> userTier;
    List<Shared<UserTier>> unlockedTiers;
    Shared<RaceEventRewardBreakdown> rewardsBreakdown;
    Shared<Prizes> prizes;
    Shared<Refunds> refunds;
    Shared<LootCratePrizes> lootCratePrizes;
    Shared<Prizes> levelUpPrizes;
};

}  // namespace torvex::game
