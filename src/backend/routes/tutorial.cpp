// The tutorial's gifts. The first one is the player's own car.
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

// Every car of the first road tier that the start money would buy, once.
Shared<game::ClaimFreeStarterCarResponse> ClaimStarterCar(Call& call, const ClaimCarRequest& request) {
    const auto& cars = call.GetTables().Rows<CarRow>("Cars");
    const auto car =
        std::find_if(cars.begin(), cars.end(), [&](const CarRow& row) { return row.id == request.carId; });
    if (car == cars.end()) Refuse(404, "There is no such car");
    const bool isStarter = car->carClass == game::CarClass::Road && car->tier == 1 && car->isPurchasable &&
                           car->isVisibleInStore && car->cost <= call.GetTables().Number("NewPlayer", "cash");
    call.Require(isStarter, "This car is no starter car");
    const std::string story = NameOf(game::FTUEStory::MainFTUE);
    auto progress = call.Item<game::FTUEProgress>("story", story);
    if (!progress) {
        progress = Make<game::FTUEProgress>();
        progress->vantorId = call.player.id;
        progress->ftueStory = game::FTUEStory::MainFTUE;
    }
    call.Require(progress->lastStepComplete < game::FTUEStep::ChooseStarterCar,
                 "The starter car was chosen already");
    progress->lastStepStarted = progress->lastStepComplete = game::FTUEStep::ChooseStarterCar;
    call.SaveItem("story", story, *progress);

    const auto answer = Make<game::ClaimFreeStarterCarResponse>();
    answer->userCar = call.GiveCar(car->id, game::CarReceivedSource::FTUE);
    answer->ftueProgress = progress;
    return answer;
}

}  // namespace

void AddTutorialRoutes(Routes& routes) { routes.Post("api/game/ftue/claimstartercar", &ClaimStarterCar); }

}  // namespace torvex::backend
