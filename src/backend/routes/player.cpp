// The player's whole state at the start of a game, and the server's clock.
#include "backend/routes.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {
namespace {

using game::FTUEProgress;
using game::FTUEStory;
using game::SyncResponse;
using game::TimeSyncResponse;

// One record for each story, also for those that have not begun.
List<Shared<FTUEProgress>> Stories(Call& call) {
    const auto stories = List<Shared<FTUEProgress>>::New();
    for (const auto& [name, number] : DescribeEnum(FTUEStory{}).Members()) {
        if (number == 0) continue;
        auto story = call.Item<FTUEProgress>("story", name);
        if (!story) {
            story = Make<FTUEProgress>();
            story->vantorId = call.player.id;
            story->ftueStory = static_cast<FTUEStory>(number);
        }
        stories.Add(story);
    }
    return stories;
}

// Lists may be empty but not absent: the game would keep its old ones.
Shared<SyncResponse> Sync(Call& call) {
    const auto answer = Make<SyncResponse>();
    answer->userCars = call.Items<game::UserCar>("car");
    answer->fuel = call.FuelRecord();
    answer->fuelRegenTime = static_cast<int32_t>(call.GetTables().Number("Fuel", "fuelRegenTime"));
    answer->userTiers = call.Items<game::UserTier>("tier");
    answer->userAugments = call.Items<game::UserAugment>("augment");
    answer->userResources = call.Items<game::UserResource>("resource");
    answer->unequippedCustomisations = call.Items<game::UnequippedCustomisation>("look");
    answer->ftueProgress = Stories(call);
    answer->fusionCredits = call.Items<game::ManufacturerFusionCredits>("credit");
    return answer;
}

Shared<TimeSyncResponse> TimeSync(Call&) { return Make<TimeSyncResponse>(); }

struct ClockRequest : Record {
    REGISTERED(ClockRequest)
public:
    double seconds = 0;
};
DESCRIBE(ClockRequest, Record) { KEYS("seconds", seconds); }

Shared<TimeSyncResponse> MoveClock(Call& call, const ClockRequest& request) {
    call.moveClock(request.seconds);
    return Make<TimeSyncResponse>();
}

struct ForceAnswerRequest : Record {
    REGISTERED(ForceAnswerRequest)
public:
    std::string path, message;
    int32_t status = 200;
    double delay = 0;  // seconds
};
DESCRIBE(ForceAnswerRequest, Record) {
    KEYS("path", path, "status", status, "message", message, "delay", delay);
}

Shared<TimeSyncResponse> ForceAnswer(Call& call, const ForceAnswerRequest& request) {
    call.forceAnswer(request.path, request.status, request.message, request.delay);
    return Make<TimeSyncResponse>();
}

}  // namespace

void AddPlayerRoutes(Routes& routes) {
    routes.Get("api/game/sync", &Sync);
    routes.Get("api/user/timesync", &TimeSync);
    routes.Post("debug/backend/clock", &MoveClock);
    routes.Post("debug/backend/answer", &ForceAnswer);
}

}  // namespace torvex::backend
