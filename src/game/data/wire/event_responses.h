// The answers to another try in a live event, and to giving up. Member names are the keys.
#pragma once

#include "game/data/events/milestone_event.h"
#include "game/data/wire/race_responses.h"

namespace torvex::game {

// A start, a retry and a rematch for an advert are taken alike.
struct ILadderStartRaceResponse {
    virtual ~ILadderStartRaceResponse() = default;
    virtual Shared<LadderEventPlayerData>& GetLadderPlayerData() = 0;
    virtual Guid& GetRaceToken() = 0;
    virtual Shared<Fuel>& GetFuel() = 0;
};

template <class Base>
struct StartsLadderRace : Base, ILadderStartRaceResponse {
    Shared<LadderEventPlayerData> ladderPlayerData;
    Guid raceToken;
    Shared<Fuel> fuel;

    Shared<LadderEventPlayerData>& GetLadderPlayerData() override { return ladderPlayerData; }
    Guid& GetRaceToken() override { return raceToken; }
    Shared<Fuel>& GetFuel() override { return fuel; }
};

struct LadderStartRaceResponse : StartsLadderRace<BaseResponse> {
    REGISTERED(LadderStartRaceResponse)
};

struct LiveLadderAdRematchResponse : StartsLadderRace<AdResponse> {
    REGISTERED(LiveLadderAdRematchResponse)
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
