// Fetching the player's state, the live data and the time; and the developer's switches of the backend.
#pragma once

#include "game/data/api/endpoint.h"
#include "game/data/wire/sync_response.h"

namespace torvex::game {

struct MoveClockRequest {
    REGISTERED_VALUE(MoveClockRequest)
    double seconds = 0;
};

// What the next requests of a path get, whatever they ask. Status 200 ends it.
struct ForceResponseRequest {
    REGISTERED_VALUE(ForceResponseRequest)
    std::string path;
    int32_t status = 200;
    std::string message;
    double delay = 0;  // seconds
};

struct SamplePlayerRequest {
    REGISTERED_VALUE(SamplePlayerRequest)
    std::string name;  // new, early, mid or veteran
};

namespace Api {

inline const Endpoint<NoRequest, SyncResponse> Sync{Method::Get, "api/game/sync"};
inline const Endpoint<NoRequest, SyncEventsResponse> SyncEvents{Method::Get, "api/game/syncevents"};
inline const Endpoint<NoRequest, SyncLiveDataResponse> SyncLiveData{Method::Get, "api/game/synclivedata"};
inline const Endpoint<NoRequest, AssetSyncResponse> AssetSync{Method::Get, "api/game/asset/sync"};
inline const Endpoint<NoRequest, TimeSyncResponse> TimeSync{Method::Get, "api/user/timesync"};

inline const Endpoint<MoveClockRequest, TimeSyncResponse> DebugMoveClock{Method::Post, "debug/backend/clock"};
inline const Endpoint<ForceResponseRequest, TimeSyncResponse> DebugForceResponse{Method::Post,
                                                                                 "debug/backend/answer"};
inline const Endpoint<SamplePlayerRequest, TimeSyncResponse> DebugMakeSamplePlayer{
    Method::Post, "debug/backend/sampleplayer"};

}  // namespace Api
}  // namespace torvex::game
