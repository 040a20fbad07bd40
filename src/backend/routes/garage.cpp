// The player's cars.
#include "game/data/api/garage.h"
#include "backend/routes.h"

namespace torvex::backend {
namespace {

using namespace game;

Shared<ChangeGarageSlotResponse> ChangeGarageSlot(Call& call, const ChangeGarageSlotRequest& request) {
    const Shared<UserCar> first = call.OwnedCar(request.userCarId1),
                          second = call.OwnedCar(request.userCarId2);
    std::swap(first->garageSlot, second->garageSlot);
    call.SaveItem(first->userCarId, *first);
    call.SaveItem(second->userCarId, *second);

    const auto response = Make<ChangeGarageSlotResponse>();
    response->updatedUserCars = {first, second};
    return response;
}

}  // namespace

void AddGarageRoutes(Routes& routes) { routes.Add(Api::ChangeGarageSlot, &ChangeGarageSlot); }

}  // namespace torvex::backend
