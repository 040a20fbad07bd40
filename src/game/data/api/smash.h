// Smash events: timed runs through obstacles that are worth points.
#pragma once

#include "game/data/api/live_events.h"
#include "game/data/api/races.h"

namespace torvex::game {

// Describes the calls around a smash run: starting it, ending it and completing events, plus two
// developer calls. The start answers with a raceToken and the player's smash state. The end
// request extends SealedResult with the event, the objects hit in two value groups and the points.
// Nothing here derives the points from the hits, so the caller fills in both.
struct EndSmashRaceRequest : SealedResult {
    REGISTERED_VALUE(EndSmashRaceRequest)
    Guid eventId;
    std::vector<int32_t> lowValueObjectsHit, highValueObjectsHit;
    int32_t points = 0;
};

struct SmashSkipPurchaseRequest {
    REGISTERED_VALUE(SmashSkipPurchaseRequest)
    int32_t smashEventTier = 0;
};

struct StartSmashRaceResponse : BaseResponse {
    REGISTERED(StartSmashRaceResponse)
public:
    Guid raceToken;
    Shared<SmashEventPlayerData> smashPlayerData;
};

// Has two bases, so the members of RaceRewards sit beside those of BaseResponse in one answer.
struct EndSmashRaceResponse : BaseResponse, RaceRewards {
    REGISTERED(EndSmashRaceResponse)
public:
    Shared<SmashEventPlayerData> smashPlayerData;
    List<Shared<LootCratePrizes>> lootCratePrizes;  // one run can win several crates
};

struct SmashCompleteResponse : BaseResponse {
    REGISTERED(SmashCompleteResponse)
public:
    List<Shared<SmashEvent>> events;
};

// Has no members of its own, so the answer to DebugSmashUnregister holds what BaseResponse holds
// and no smash state.
struct SmashPlayerDataResponse : BaseResponse {
    REGISTERED(SmashPlayerDataResponse)
};

struct SmashSkipPurchaseResponse : BaseResponse {
    REGISTERED(SmashSkipPurchaseResponse)
public:
    Guid raceToken;
    Shared<SmashEventPlayerData> smashPlayerData;
};

namespace Api {

inline const Endpoint<EventRequest, StartSmashRaceResponse> SmashStartRace{Method::Post,
                                                                           "api/game/smash/startrace"};
// The one smash endpoint that is given kIsKept; the others leave that argument at its default.
inline const Endpoint<EndSmashRaceRequest, EndSmashRaceResponse> SmashEndRace{
    Method::Post, "api/game/smash/endrace", kIsKept};
inline const Endpoint<CompleteEventsRequest, SmashCompleteResponse> SmashComplete{Method::Post,
                                                                                  "api/game/smash/complete"};

// Answers with the same type as SmashStartRace, so the caller receives a raceToken here too. The
// request names a tier, not an event.
inline const Endpoint<SmashSkipPurchaseRequest, StartSmashRaceResponse> DebugSmashSkipPurchase{
    Method::Post, "debug/api/game/smash/skippurchase"};
inline const Endpoint<EventRequest, SmashPlayerDataResponse> DebugSmashUnregister{
    Method::Post, "debug/api/game/smash/unregister"};

}  // namespace Api
}  // namespace torvex::game
