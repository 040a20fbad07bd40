// Player-versus-ghost events: races against other players' recordings, for trophies.
#pragma once

#include "game/data/api/live_events.h"
#include "game/data/api/races.h"

namespace torvex::game {

// clubId is a plain Guid and not an optional one, so the type has no separate state for a player
// without a club.
struct PvGMatchmakeRequest {
    REGISTERED_VALUE(PvGMatchmakeRequest)
    Guid eventId, userCarId, clubId;
};

// The race result, the seal and the recording come from the base; this adds the bucket.
// race_keys.cpp lists the inherited members again, so a new member in the base is not sent until
// it is named there.
struct PvGEndRaceRequest : GhostRaceResult {
    REGISTERED_VALUE(PvGEndRaceRequest)
    Guid bucketId;
};

// Quitting sends no raceToken and no result; event, bucket and opponent's ghost say which race was
// given up.
struct PvGQuitRaceRequest {
    REGISTERED_VALUE(PvGQuitRaceRequest)
    Guid eventId, bucketId, opponentGhostId;
};

// Starts the running race again.
struct PvGRetryRequest {
    REGISTERED_VALUE(PvGRetryRequest)
    Guid eventId, userCarId, raceToken;
    bool haveGoalsProgressed = false;
};

// Races the last opponent again, after the result.
struct PvGRematchRequest {
    REGISTERED_VALUE(PvGRematchRequest)
    Guid eventId, bucketId, opponentGhostId, userCarId, rematchToken;
    std::string historyKey;
    bool haveGoalsProgressed = false;
};

// The member names match the placeholders in the paths of PvGLeaderboard and PvGRaceHistory, so
// renaming one means changing those paths too.
struct PvGBucketRequest {
    REGISTERED_VALUE(PvGBucketRequest)
    Guid eventId, bucketId;
};

struct PvGLeaderboardUpdateRequest {
    REGISTERED_VALUE(PvGLeaderboardUpdateRequest)
    Guid eventId, bucketId;
    // Signed, so a change can go down as well as up; the default of 0 asks for none.
    int32_t trophiesDelta = 0;
};

struct PvGRegisterResponse : BaseResponse {
    REGISTERED(PvGRegisterResponse)
public:
    Shared<PvGEventPlayerData> pvgEventPlayerData;
    Shared<PvGEvent> pvgEvent;
};

// One raceToken comes with the whole list of opponents. Which of them was raced is told at the
// end, through opponentGhostId.
struct PvGMatchmakeResponse : BaseResponse {
    REGISTERED(PvGMatchmakeResponse)
public:
    List<Shared<PvGMatchmakeOpponent>> opponents;
    Guid raceToken;
    Shared<Fuel> fuel;
    Shared<PvGEventPlayerData> pvgEventPlayerData;
    float playerScore = 0;
};

// The common rewards come from RaceRewards, but lootCratePrizes has to be declared here, because
// RACE_REWARD_KEYS names it as a member.
struct PvGEndRaceResponse : BaseResponse, RaceRewards {
    REGISTERED(PvGEndRaceResponse)
public:
    Shared<PvGEventPlayerData> pvgEventPlayerData;
    Shared<LootCratePrizes> lootCratePrizes;
    Shared<PvGEvent> pvgEvent;
    List<Shared<PvGLeaderboardEntry>> leaderboard;
    List<Shared<PvGRaceHistoryEntry>> raceHistory;
};

// Brings the same standings and history as the end of a race, without the rewards.
struct PvGQuitRaceResponse : BaseResponse {
    REGISTERED(PvGQuitRaceResponse)
public:
    Shared<PvGEventPlayerData> pvgEventPlayerData;
    Shared<PvGEvent> pvgEvent;
    List<Shared<PvGLeaderboardEntry>> leaderboard;
    List<Shared<PvGRaceHistoryEntry>> raceHistory;
};

// What a retry or a rematch brings, whether gold or an advert paid for it.
struct PvGRaceRestart {
    Shared<PvGEvent> pvgEvent;
    Shared<PvGEventPlayerData> pvgEventPlayerData;
    // The restarted race has its own token, as a matched one does, and its end must be reported
    // with this one.
    Guid raceToken;
};

struct PvGRetryResponse : BaseResponse, PvGRaceRestart {
    REGISTERED(PvGRetryResponse)
};

struct PvGRematchResponse : BaseResponse, PvGRaceRestart {
    REGISTERED(PvGRematchResponse)
};

// The advert replies need AdResponse as their base where the gold ones have BaseResponse. Sharing
// PvGRaceRestart as a second base lets the same code take the restart from all four.
struct PvGRewardedAdRetryResponse : AdResponse, PvGRaceRestart {
    REGISTERED(PvGRewardedAdRetryResponse)
};

struct PvGRewardedAdRematchResponse : AdResponse, PvGRaceRestart {
    REGISTERED(PvGRewardedAdRematchResponse)
};

struct PvGRefillTicketsResponse : BaseResponse {
    REGISTERED(PvGRefillTicketsResponse)
public:
    Shared<PvGEventPlayerData> pvgEventPlayerData;
};

struct AdPvGTicketResponse : AdResponse {
    REGISTERED(AdPvGTicketResponse)
public:
    // The key is eventPlayerData here, without the pvg prefix that the other replies in this
    // header use.
    Shared<PvGEventPlayerData> eventPlayerData;
};

struct PvGClaimPrizesResponse : BaseResponse {
    REGISTERED(PvGClaimPrizesResponse)
public:
    int32_t finalScore = 0, finalPosition = 0, numEntrants = 0;
    // Can be missing, so check it before showing a name.
    std::optional<std::string> eventName;
    int32_t levels = 0;  // gained by the player
    // Two separate sets: what the levels gained brought, and what the event itself paid.
    Shared<Prizes> levelUpPrizes, eventPrizes;
    Shared<Refunds> refunds;
    Shared<ContextLeaderboard> contextLeaderboard;
};

struct PvGLeaderboardResponse : BaseResponse {
    REGISTERED(PvGLeaderboardResponse)
public:
    List<Shared<PvGLeaderboardEntry>> leaderboard;
};

struct RaceHistoryResponse : BaseResponse {
    REGISTERED(RaceHistoryResponse)
public:
    List<Shared<PvGRaceHistoryEntry>> raceHistory;
};

struct PvGLeaderboardUpdateResponse : BaseResponse {
    REGISTERED(PvGLeaderboardUpdateResponse)
public:
    Shared<PvGLeaderboardEntry> playerLeaderboardEntry;
};

namespace Api {

inline const Endpoint<EventRegisterRequest, PvGRegisterResponse> PvGRegister{Method::Post,
                                                                             "api/game/pvg/register"};
inline const Endpoint<PvGMatchmakeRequest, PvGMatchmakeResponse> PvGMatchmake{Method::Post,
                                                                              "api/game/pvg/matchmake"};
// Sent as a form because the request also uploads the recording held in file.
inline const Endpoint<PvGEndRaceRequest, PvGEndRaceResponse> PvGEndRace{Method::Form, "api/game/pvg/endrace",
                                                                        kIsKept};
inline const Endpoint<PvGQuitRaceRequest, PvGQuitRaceResponse> PvGQuitRace{Method::Post,
                                                                           "api/game/pvg/quitrace"};
inline const Endpoint<PvGRetryRequest, PvGRetryResponse> PvGRetryForGold{Method::Post,
                                                                         "api/game/pvg/retryrace"};
// Takes the same request as the retry for gold, but has its own path instead of a RewardedAdType,
// unlike PvGTicketForAd below.
inline const Endpoint<PvGRetryRequest, PvGRewardedAdRetryResponse> PvGRetryForAd{
    Method::Post, "api/game/pvg/retryracerewardedad"};
inline const Endpoint<PvGRematchRequest, PvGRematchResponse> PvGRematchForGold{Method::Post,
                                                                               "api/game/pvg/rematch"};
inline const Endpoint<PvGRematchRequest, PvGRewardedAdRematchResponse> PvGRematchForAd{
    Method::Post, "api/game/pvg/rematchrewardedad"};
inline const Endpoint<EventTransactionRequest, PvGRefillTicketsResponse> PvGRefillTickets{
    Method::Post, "api/game/pvg/refilltickets"};
inline const Endpoint<EventRequest, AdPvGTicketResponse> PvGTicketForAd{RewardedAdType{"pvgticket"}, kIsKept};
inline const Endpoint<EventTransactionRequest, PvGClaimPrizesResponse> PvGClaimPrizes{
    Method::Post, "api/game/pvg/claimprize"};
// With Get, the event and the bucket go into the path, filled in from the request.
inline const Endpoint<PvGBucketRequest, PvGLeaderboardResponse> PvGLeaderboard{
    Method::Get, "api/game/pvg/leaderboard/{eventId}/{bucketId}"};
inline const Endpoint<PvGBucketRequest, RaceHistoryResponse> PvGRaceHistory{
    Method::Get, "api/game/pvg/racehistory/{eventId}/{bucketId}"};

// Answers with the same type as the paid refill, so one handler can take both, though the request
// has no haveGoalsProgressed.
inline const Endpoint<EventRequest, PvGRefillTicketsResponse> DebugPvGRefillTickets{
    Method::Post, "debug/api/game/pvg/refilltickets"};
// The path lies under events and not under pvg, unlike the others here.
inline const Endpoint<PvGLeaderboardUpdateRequest, PvGLeaderboardUpdateResponse> DebugPvGLeaderboardUpdate{
    Method::Post, "debug/api/game/events/leaderboard/update"};

}  // namespace Api
}  // namespace torvex::game
