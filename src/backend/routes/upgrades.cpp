// Upgrades. A car's stored level counts an upgrade from its start; its completion time says that it is being fitted.
#include "backend/economy.h"
#include "backend/routes.h"
#include "game/data/api/garage.h"
#include "game/data/cars/car_rules.h"
#include "game/data/tutorial.h"

namespace torvex::backend {

using namespace game;

namespace {

// One part of an owned car.
struct Part {
    // The tier is looked up through the member model, so model must stay declared before tier. The
    // check in the body comes after all members are set, which works because none of them reads
    // through tier.
    Part(Call& call, const Shared<UserCar>& car, CarUpgradeType type)
        : car(car),
          model(CarModel(car->carId)),
          tier(CarUpgradesDatabase::GetUpgradesData(model->Tier)),
          type(type),
          level(*car.*car->LevelOf(type)),
          completionTime(*car.*car->CompletionTimeOf(type)) {
        call.Require(tier != nullptr, "This car can't be upgraded");
    }

    // Level 0, a part without upgrades, is counted in NumLevels: with 6 levels the highest is 5.
    // The number depends on the car's stars.
    int32_t HighestLevel() const { return tier->NumLevels(model->Stars) - 1; }
    // Describes the level that the part has at this moment. After StartUpgrade that is the new
    // level, so price and delivery time must be read after it.
    const UpgradeStage& Stage() const { return *tier->GetUpgradeStage(type, level); }

    Shared<UserCar> car;
    Shared<CarData> model;
    Shared<TierUpgradesData> tier;
    CarUpgradeType type;
    // This and completionTime refer into the car itself, which the pointer above keeps alive.
    // Writing to them changes the car, but it still has to be saved.
    int32_t& level;
    std::optional<DateTime>& completionTime;
};

// Makes all its checks before it changes anything. It neither takes payment nor saves; both are
// left to the caller.
void StartUpgrade(Call& call, Part& part) {
    call.Require(!part.car->isWaitingForFusionTimer(call.Now()), "This car is being fused");
    call.Require(!part.completionTime, "This part is being upgraded already");
    call.Require(part.level < part.HighestLevel(), "This part is fully upgraded");
    // The level rises at the start of the wait, not at its end. Going from 2 to 3, the delivery
    // time below is that of stage 3.
    ++part.level;
    call.Happened(GoalTypeEnum::Upgrade);
    // Minutes become seconds, so 15 gives 900. With 0 no completion time is set and the part is
    // ready at once.
    if (const int32_t minutes = part.Stage().DeliveryTime; minutes > 0)
        part.completionTime = call.Now().AddSeconds(minutes * 60.0);
}

// Call it after StartUpgrade, as it looks up the needs of the level just reached. A stage without
// needs gives an empty list. IDs and amounts belong together by index, and the amount is negated
// to take it away.
List<Shared<UserResource>> UseResources(Call& call, const Part& part) {
    const auto left = List<Shared<UserResource>>::New();
    const auto needs = CarUpgradesDatabase::GetStageResources(part.model->Tier, part.model->PrefabName,
                                                              part.type, part.level);
    for (size_t i = 0; needs && i < needs->ResourcesIDs.size(); ++i)
        left.Add(ChangeResource(call, needs->ResourcesIDs[i], -needs->ResourcesAmounts[i]));
    return left;
}

Shared<UpgradeCarResponse> UpgradeCar(Call& call, const UpgradeCarRequest& request) {
    Part part(call, call.OwnedCar(request.userCarId), request.upgradeType);
    StartUpgrade(call, part);
    // Comes after StartUpgrade so that the first upgrade, from 0 to 1, costs what stage 1 says.
    call.Pay(backend::Currency::Cash, part.Stage().StartUpgradeCash, "upgrade");

    const auto response = SaveCar<UpgradeCarResponse>(call, part.car);
    response->updatedUserResources = UseResources(call, part);
    return response;
}

template <bool isPaid>
Shared<UpgradeCarResponse> SkipUpgradeTime(Call& call, const UpgradeCarRequest& request) {
    Part part(call, call.OwnedCar(request.userCarId), request.upgradeType);
    // The wait may have ended while the request was on its way. Then there is nothing to pay.
    const Shared<UserCar> stored = call.Item<UserCar>(request.userCarId);
    // Asks the stored record, because the part above may have no completion time any more when the
    // wait is over. Such a request still succeeds, without payment; one for a part that had no
    // wait at all is refused.
    call.Require((*stored.*stored->CompletionTimeOf(request.upgradeType)).has_value(),
                 "This part isn't being upgraded");
    if (isPaid && part.completionTime)
        call.Pay(backend::Currency::Gold,
                 SkipPrice(*part.completionTime - call.Now(), part.Stage().SkipUpgradeGold), "upgrade skip");
    // The level was raised when the upgrade began, so clearing the time is all that finishing
    // takes.
    part.completionTime.reset();
    return SaveCar<UpgradeCarResponse>(call, part.car);
}

Shared<UpgradeCarResponse> ClaimFreeCarUpgrade(Call& call, const UserCarRequest& request) {
    const auto response = Make<UpgradeCarResponse>();
    response->userCar = GiveFreeUpgrade(call, request.userCarId);
    return response;
}

// ---------------------------------------------------------------- for developers

Shared<UpgradeCarResponse> DebugUpgradeCar(Call& call, const UpgradeCarRequest& request) {
    // Costs neither cash nor resources, but the checks, the goal and the waiting time of
    // StartUpgrade still apply.
    Part part(call, call.OwnedCar(request.userCarId), request.upgradeType);
    StartUpgrade(call, part);
    return SaveCar<UpgradeCarResponse>(call, part.car);
}

// Each Part refers into the same car, so one save after the loop stores them all. It goes round
// StartUpgrade: a car being fused isn't refused, and no goal is counted.
Shared<UpgradeCarResponse> DebugUpgradeCarToMax(Call& call, const UserCarRequest& request) {
    const Shared<UserCar> car = call.OwnedCar(request.userCarId);
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        Part part(call, car, type);
        part.level = part.HighestLevel();
        part.completionTime.reset();
    }
    return SaveCar<UpgradeCarResponse>(call, car);
}

Shared<DegradeCarResponse> DebugDegradeCar(Call& call, const UpgradeCarRequest& request) {
    Part part(call, call.OwnedCar(request.userCarId), request.upgradeType);
    call.Require(part.level > 0, "This part has no upgrade");
    --part.level;
    // The wait belonged to the level that was just taken away, so it goes too.
    part.completionTime.reset();
    return SaveCar<DegradeCarResponse>(call, part.car);
}

}  // namespace

