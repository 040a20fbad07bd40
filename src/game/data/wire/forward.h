// The wire records by name, for headers that only pass them on.
#pragma once

namespace torvex::game {

// These declarations are enough for references, Shared pointers and function signatures. Code that
// reads a field or derives from a record needs the header that defines it. The names are in
// alphabetical order, and each has to match its definition in this namespace, or it would declare
// a separate type that is never completed.
struct AdProgress;
struct ClubPlayerDataObject;
struct ContextLeaderboard;
struct DailyReward;
struct DailyRewardConfig;
struct EventBase;
struct EventLinkedOfferHistory;
struct FTUEProgress;
struct Fuel;
struct LadderEvent;
struct LadderEventPlayerData;
struct LiveConfigVars;
struct LootCratePrizes;
struct ManufacturerFusionCredits;
struct MilestoneEvent;
struct MilestoneEventCompletedPlayerData;
struct MilestoneEventGhostInfo;
struct MilestoneEventPlayerData;
struct MilestoneLevel;
struct MilestoneStage;
struct Offer;
struct OfferReceipt;
struct Prizes;
struct PvGClubBadge;
struct PvGEvent;
struct PvGEventPlayerData;
struct PvGLeaderboardEntry;
struct PvGMatchmakeOpponent;
struct PvGRaceHistoryEntry;
struct RaceEventRewardBreakdown;
struct Refunds;
struct ResourceShopData;
struct RewardedAd;
struct SmashEvent;
struct SmashEventPlayerData;
struct SyncEventsResponse;
struct SyncResponse;
struct UnequippedCustomisation;
struct UserAugment;
struct UserCar;
struct UserResource;
struct UserTier;

}  // namespace torvex::game
