// How far the player is in the tutorial, and its gifts. The first one is his own car.
#include "game/data/tutorial.h"
#include "backend/routes.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {
namespace {

struct CarRow {
    REGISTERED_VALUE(CarRow)
    Guid id;
    int32_t tier = 0, cost = 0;
    bool isPurchasable = false, isVisibleInStore = false;
    game::CarClass carClass = game::CarClass::None;
    std::string modelName;
};
DESCRIBE_VALUE(CarRow) {
    KEYS("guid", id, "tier", tier, "cost", cost, "purchasable", isPurchasable, "visibleinstore",
         isVisibleInStore, "carclass", carClass, "modelname", modelName);
}

struct ClaimCarRequest : Record {
    REGISTERED(ClaimCarRequest)
public:
    Guid carId;
};
DESCRIBE(ClaimCarRequest, Record) { KEYS("carId", carId); }

struct StepRequest : Record {
    REGISTERED(StepRequest)
public:
    game::FTUEStory ftueStory = game::FTUEStory::None;
    game::FTUEStep ftueStep = game::FTUEStep::None;
};
DESCRIBE(StepRequest, Record) { KEYS("ftueStory", ftueStory, "ftueStep", ftueStep); }

Shared<game::FTUEProgress> ProgressIn(Call& call, game::FTUEStory story) {
    if (auto progress = call.Item<game::FTUEProgress>("story", NameOf(story))) return progress;
    const auto progress = Make<game::FTUEProgress>();
    progress->vantorId = call.player.id;
    progress->ftueStory = story;
    return progress;
}

// A story only goes on; a step that is asked for again changes nothing.
template <bool isComplete>
Shared<game::FTUEProgressResponse> Advance(Call& call, const StepRequest& request) {
    const auto [first, last] = game::GetFirstAndLastStoryStep(request.ftueStory);
    call.Require(first != game::FTUEStep::None && request.ftueStep >= first && request.ftueStep <= last,
                 "This step belongs to another story");
    const auto answer = Make<game::FTUEProgressResponse>();
    answer->ftueProgress = ProgressIn(call, request.ftueStory);
    game::FTUEProgress& progress = *answer->ftueProgress;
    progress.lastStepStarted = std::max(progress.lastStepStarted, request.ftueStep);
    if (isComplete) progress.lastStepComplete = std::max(progress.lastStepComplete, request.ftueStep);
    call.SaveItem("story", NameOf(request.ftueStory), progress);
    return answer;
}

// Every car of the first road tier that the start money would buy, once.
Shared<game::ClaimFreeStarterCarResponse> ClaimStarterCar(Call& call, const ClaimCarRequest& request) {
    const auto& cars = call.GetTables().Rows<CarRow>("Cars");
    const auto car =
        std::find_if(cars.begin(), cars.end(), [&](const CarRow& row) { return row.id == request.carId; });
    if (car == cars.end()) Refuse(404, "There is no such car");
    const bool isStarter = car->carClass == game::CarClass::Road && car->tier == 1 && car->isPurchasable &&
                           car->isVisibleInStore && car->cost <= call.GetTables().Number("NewPlayer", "cash");
    call.Require(isStarter, "This car is no starter car");
    const Shared<game::FTUEProgress> progress = ProgressIn(call, game::FTUEStory::MainFTUE);
    call.Require(progress->lastStepComplete < game::FTUEStep::ChooseStarterCar,
                 "The starter car was chosen already");
    progress->lastStepStarted = progress->lastStepComplete = game::FTUEStep::ChooseStarterCar;
    call.SaveItem("story", NameOf(progress->ftueStory), *progress);

    const auto answer = Make<game::ClaimFreeStarterCarResponse>();
    answer->userCar = call.GiveCar(car->id, game::CarReceivedSource::FTUE);
    answer->ftueProgress = progress;
    return answer;
}

}  // namespace

void AddTutorialRoutes(Routes& routes) {
    routes.Post("api/game/ftue/claimstartercar", &ClaimStarterCar);
    routes.Post("api/progress/startftuestep", &Advance<false>);
    routes.Post("api/progress/completeftuestep", &Advance<true>);
}

}  // namespace torvex::backend
