/*
 * Picks the cars a player may switch to for a race, and renews the race's payload for the car then
 * selected. CarsOnOffer filters the garage, by entry criteria or by Suits, and both it and
 * RaceForSelectedCar depend on AcceptsAnyTier for the rule on tiers.
 */
#include "game/entry/car_choice.h"

#include "game/entry/race_facts.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {
namespace {

bool Suits(const RaceEventPayload& race, const Shared<UserCar>& car, const CarData& model) {
    // Only boss races set a least PP; for others event stays null and the PP isn't checked.
    const Shared<RaceEventData> event =
        race.RaceEventType() == RaceEventType::Boss ? race.RaceEvent() : nullptr;
    return model.ContainsCarClass(race.CarClass()) && (model.Tier == race.Tier() || AcceptsAnyTier(race)) &&
           (!event || CarDataUtils::CalculatePP(car) >= event->MinPP);
}

}  // namespace

bool AcceptsAnyTier(const RaceEventPayload& race) {
    return race.RaceEventType() == RaceEventType::EasyMoney && race.CarClass() != CarClass::Road;
}

List<Shared<UserCar>> CarsOnOffer(const CarSelectPopupData& request) {
    const UserCarManager& garage = *Game::UserCarManager();
    const auto cars = List<Shared<UserCar>>::New();
    for (const Shared<UserCar>& car : garage.UserCars()) {
        const Shared<CarData> model = CarDatabase::GetByGUID(car->carGUID());
        if (!model || car == garage.SelectedUserCar()) continue;
        // Entry criteria, when given, replace the check against the race. With neither criteria
        // nor a race, every car that got this far is offered.
        if (request.m_raceEventEntryCriteria
                ? request.m_raceEventEntryCriteria->Check(car, *model)
                : !request.m_raceEventPayload || Suits(*request.m_raceEventPayload, car, *model))
            cars.Add(car);
    }
    return cars;
}

Shared<RaceEventPayload> RaceForSelectedCar(const RaceEventPayload& race) {
    const UserCarManager& garage = *Game::UserCarManager();
    // Where any tier may enter, the race takes the tier of the selected car, so a car must be
    // selected by then.
    return Renewed(race, garage.CalculateSelectedUserCarPP(),
                   AcceptsAnyTier(race) ? garage.SelectedUserCarData()->Tier : race.Tier());
}

}  // namespace torvex::game
