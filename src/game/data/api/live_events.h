// Requests that all kinds of live event have alike.
#pragma once

#include "game/data/api/endpoint.h"

namespace torvex::game {

struct EventRequest {
    REGISTERED_VALUE(EventRequest)
    Guid eventId;
};

// Pays for something in an event, or claims its prizes.
struct EventTransactionRequest {
    REGISTERED_VALUE(EventTransactionRequest)
    Guid eventId;
    bool haveGoalsProgressed = false;
};

struct EventCarRequest {
    REGISTERED_VALUE(EventCarRequest)
    Guid eventId, userCarId;
};

struct EventRegisterRequest {
    REGISTERED_VALUE(EventRegisterRequest)
    Guid eventId, userCarId;
    bool haveGoalsProgressed = false;
};

struct CompleteEventsRequest {
    REGISTERED_VALUE(CompleteEventsRequest)
    std::vector<Guid> eventIds;
};

struct DebugEventRaceRequest {
    REGISTERED_VALUE(DebugEventRaceRequest)
    LiveEventType eventType = LiveEventType::None;
    Guid userCarId;
};

// The player has been entered in a running event, and a race of it is open.
struct DebugEventRaceResponse : BaseResponse {
    REGISTERED(DebugEventRaceResponse)
public:
    Guid eventId, raceToken, ghostId;
};

namespace Api {

inline const Endpoint<DebugEventRaceRequest, DebugEventRaceResponse> DebugOpenEventRace{
    Method::Post, "debug/backend/eventrace"};

}  // namespace Api
}  // namespace torvex::game
