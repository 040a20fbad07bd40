// Ladder events: the player climbs their rungs race by race.
#pragma once

#include "game/data/api/live_events.h"
#include "game/data/api/races.h"

namespace torvex::game {

// Names the race by its token where EventCarRequest names a car, so the token from the answer to a
// start has to be kept for a retry.
struct LadderRetryRequest {
    REGISTERED_VALUE(LadderRetryRequest)
    Guid eventId, raceToken;
};

// The result itself is inherited from RaceResult; only the event it counts for is added.
struct LadderEndRaceRequest : RaceResult {
    REGISTERED_VALUE(LadderEndRaceRequest)
    Guid eventId;
};

struct LadderRegisterResponse : BaseResponse {
    REGISTERED(LadderRegisterResponse)
public:
    Shared<LadderEventPlayerData> ladderPlayerData;
    Shared<LadderEvent> ladderEvent;
};

// A start, a retry and a rematch for an advert all bring this, so that one handler takes them.
struct ILadderStartRaceResponse {
    Shared<LadderEventPlayerData> ladderPlayerData;
    Guid raceToken;
    Shared<Fuel> fuel;
};

// Adds no members of its own. Code that takes an ILadderStartRaceResponse& works for this and for
// the rematch.
struct LadderStartRaceResponse : BaseResponse, ILadderStartRaceResponse {
    REGISTERED(LadderStartRaceResponse)
};

// Derives from AdResponse where the normal start has BaseResponse, so it also brings rewardedAd.
struct LiveLadderAdRematchResponse : AdResponse, ILadderStartRaceResponse {
    REGISTERED(LiveLadderAdRematchResponse)
};

struct LadderEndRaceResponse : BaseResponse, RaceRewards {
    REGISTERED(LadderEndRaceResponse)
public:
    Shared<LadderEventPlayerData> ladderPlayerData;
    // Two separate crates, one of them for the rung; either pointer can be empty, so test each by
    // itself.
    Shared<LootCratePrizes> lootCratePrizes, rungLootCratePrizes;
    Shared<LadderEvent> ladderEvent;
};

struct LadderRefillTicketsResponse : BaseResponse {
    REGISTERED(LadderRefillTicketsResponse)
public:
    Shared<LadderEventPlayerData> ladderPlayerData;
};

struct LadderCompleteResponse : BaseResponse {
    REGISTERED(LadderCompleteResponse)
public:
    List<Shared<LadderEvent>> events;
};

// Serves both directions, so read the new rung from the data and don't assume a climb.
struct LadderChangeRungResponse : BaseResponse {
    REGISTERED(LadderChangeRungResponse)
public:
    Shared<LadderEventPlayerData> ladderPlayerData;
    Shared<LadderEvent> ladderEvent;
};

namespace Api {

inline const Endpoint<EventRegisterRequest, LadderRegisterResponse> LadderRegister{
    Method::Post, "api/game/ladder/register"};
inline const Endpoint<EventCarRequest, LadderStartRaceResponse> LadderStartRace{Method::Post,
                                                                                "api/game/ladder/startrace"};
inline const Endpoint<LadderRetryRequest, LadderStartRaceResponse> LadderRetryRace{
    Method::Post, "api/game/ladder/retryrace"};
// Given an advert type, EndpointInfo fills in Post and the common path "api/game/rewardedad". The
// body starts with "adType": "ladderrematch", followed by the request's own keys.
inline const Endpoint<EventCarRequest, LiveLadderAdRematchResponse> LadderRematchForAd{
    RewardedAdType{"ladderrematch"}};
// Kept until it is answered, because it reports a race already driven; the start and the retry
// aren't kept.
inline const Endpoint<LadderEndRaceRequest, LadderEndRaceResponse> LadderEndRace{
    Method::Post, "api/game/ladder/endrace", kIsKept};
inline const Endpoint<EventTransactionRequest, LadderRefillTicketsResponse> LadderRefillTickets{
    Method::Post, "api/game/ladder/refilltickets"};
// Takes a list of events and answers with a list, so several can be completed at once.
inline const Endpoint<CompleteEventsRequest, LadderCompleteResponse> LadderComplete{
    Method::Post, "api/game/ladder/complete"};

// Has the same types as DebugLadderDecreaseRung, so only the path sets the direction and a mix-up
// compiles.
inline const Endpoint<EventRequest, LadderChangeRungResponse> DebugLadderIncreaseRung{
    Method::Post, "debug/api/game/ladder/increaserung"};
inline const Endpoint<EventRequest, LadderChangeRungResponse> DebugLadderDecreaseRung{
    Method::Post, "debug/api/game/ladder/decreaserung"};
inline const Endpoint<EventRequest, LadderRefillTicketsResponse> DebugLadderRefillTickets{
    Method::Post, "debug/api/game/ladder/refilltickets"};
inline const Endpoint<EventRequest, BaseResponse> DebugLadderUnregister{Method::Post,
                                                                        "debug/api/game/ladder/unregister"};

}  // namespace Api
}  // namespace torvex::game
