// Buying and selling cars, swapping their garage slots, and the dates at which the shop sells them.
#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/data/api/garage.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/live_config.h"
#include "game/data/wire/prizes.h"
#include "game/garage/user_car_manager.h"
#include "game/player/payloads.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;

// Call this before the request, so that the context is in place when the currency changes. A
// purchase passes the model's id, as there is no owned car yet; a sale passes the owned car's id.
void SetCurrencyContext(Category category, const CarData& car, const Guid& id) {
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Car, category, car.ModelName,
                                  id.ToString(), std::to_string(car.Tier));
}

}  // namespace

// Nothing is added to the garage until the backend has answered with the new car. The callback may
// be empty.
void UserCarManager::BuyCar(const CarData& car, Currency::Type currency,
                            std::function<void(const Shared<UserCar>&)> onBought) {
    SetCurrencyContext(Category::CarBuy, car, car.Guid);
    const BuyCarRequest request{
        car.Guid, Currency::GetCurrencyServerName(currency),
        IsGoalTypeActive({GoalTypeEnum::Spend, GoalTypeEnum::Hold, GoalTypeEnum::AttainCar})};
    Request(Api::BuyCar, request).OnSuccess(this, [this, onBought](BuyCarResponse& response) {
        // The insertion comes first, so that the callback finds the garage already updated.
        InsertNewUserCar(response.userCar);
        if (onBought) onBought(response.userCar);
    });
}

void UserCarManager::OnIAPValidationSucceeded(const Value& payload) {
    const JsonObject response = StorePurchaseResponse(payload, "UserCarManager");
    const Value* cars = response.Find("userCars");
    // A purchase that brought no cars is no error here.
    if (!cars) return;

    for (const Value& entry : cars->If<List<Value>>().value_or(nullptr)) {
        // Each entry is read on its own: one that can't be read is logged, and the cars after it
        // still arrive.
        if (const auto car = Game::NetworkDeserializeObject<UserCar>(entry))
            ReceiveUserCar(car);
        else
            Debug::LogError("UserCarManager:OnIAPValidationSucceeded - unable to deserialize UserCar.");
    }
}

// The car must not be null, as its id is read before anything is checked.
void UserCarManager::SellCar(const Shared<UserCar>& car) {
    if (!GetUserCar(car->userCarId))
        return Debug::LogError("UserCarManager:SellCar - user does not own the car matching {0}",
                               car->userCarId);

    const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
    // A missing model costs only the analytics; the sale itself goes ahead without it.
    if (data) SetCurrencyContext(Category::CarSell, *data, car->userCarId);
    Request(Api::SellCar, {car->userCarId, IsGoalTypeActive({GoalTypeEnum::Earn, GoalTypeEnum::Hold})})
        .OnSuccess(this, [this, car, data](SellCarResponse& response) {
            // The lambda shares ownership of the car, so the analytics and the event below can
            // still use it after it has left the garage.
            RemoveUserCar(car->userCarId);
            if (data) Analytics::Car::Sold(car, data);
            if (!response.unequippedUserAugments.IsEmpty())
                EventRouter::Route(GameEventCode::UserAugment_AugmentsUnequippedBySell,
                                   List<Value>{car->userCarId, response.unequippedUserAugments});
            EventRouter::Route(GameEventCode::UserCar_CarSold, car);
        });
}

// ---------------------------------------------------------------- garage slots

void UserCarManager::ChangeGarageSlot(const Guid& userCarId1, const Guid& userCarId2) {
    if (!GetUserCar(userCarId1) || !GetUserCar(userCarId2))
        return Debug::LogError(
            "UserCarManager:ChangeGarageSlot - user does not own both cars matching {0} and {1}", userCarId1,
            userCarId2);
    Request(Api::ChangeGarageSlot, {userCarId1, userCarId2})
        .OnSuccess(this, [this](ChangeGarageSlotResponse& response) {
            OnGarageSlotsChanged(response.updatedUserCars);
        });
}

// Takes exactly two owned cars. Both are checked before anything changes, so a bad response leaves
// data and places as they were.
void UserCarManager::OnGarageSlotsChanged(const Cars& cars) {
    const auto isOwned = [this](const Shared<UserCar>& car) { return car && GetUserCar(car->userCarId); };
    if (cars.Count() != 2 || !std::ranges::all_of(cars, isOwned))
        return Debug::LogError(
            "UserCarManager:ChangeGarageSlot - expected to receive two owned cars. Nothing moves.");

    for (const Shared<UserCar>& car : cars) UpdateExistingUserCar(car);
    // Both places are read before the swap, and the selection check below relies on them too.
    const int first = IndexOf(cars[0]->userCarId), second = IndexOf(cars[1]->userCarId);
    std::swap(m_userCars[first], m_userCars[second]);

    EventRouter::Route(GameEventCode::UserCar_GarageSlotChanged, cars);
    // The selection is a place, not a car. With place 2 selected, swapping 2 and 5 makes the car
    // from place 5 the selected one, so listeners must be told.
    if (m_selectedUserCarIndex == first || m_selectedUserCarIndex == second)
        EventRouter::Route(GameEventCode::UserCar_SelectedCarChanged, SelectedUserCar());
}

// ---------------------------------------------------------------- live dates

void UserCarManager::ReceiveCarLiveData(const Shared<CarLiveData>& liveData) {
    // Without live data the dates already set stay in force.
    if (!liveData) return;

    // Clearing comes first, so that a car the new data no longer names loses its old date. The
    // sale dates below work the same way.
    CarDatabase::ClearAllPurchasableDates();
    for (const auto& [carId, date] : liveData->availableToBuyDates)
        if (const Shared<CarData> car = CarDatabase::GetByGUID(carId)) car->PurchasableDate = ToIso8601(date);

    CarDatabase::ClearAllSaleDates();
    for (const auto& [carId, sale] : liveData->onSaleDates) {
        const Shared<CarData> car = CarDatabase::GetByGUID(carId);
        if (!car || !sale) continue;
        // A car skipped here has no sale dates at all, as the old ones are already cleared. The
        // remaining sales are still applied.
        if (car->IAPid.empty() || car->SaleIAPid.empty()) {
            Debug::LogError(
                "UserCarManager:SetSaleEndDates - unable to set the sale dates for the {0} as it doesn't "
                "have both IAP "
                "Id fields assigned in the CarDatabase.",
                car->DisplayName);
            continue;
        }
        car->SaleStartDate = ToIso8601(sale->startDate);
        car->SaleEndDate = ToIso8601(sale->endDate);
    }
    // Routed after all dates are written, so that handlers read the new ones.
    EventRouter::Route(GameEventCode::Car_LiveCarDataUpdated, liveData);
}

}  // namespace torvex::game