// In whole seconds, as the screens count.
int32_t SkipPrice(Duration left, int32_t fallback) {
    const auto seconds = static_cast<float>(std::floor(left.TotalSeconds()));
    // The fallback, the stage's own price, counts when the database has no cost for that time. The
    // result is at least 1, even if no time is left.
    return std::max(CostToSkipDatabase::Get()->TryGetCurrentSkipGoldCost(seconds).value_or(fallback), 1);
}

// The player chooses the car, but the part is fixed by kFreeUpgradeType. Callers put the returned
// car into their own kind of response.
Shared<UserCar> GiveFreeUpgrade(Call& call, const Guid& userCarId) {
    Part part(call, call.OwnedCar(userCarId), kFreeUpgradeType);
    // Tests the old value and sets the flag in one step, so a second claim finds it set.
    call.Require(!std::exchange(call.player.data->hasClaimedFreeUpgrade, true),
                 "The free upgrade has been claimed");
    StartUpgrade(call, part);
    // StartUpgrade may have set a delivery time; the gift is fitted without a wait.
    part.completionTime.reset();
    call.SaveItem(userCarId, *part.car);
    return part.car;
}

void AddUpgradeRoutes(Routes& routes) {
    routes.Add(Api::UpgradeCar, &UpgradeCar);
    routes.Add(Api::SkipUpgradeTime, &SkipUpgradeTime<true>);
    routes.Add(Api::ClaimFreeCarUpgrade, &ClaimFreeCarUpgrade);

    routes.Add(Api::DebugUpgradeCar, &DebugUpgradeCar);
    // Same handler as the ordinary skip, but with isPaid off it takes no gold.
    routes.Add(Api::DebugSkipUpgradeTime, &SkipUpgradeTime<false>);
    routes.Add(Api::DebugUpgradeCarToMax, &DebugUpgradeCarToMax);
    routes.Add(Api::DebugDegradeCar, &DebugDegradeCar);
}

}  // namespace torvex::backend
