// How far the player is in the tutorial, and its gifts.
#include "game/data/tutorial.h"
#include "backend/economy.h"
#include "backend/routes.h"
#include "game/data/api/tutorial.h"
#include "game/data/cars/car_rules.h"

namespace torvex::backend {
namespace {

using namespace game;

// Takes the player's record for the story, or makes a fresh one that isn't stored yet. A mere
// look, as in CompleteWithGift, therefore leaves nothing behind; Advance does the saving.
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
    // The steps of a story form one range of FTUEStep values, so two comparisons tell whether a
    // step belongs to it. A story whose first step is None is refused whatever step was asked for.
    const auto [first, last] = GetFirstAndLastStoryStep(request.ftueStory);
    call.Require(first != FTUEStep::None && request.ftueStep >= first && request.ftueStep <= last,
                 "This step belongs to another story");
    const auto response = Make<FTUEProgressResponse>();
    response->ftueProgress = ProgressIn(call, request.ftueStory);
    FTUEProgress& progress = *response->ftueProgress;
    // The higher value wins: with step 5 reached, a request for step 3 leaves 5. Completing a step
    // moves the started mark too, so a completion that comes without its start still leaves
    // lastStepStarted at that step or beyond.
    progress.lastStepStarted = std::max(progress.lastStepStarted, request.ftueStep);
    if (isComplete) progress.lastStepComplete = std::max(progress.lastStepComplete, request.ftueStep);
    call.SaveItem(request.ftueStory, progress);
    return response;
}

// ---------------------------------------------------------------- gifts

// Each is tied to a step, and so given once. A refusal further on takes this back.
template <class Response>
Shared<Response> CompleteWithGift(Call& call, FTUEStory story, FTUEStep step) {
    // Has to come before Advance, which raises lastStepComplete to this step. For a gift at step
    // 5, a player at 4 gets through and then stands at 5, so a second claim is refused. So is the
    // first claim of a player who is past step 5 already.
    call.Require(ProgressIn(call, story)->lastStepComplete < step, "This gift has been claimed already");
    const auto response = Make<Response>();
    response->ftueProgress = Advance<true>(call, {story, step})->ftueProgress;
    return response;
}

// Any car of the first road tier that the start money would buy.
Shared<ClaimFreeStarterCarResponse> ClaimStarterCar(Call& call, const CarModelRequest& request) {
    const Shared<CarData> car = CarModel(request.carId);
    // The id comes from the request, so each condition is checked here before the step is
    // completed. The price limit is the cash that a new player starts with, not what this player
    // has now.
    const bool isStarter = car->CarClass == CarClass::Road && car->Tier == 1 && car->VisibleInStore &&
                           CarRules::IsStarterCar(*car, call.GetTables().Number("NewPlayer", "cash"));
    call.Require(isStarter, "This car is no starter car");
    const auto response =
        CompleteWithGift<ClaimFreeStarterCarResponse>(call, FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar);
    response->userCar = call.GiveCar(car->Guid, CarReceivedSource::FTUE);
    return response;
}

// Two locks guard this gift: the tutorial step, and the flag hasClaimedFreeUpgrade in
// GiveFreeUpgrade. ClaimFreeCarUpgrade in the upgrade routes sets the same flag, so a player who
// took the upgrade there is refused here.
Shared<ClaimFreeCarUpgradeResponse> ClaimUpgrade(Call& call, const UserCarRequest& request) {
    const auto response =
        CompleteWithGift<ClaimFreeCarUpgradeResponse>(call, FTUEStory::MainFTUE, FTUEStep::ClaimFreeUpgrade);
    response->userCar = GiveFreeUpgrade(call, request.userCarId);
    return response;
}

Shared<ClaimFreeCarCustomisationResponse> ClaimCustomisation(Call& call,
                                                             const ClaimFreeCustomisationRequest& request) {
    const auto response = CompleteWithGift<ClaimFreeCarCustomisationResponse>(
        call, FTUEStory::Customisations, FTUEStep::ClaimFreeCustomisation);
    response->userCar = GiveFreeCustomisation(call, request.userCarId, request.customisationId);
    return response;
}

// Needs nothing from the request; in this method the step alone keeps the fuel from being given
// twice.
Shared<ClaimFreeFuelResponse> ClaimFuel(Call& call) {
    const auto response =
        CompleteWithGift<ClaimFreeFuelResponse>(call, FTUEStory::Fuel, FTUEStep::FuelIntroduction);
    response->fuel = call.AddFuel();
    return response;
}

// Here the car is sold, not given, for the currency that the request names. The step follows from
// the tier index, and Advance refuses it if it lies outside the Tiers story. Steps count upwards,
// so after a later step of this story an earlier one can't be claimed any more.
Shared<BuyCarAndCompleteTierFTUEResponse> BuyTierCar(Call& call,
                                                     const BuyCarAndCompleteTierRequest& request) {
    const auto response = CompleteWithGift<BuyCarAndCompleteTierFTUEResponse>(
        call, FTUEStory::Tiers, StepOfReachingTier(request.ftueCompleteTierIndex));
    response->userCar = SellCarToPlayer(call, request.carId, request.currencyType);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<CompleteFTUEProgressResponse> DebugCompleteAll(Call& call) {
    const auto response = Make<CompleteFTUEProgressResponse>();
    response->ftueProgress = CompleteTutorial(call);
    return response;
}

}  // namespace

// Sets each story to its last step in one go, which is enough because a record keeps just the
// highest step. No gifts are handed out, and afterwards CompleteWithGift refuses them all, as no
// gift's step lies beyond the end of its story.
List<Shared<FTUEProgress>> CompleteTutorial(Call& call) {
    const auto stories = List<Shared<FTUEProgress>>::New();
    // Goes through the enum itself, so a new story is included without a change here. It needs a
    // valid first and last step, or Advance refuses and the whole call fails.
    for (const auto& [name, number] : DescribeEnum(FTUEStory{}).Members())
        if (const auto story = static_cast<FTUEStory>(number); story != FTUEStory::None)
            stories.Add(Advance<true>(call, {story, GetFirstAndLastStoryStep(story).second})->ftueProgress);
    return stories;
}

void AddTutorialRoutes(Routes& routes) {
    routes.Add(Api::StartFTUEStep, &Advance<false>);
    routes.Add(Api::CompleteFTUEStep, &Advance<true>);
    routes.Add(Api::ClaimFreeStarterCar, &ClaimStarterCar);
    routes.Add(Api::ClaimFreeCarUpgradeV2, &ClaimUpgrade);
    routes.Add(Api::ClaimFreeCarCustomisation, &ClaimCustomisation);
    routes.Add(Api::ClaimFreeFuel, &ClaimFuel);
    routes.Add(Api::BuyCarAndCompleteTierFTUE, &BuyTierCar);

    // These two run the same code as the ordinary routes, with the same check of the step's range.
    routes.Add(Api::DebugStartFTUEStep, &Advance<false>);
    routes.Add(Api::DebugCompleteFTUEStep, &Advance<true>);
    routes.Add(Api::DebugCompleteAllFTUESteps, &DebugCompleteAll);
}

}  // namespace torvex::backend
