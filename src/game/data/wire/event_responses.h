// The answers to another try in a live event, and to giving up. Member names are the keys.
#pragma once

#include "game/data/events/milestone_event.h"
#include "game/data/wire/race_responses.h"

namespace torvex::game {

struct LadderStartRaceResponse : BaseResponse {
    REGISTERED(LadderStartRaceResponse)
public:
    Shared<LadderEventPlayerData> ladderPlayerData;
    Guid raceToken;
    Shared<Fuel> fuel;
};

struct MilestoneEventRetryRaceResponse : BaseResponse {
    REGISTERED(MilestoneEventRetryRaceResponse)
public:
    Shared<MilestoneEventPlayerData> milestoneEventPlayerData;
    Shared<Fuel> fuel;
    Guid raceToken;
};

template <class Base>
struct TellsOfPvGEvent : Base {
    Shared<PvGEvent> pvgEvent;
    Shared<PvGEventPlayerData> pvgEventPlayerData;
};

struct PvGQuitRaceResponse : TellsOfPvGEvent<BaseResponse> {
    REGISTERED(PvGQuitRaceResponse)
};

struct PvGRetryResponse : TellsOfPvGEvent<BaseResponse> {
    REGISTERED(PvGRetryResponse)
public:
    Guid raceToken;
};

struct PvGRewardedAdRetryResponse : TellsOfPvGEvent<AdResponse> {
    REGISTERED(PvGRewardedAdRetryResponse)
public:
    Guid raceToken;
};

// For developers: the player has been entered in an event that runs, and a race of it is open.
struct DebugEventRaceResponse : BaseResponse {
    REGISTERED(DebugEventRaceResponse)
public:
    Guid eventId, raceToken, ghostId;
};

}  // namespace torvex::game
