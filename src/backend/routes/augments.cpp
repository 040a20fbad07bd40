// Fitting, moving, removing and selling augments. Only a sale moves money.
#include "backend/economy.h"
#include "backend/routes.h"
#include "game/data/api/inventory.h"
#include "game/data/cars/car_upgrades.h"

namespace torvex::backend {

using namespace game;

namespace {

Shared<UpgradeAugmentsData> KindOf(const Guid& augmentId) {
    const Shared<UpgradeAugmentsData> kind = CarUpgradesDatabase::GetAugment(augmentId);
    // Refuse doesn't return, so callers may use the result without a null check.
    if (!kind) Refuse(404, "There is no such augment");
    return kind;
}

Shared<UserAugment> OwnedAugment(Call& call, const Guid& userAugmentId) {
    const auto augment = call.Item<UserAugment>(userAugmentId);
    call.Require(augment != nullptr, "This augment isn't yours");
    return augment;
}

// No car puts it back into the inventory.
void Place(Call& call, UserAugment& augment, const Guid& userCarId = {}, int32_t slot = 0) {
    // Car and slot are written together, so an augment taken off a car doesn't keep its old slot
    // number: it goes back to 0.
    augment.userCarId = userCarId;
    augment.slot = slot;
    call.SaveItem(augment.userAugmentId, augment);
}

void RequireFreeSlot(Call& call, UserCar& car, int32_t slot, const UpgradeAugmentsData& kind) {
    const Shared<CarData> model = CarModel(car.carId);
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(model->Tier);
    const CarUpgradeType type = kind.carupgradetype;
    // Without data for the car's tier the list is empty, so the next check refuses every slot and
    // the tier is not dereferenced further down.
    const std::vector<int32_t> levels =
        tier ? tier->GetSlotLevels(type, model->Stars) : std::vector<int32_t>();
    // The range is tested before the list is indexed, and the later checks rely on it. Each slot
    // has the upgrade level from which it is open: with levels 1, 3 and 5 and an upgrade at level
    // 3, slots 0 and 1 are open and slot 2 isn't.
    call.Require(
        slot >= 0 && slot < std::ssize(levels) && levels[slot] <= car.getUpgradeTypeData(type).level(),
        "This slot isn't open");

    call.Require(tier->GetUpgradeStage(type, levels[slot])->Admits(kind),
                 "This augment doesn't fit the slot");
    // An augment without a maker fits the cars of all makers.
    call.Require(kind.manufacturer == Manufacturer::None || kind.manufacturer == model->Manufacturer,
                 "This augment is for another maker's cars");
    // Slots are numbered separately for each type of upgrade, so the same number is a clash only
    // if the other augment is found under this type too. An augment that is moved to the slot it
    // already has meets itself here and is refused.
    for (const Shared<UserAugment>& other : AugmentsOn(call, car.userCarId))
        call.Require(other->slot != slot || !CarUpgradesDatabase::GetAugment(other->augmentId, type),
                     "This slot is taken");
}

template <class Response, bool isFromAnotherCar>
Shared<Response> FitAugment(Call& call, const EquipAugmentRequest& request) {
    const Shared<UserCar> car = call.OwnedCar(request.userCarId);
    const Shared<UserAugment> augment = OwnedAugment(call, request.userAugmentId);
    // Equipping wants an augment from the inventory, swapping one that sits on a car. That may be
    // the same car, in which case the augment changes its slot.
    call.Require(augment->userCarId.IsValid() == isFromAnotherCar,
                 isFromAnotherCar ? "This augment is on no car" : "This augment is on a car already");
    // All checks come before Place, so a refusal leaves the augment where it was.
    RequireFreeSlot(call, *car, request.slot, *KindOf(augment->augmentId));
    Place(call, *augment, car->userCarId, request.slot);
    call.Happened(GoalTypeEnum::EquipAugments);

    const auto response = Make<Response>();
    response->userAugment = augment;
    return response;
}

Shared<UpdateAugmentResponse> UnequipAugment(Call& call, const UnequipAugmentRequest& request) {
    const auto response = Make<UpdateAugmentResponse>();
    // The response and the local variable share one record, so what Place changes below shows up
    // in the response.
    const Shared<UserAugment> augment = response->userAugment = OwnedAugment(call, request.userAugmentId);
    call.Require(augment->userCarId == call.OwnedCar(request.userCarId)->userCarId,
                 "This augment isn't on that car");
    Place(call, *augment);
    return response;
}

Shared<UpdateAugmentsResponse> UnequipAllAugments(Call& call, const UserCarTransactionRequest& request) {
    const auto response = Make<UpdateAugmentsResponse>();
    response->userAugments = UnequipAll(call, call.OwnedCar(request.userCarId)->userCarId);
    return response;
}

Shared<BaseResponse> SellAugments(Call& call, const SellAugmentsRequest& request) {
    int64_t price = 0;
    for (const Guid& id : request.userAugmentIds) {
        const Shared<UserAugment> augment = OwnedAugment(call, id);
        call.Require(!augment->userCarId.IsValid(), "An augment on a car can't be sold");
        // The prices are summed first and paid as a single amount after the loop.
        price += KindOf(augment->augmentId)->cashsellprice;
        // Removed inside the loop, so that an id listed twice comes to OwnedAugment again after
        // its augment has gone.
        call.RemoveItem<UserAugment>(id);
    }
    call.Give(backend::Currency::Cash, price, "augment sale");
    return Make<BaseResponse>();
}

Shared<UpdateAugmentResponse> DebugAddAugment(Call& call, const AddAugmentRequest& request) {
    const auto response = Make<UpdateAugmentResponse>();
    const Shared<UserAugment> augment = response->userAugment = Make<UserAugment>();
    // The userAugmentId names this one copy and the augmentId its kind, so a player can own
    // several of a kind.
    augment->userAugmentId = Guid::Random();
    augment->augmentId = KindOf(request.augmentId)->id;
    Place(call, *augment);
    return response;
}

}  // namespace

List<Shared<UserAugment>> AugmentsOn(Call& call, const Guid& userCarId) {
    const List<Shared<UserAugment>> augments = call.Items<UserAugment>();
    // Keeps the augments whose car is the given one. An empty id would select those in the
    // inventory, since they carry an empty id themselves.
    std::erase_if(augments.All(), [&](const auto& augment) { return augment->userCarId != userCarId; });
    return augments;
}

List<Shared<UserAugment>> UnequipAll(Call& call, const Guid& userCarId) {
    const List<Shared<UserAugment>> augments = AugmentsOn(call, userCarId);
    // Place changes the records in the list itself, so the returned augments are shown as already
    // off the car.
    for (const Shared<UserAugment>& augment : augments) Place(call, *augment);
    return augments;
}

void AddAugmentRoutes(Routes& routes) {
    routes.Add(Api::EquipAugment, &FitAugment<UpdateAugmentResponse, false>);
    routes.Add(Api::SwapAugment, &FitAugment<SwapAugmentResponse, true>);
    routes.Add(Api::UnequipAugment, &UnequipAugment);
    routes.Add(Api::UnequipAllAugments, &UnequipAllAugments);
    routes.Add(Api::SellAugments, &SellAugments);
    routes.Add(Api::DebugAddAugment, &DebugAddAugment);
}

}  // namespace torvex::backend
