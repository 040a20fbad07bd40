// The player's whole state in one answer, and parts of it that the game fetches again later. Member names are the keys.
#pragma once

#include "game/data/events/milestone_event.h"
#include "game/data/events/smash_event.h"
#include "game/data/wire/clubs.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/gifts.h"
#include "game/data/wire/live_config.h"
#include "game/data/wire/offers.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/data/wire/season_pass.h"
#include "game/data/wire/user_tier.h"

namespace torvex::game {

// The live events that run, and how far the player is in them.
struct SyncEventsResponse : BaseResponse {
    REGISTERED(SyncEventsResponse)
public:
    List<Shared<LadderEvent>> ladderEvents;
    List<Shared<LadderEventPlayerData>> ladderPlayerData;
    List<Shared<PvGEvent>> pvgEvents;
    List<Shared<PvGEventPlayerData>> pvgPlayerData;
    List<Shared<SmashEvent>> smashEvents;
    List<Shared<SmashEventPlayerData>> smashPlayerData;
    List<Shared<MilestoneEvent>> milestoneEvents;
    List<Shared<MilestoneEventPlayerData>> milestonePlayerData;
    Shared<ClubSeason> clubSeason;
    List<Shared<ClubSeasonReward>> clubSeasonRewards;
    List<Shared<EventLinkedOfferHistory>> eventLinkedOfferHistory;
};

struct SyncResponse : SyncEventsResponse {
    REGISTERED(SyncResponse)
public:
    // ---- what he owns and how far he is
    List<Shared<UserCar>> userCars;
    Shared<Fuel> fuel;
    int32_t fuelRegenTime = 0;  // milliseconds for one pip
    List<Shared<UserTier>> userTiers;
    Shared<DailyRewardConfig> dailyGiftConfig;
    Shared<DailyReward> dailyGift;
    List<Shared<UserAugment>> userAugments;
    List<Shared<UserResource>> userResources;
    List<Shared<UnequippedCustomisation>> unequippedCustomisations;
    List<Shared<FTUEProgress>> ftueProgress;
    List<Shared<ManufacturerFusionCredits>> fusionCredits;
    std::optional<DateTime>
        restoredFrom;  // of the copy with which he goes on, after the backend's disk was damaged

    // ---- shop
    List<Shared<Offer>> offers;
    List<Shared<OfferReceipt>> offerReceipts;
    Shared<ResourceShopData> resourceShopData;
    Shared<AdProgress> rewardedAdFuel, rewardedAdGold, rewardedAdCash, rewardedAdPvGRematch,
        rewardedAdPvGTicket, rewardedAdRematch;
    Shared<AdConfig> rewardedAdFuelConfig, rewardedAdGoldConfig, rewardedAdCashConfig,
        rewardedAdPvGRematchConfig, rewardedAdPvGTicketConfig, rewardedAdRematchConfig;

    // ---- what the backend switches
    Shared<PvGConfig> pvgConfig;
    Shared<CarLiveData> carLiveData;
    Shared<LiveConfigVars> configVars;
    DateTime termsAndConditionsLastUpdated;

    // ---- clubs and season pass
    Shared<ClubsConfigObject> clubsConfig;
    Shared<TXClub> club;
    Shared<ClubPlayerDataObject> clubPlayerData;
    bool chatAvailable = false;
    Shared<ClubChatPlayerDataObject> clubChatPlayerData;
    Shared<TXBattlePass> battlePass;
    Shared<BattlePassPlayerData> battlePassPlayerData;
    Shared<EndedBattlePass> endedBattlePass;  // none once its prizes are collected
};

struct SyncLiveDataResponse : BaseResponse {
    REGISTERED(SyncLiveDataResponse)
public:
    Shared<CarLiveData> carLiveData;
    Shared<LiveConfigVars> configVars;
    Shared<ClubsConfigObject> clubsConfig;
};

struct SyncCarLiveDataResponse : BaseResponse {
    REGISTERED(SyncCarLiveDataResponse)
public:
    Shared<CarLiveData> carLiveData;
};

// Where newer tables can be fetched; empty for nowhere.
struct AssetSyncResponse : BaseResponse {
    REGISTERED(AssetSyncResponse)
public:
    std::optional<std::string> carDatabaseUrl, lootCratesDatabaseUrl;
};

struct TimeSyncResponse : BaseResponse {
    REGISTERED(TimeSyncResponse)
};

}  // namespace torvex::game
