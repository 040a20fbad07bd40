// Milestone events: stages of levels, each a race against a ghost.
#pragma once

#include "game/data/api/live_events.h"
#include "game/data/api/races.h"

namespace torvex::game {

// Says which level and stage is raced, which EventCarRequest can't. As both count from 0, the
// third level travels as 2, and unset values mean the very first race.
struct MilestoneStartRaceRequest {
    REGISTERED_VALUE(MilestoneStartRaceRequest)
    Guid eventId, userCarId;
    int32_t level = 0, stage = 0;  // from 0
};

// Carries haveGoalsProgressed, which the retry of a ladder race does not.
struct MilestoneRetryRequest {
    REGISTERED_VALUE(MilestoneRetryRequest)
    Guid eventId, raceToken;
    bool haveGoalsProgressed = false;
};

// Adds nothing to GhostRaceResult, so everything sent, including a file for the form, is described
// there.
struct MilestoneEndRaceRequest : GhostRaceResult {
    REGISTERED_VALUE(MilestoneEndRaceRequest)
};

// Also the base of the two debug answers below, so a member added here reaches them too.
struct MilestoneEventRegisterResponse : BaseResponse {
    REGISTERED(MilestoneEventRegisterResponse)
public:
    Shared<MilestoneEventPlayerData> milestoneEventPlayerData;
    Shared<MilestoneEvent> milestoneEvent;
};

// The token, the opponent and the fuel arrive together, so the race can begin without another
// request.
struct MilestoneEventStartRaceResponse : BaseResponse {
    REGISTERED(MilestoneEventStartRaceResponse)
public:
    Shared<Fuel> fuel;
    Shared<MilestoneEventPlayerData> milestoneEventPlayerData;
    Guid raceToken;
    int32_t tickets = 0;
    Shared<MilestoneEventGhostInfo> opponent;
};

// The rewards come from RaceRewards, which the end of a ladder race inherits as well, so a change
// there affects both.
struct MilestoneEventEndRaceResponse : BaseResponse, RaceRewards {
    REGISTERED(MilestoneEventEndRaceResponse)
public:
    Shared<MilestoneEventPlayerData> milestoneEventPlayerData;
    Shared<MilestoneEvent> milestoneEvent;
    Shared<LootCratePrizes> lootCratePrizes;
};

// Differs from the answer to a start: it has no tickets, and the ghost's address stands beside the
// opponent.
struct MilestoneEventRetryRaceResponse : BaseResponse {
    REGISTERED(MilestoneEventRetryRaceResponse)
public:
    Shared<MilestoneEventPlayerData> milestoneEventPlayerData;
    Shared<MilestoneEventGhostInfo> opponent;
    std::optional<std::string> ghostUrl;  // spelt "ghostURL" inside an opponent
    Shared<Fuel> fuel;
    Guid raceToken;
};

// The player's data and the opponent have other names here than in the answers to a start and a
// retry. Where MEMBER_KEYS describes a record, a member's name is its key, so renaming them for
// uniformity would change what is read.
struct MilestoneAdRematchResponse : AdResponse {
    REGISTERED(MilestoneAdRematchResponse)
public:
    Shared<MilestoneEventPlayerData> milestonePlayerData;
    Shared<MilestoneEventGhostInfo> milestoneOpponent;
    Guid raceToken;
    Shared<Fuel> fuel;
};

struct MilestoneEventRefillTicketsResponse : BaseResponse {
    REGISTERED(MilestoneEventRefillTicketsResponse)
public:
    Shared<MilestoneEventPlayerData> milestoneEventPlayerData;
};

struct MilestoneEventClaimPrizesResponse : BaseResponse {
    REGISTERED(MilestoneEventClaimPrizesResponse)
public:
    // The number of levels gained, not the level reached: a player who goes from 4 to 6 has 2
    // here.
    int32_t levels = 0;  // gained by the player
    std::optional<std::string> eventName;
    // Prizes for levelling up and for the event are held apart, and either can be empty.
    Shared<Prizes> levelUpPrizes, eventPrizes;
    Shared<Refunds> refunds;
    Shared<ClubPlayerDataObject> clubPlayerData;
    Shared<MilestoneEventCompletedPlayerData> completedMilestoneEventPlayerData;
};

// Has its own type though it adds nothing, so a handler can tell the direction by type, which the
// ladder's single LadderChangeRungResponse doesn't allow.
struct MilestoneEventDebugIncreaseLevelResponse : MilestoneEventRegisterResponse {
    REGISTERED(MilestoneEventDebugIncreaseLevelResponse)
};

struct MilestoneEventDebugDecreaseLevelResponse : MilestoneEventRegisterResponse {
    REGISTERED(MilestoneEventDebugDecreaseLevelResponse)
};

namespace Api {

inline const Endpoint<EventRegisterRequest, MilestoneEventRegisterResponse> MilestoneRegister{
    Method::Post, "api/game/milestone/register"};
inline const Endpoint<MilestoneStartRaceRequest, MilestoneEventStartRaceResponse> MilestoneStartRace{
    Method::Post, "api/game/milestone/startrace"};
// Sent as a form where LadderEndRace is a JSON post: EncodeRequest puts the member with the empty
// key into file and the others into the payload. It is kept until it is answered.
inline const Endpoint<MilestoneEndRaceRequest, MilestoneEventEndRaceResponse> MilestoneEndRace{
    Method::Form, "api/game/milestone/endrace", kIsKept};
inline const Endpoint<MilestoneRetryRequest, MilestoneEventRetryRaceResponse> MilestoneRetryRace{
    Method::Post, "api/game/milestone/retryrace"};
// Shares its path with the other rewarded adverts, so "adType" with "milestonerematch" is what
// picks it out.
inline const Endpoint<EventCarRequest, MilestoneAdRematchResponse> MilestoneRematchForAd{
    RewardedAdType{"milestonerematch"}};
inline const Endpoint<EventTransactionRequest, MilestoneEventRefillTicketsResponse> MilestoneRefillTickets{
    Method::Post, "api/game/milestone/refilltickets"};
inline const Endpoint<EventTransactionRequest, MilestoneEventClaimPrizesResponse> MilestoneClaimPrizes{
    Method::Post, "api/game/milestone/claimprize"};

inline const Endpoint<EventRequest, MilestoneEventDebugIncreaseLevelResponse> DebugMilestoneIncreaseLevel{
    Method::Post, "debug/api/game/milestone/increaselevel"};
inline const Endpoint<EventRequest, MilestoneEventDebugDecreaseLevelResponse> DebugMilestoneDecreaseLevel{
    Method::Post, "debug/api/game/milestone/decreaselevel"};
// Takes a plain EventRequest, without haveGoalsProgressed, but gets the same answer as the real
// refill.
inline const Endpoint<EventRequest, MilestoneEventRefillTicketsResponse> DebugMilestoneRefillTickets{
    Method::Post, "debug/api/game/milestone/refilltickets"};
// Answers with BaseResponse itself, so the caller has to drop its own copy of the player's event
// data.
inline const Endpoint<EventRequest, BaseResponse> DebugMilestoneUnregister{
    Method::Post, "debug/api/game/milestone/unregister"};

}  // namespace Api
}  // namespace torvex::game
