// The player's whole state at the start of a game, and the server's clock.
#include "backend/routes.h"

namespace torvex::backend {
namespace {

struct TimeSyncResponse : game::BaseResponse {
    REGISTERED(TimeSyncResponse)
};
DESCRIBE(TimeSyncResponse, game::BaseResponse) {}

Shared<TimeSyncResponse> TimeSync(Call&) { return Make<TimeSyncResponse>(); }

}  // namespace

void AddPlayerRoutes(Routes& routes) { routes.Get("api/user/timesync", &TimeSync); }

}  // namespace torvex::backend
