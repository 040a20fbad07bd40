// How far the player is in the tutorial, and its gifts. The first one is a car.
#include "game/data/tutorial.h"
#include "backend/routes.h"
#include "game/data/api/tutorial.h"

namespace torvex::backend {
namespace {

using namespace game;

Shared<FTUEProgress> ProgressIn(Call& call, FTUEStory story) {
    if (auto progress = call.Item<FTUEProgress>(story)) return progress;
    const auto progress = Make<FTUEProgress>();
    progress->vantorId = call.player.id;
    progress->ftueStory = story;
    return progress;
}

// A story only goes on; a step that is asked for again changes nothing.
template <bool isComplete>
Shared<FTUEProgressResponse> Advance(Call& call, const FTUEStepRequest& request) {
    const auto [first, last] = GetFirstAndLastStoryStep(request.ftueStory);
    call.Require(first != FTUEStep::None && request.ftueStep >= first && request.ftueStep <= last,
                 "This step belongs to another story");
    const auto response = Make<FTUEProgressResponse>();
    response->ftueProgress = ProgressIn(call, request.ftueStory);
    FTUEProgress& progress = *response->ftueProgress;
    progress.lastStepStarted = std::max(progress.lastStepStarted, request.ftueStep);
    if (isComplete) progress.lastStepComplete = std::max(progress.lastStepComplete, request.ftueStep);
    call.SaveItem(request.ftueStory, progress);
    return response;
}

// Every car of the first road tier that the start money would buy, once.
Shared<ClaimFreeStarterCarResponse> ClaimStarterCar(Call& call, const CarModelRequest& request) {
    const Shared<CarData> car = CarModel(request.carId);
    const bool isStarter = car->CarClass == CarClass::Road && car->Tier == 1 && car->Purchasable &&
                           car->VisibleInStore && car->Cost <= call.GetTables().Number("NewPlayer", "cash");
    call.Require(isStarter, "This car is no starter car");
    const Shared<FTUEProgress> progress = ProgressIn(call, FTUEStory::MainFTUE);
    call.Require(progress->lastStepComplete < FTUEStep::ChooseStarterCar,
                 "The starter car was chosen already");
    progress->lastStepStarted = progress->lastStepComplete = FTUEStep::ChooseStarterCar;
    call.SaveItem(progress->ftueStory, *progress);

    const auto response = Make<ClaimFreeStarterCarResponse>();
    response->userCar = call.GiveCar(car->Guid, CarReceivedSource::FTUE);
    response->ftueProgress = progress;
    return response;
}

}  // namespace

void AddTutorialRoutes(Routes& routes) {
    routes.Add(Api::ClaimFreeStarterCar, &ClaimStarterCar);
    routes.Add(Api::StartFTUEStep, &Advance<false>);
    routes.Add(Api::CompleteFTUEStep, &Advance<true>);
}

}  // namespace torvex::backend
