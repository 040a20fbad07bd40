// The tutorial's gifts. One request grants the item and completes its step.
#include "core/events/game_event_codes.h"
#include "game/base/analytics.h"
#include "game/data/api/tutorial.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/tutorial.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/user_car.h"
#include "game/player/ftue_manager.h"

namespace torvex::game {
namespace {

using Category = Analytics::CurrencyContextCategory;

// Called before the request is sent, so the context is in place when the answer's item event goes
// out.
void SetCurrencyContext(Category category, const CarData& car) {
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::FTUE, category, car.ModelName,
                                  car.Guid.ToString(), std::to_string(car.Tier));
}

// Turns a null item into an empty Value, the form that ReceiveClaim tests with IsNothing.
template <class T>
Value OrNothing(const Shared<T>& item) {
    return item ? Value(item) : Value();
}

}  // namespace

// Without its item, the step's overlays stay open.
void FTUEManager::ReceiveClaim(const FTUEProgressResponse& response, FTUEStory story, FTUEStep step,
                               GameEventCode itemEvent, const Value& item) {
    // Progress and item are judged separately. Progress without an item is stored and reported to
    // analytics, but the step isn't announced as completed; an item without progress is routed and
    // announced, while the stored progress stays as it was.
    if (response.ftueProgress) {
        UpdateFTUEProgress(response.ftueProgress);
        Analytics::FTUE::CompleteStep(story, step);
    }
    if (item.IsNothing()) return;
    // The item goes first, so that whoever reacts to the completed step finds it already handed
    // out.
    EventRouter::Route(itemEvent, item);
    RouteStep(GameEventCode::FTUE_StepCompleted, story, step);
}

RequestHandle FTUEManager::ClaimFreeStarterCar(const CarData& car, CarCallback successCallback) {
    SetCurrencyContext(Category::FTUEStarterCar, car);
    return Request(Api::ClaimFreeStarterCar, {car.Guid})
        .OnSuccess(this, [=, this](FTUECarResponse& response) {
            ReceiveClaim(response, FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar,
                         GameEventCode::Network_ReceivedUserCar, OrNothing(response.userCar));
            // Called after the item and step events, and also when the answer has no car, so the
            // callback must accept null.
            if (successCallback) successCallback(response.userCar);
        });
}

void FTUEManager::ClaimFreeCarUpgrade(const Guid& userCarId, CarUpgradeType type,
                                      const Shared<UpgradeStage>& stage) {
    constexpr bool kIsTutorial = true;
    // Type and stage are captured from the call, because only the car and the progress are taken
    // from the answer.
    Request(Api::ClaimFreeCarUpgradeV2, {userCarId}).OnSuccess(this, [=, this](FTUECarResponse& response) {
        // The car is tested here instead of through OrNothing: a ReceivedCarUpgrade around a null
        // car would still count as an item and complete the step.
        ReceiveClaim(response, FTUEStory::MainFTUE, FTUEStep::ClaimFreeUpgrade,
                     GameEventCode::Network_ReceivedUserCarUpgrade,
                     response.userCar
                         ? ToPayload(ReceivedCarUpgrade{response.userCar, type, stage, kIsTutorial})
                         : Value());
    });
}

void FTUEManager::ClaimFreeCarCustomisation(const Guid& userCarId, const std::string& itemKey) {
    Request(Api::ClaimFreeCarCustomisation, {userCarId, itemKey})
        .OnSuccess(this, [this](FTUECarResponse& response) {
            // The customised car comes back whole and is routed as a received car, so itemKey
            // isn't needed once the request is sent.
            ReceiveClaim(response, FTUEStory::Customisations, FTUEStep::ClaimFreeCustomisation,
                         GameEventCode::Network_ReceivedUserCar, OrNothing(response.userCar));
        });
}

void FTUEManager::ClaimFreeFuel(std::function<void()> successAction) {
    // Copies successAction, since the answer arrives after this method has returned.
    Request(Api::ClaimFreeFuel).OnSuccess(this, [=, this](ClaimFreeFuelResponse& response) {
        ReceiveClaim(response, FTUEStory::Fuel, FTUEStep::FuelIntroduction,
                     GameEventCode::Network_ReceivedFuel, OrNothing(response.fuel));
        // Runs on any successful answer, even one without fuel, so it is no proof that fuel was
        // granted.
        if (successAction) successAction();
    });
}

void FTUEManager::BuyCarAndCompleteTierFTUE(const CarData& car, Currency::Type currency, int32_t tier,
                                            CarCallback successCallback) {
    SetCurrencyContext(Category::FTUETierCar, car);
    // No price is sent, only the car, the currency's server name and the tier.
    Request(Api::BuyCarAndCompleteTierFTUE, {car.Guid, Currency::GetCurrencyServerName(currency), tier})
        .OnSuccess(this, [=, this](FTUECarResponse& response) {
            // The step depends on the tier, unlike the fixed steps of the other claims, so it must
            // come from the same tier that was sent.
            ReceiveClaim(response, FTUEStory::Tiers, StepOfReachingTier(tier),
                         GameEventCode::Network_ReceivedUserCar, OrNothing(response.userCar));
            if (successCallback) successCallback(response.userCar);
        });
}

}  // namespace torvex::game
