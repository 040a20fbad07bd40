/*
 * Picks, orders and prices garage cars, and splits a fusion's fodder into cars to use and cars to
 * keep. It holds no state: the list is built afresh from the user car manager on each call, with
 * each car's model looked up in the database. The sorting itself is left to SortUserCars, unless
 * no sort is chosen.
 */
#include "game/garage/car_inventory.h"

#include "game/base/game.h"
#include "game/garage/car_filters.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {

List<Shared<UserCar>> ListInventoryCars(const ICarFilter& filter, CarSort sort) {
    const auto listed = UserCarManager::Cars::New(), standard = UserCarManager::Cars::New();
    int place = 0;
    for (const Shared<UserCar>& car : Game::UserCarManager()->UserCars()) {
        // A car without a known model still takes up a place here, so the hero cars are always
        // among the first kMaxHeroCars owned.
        const bool isHero = place++ < UserCarManager::kMaxHeroCars;
        const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
        if (data && isHero)
            listed.Add(car);
        else if (data && filter.MatchesFilter(car, data))
            standard.Add(car);
    }

    if (sort == CarSort{})
        std::ranges::stable_sort(standard.All(), std::greater{}, &UserCar::garageSlot);
    else
        SortUserCars(standard, sort.key, sort.direction);
    for (const Shared<UserCar>& car : standard) listed.Add(car);
    return listed;
}

int FindFocusedCar(const List<Shared<UserCar>>& cars, const Shared<UserCar>& focus,
                   const Shared<UserCar>& selected) {
    for (const Shared<UserCar>& wanted : {focus, selected})
        for (int i = 0; wanted && i < cars.Count(); ++i)
            if (cars[i]->userCarId == wanted->userCarId) return i;
    return cars.IsEmpty() ? -1 : 0;
}

int32_t SaleValueOf(const Shared<UserCar>& car) {
    const Shared<CarData> data = car ? CarDatabase::GetByGUID(car->carId) : nullptr;
    if (!data) return 0;
    return data->SaleCost + UserCarManager::GetUserCarUpgradeTotalValue(car) +
           car->getCustomisations(*Game::CarCustomisationDatabase()).CalculateTotalSaleValue();
}

TrimmedFodder TrimFodder(std::vector<FodderCar> chosen, int32_t requiredPoints) {
    std::ranges::stable_sort(chosen, std::greater{}, &FodderCar::points);
    int32_t total = 0;
    for (const FodderCar& fodder : chosen) total += fodder.points;

    TrimmedFodder trimmed;
    for (const auto& [car, points] : chosen) {
        // With points 50, 30 and 20 and 40 required, 50 is saved as 50 remain; 30 and 20 are then
        // both needed.
        const bool isNeeded = total - points < requiredPoints;
        (isNeeded ? trimmed.used : trimmed.saved).Add(car);
        if (!isNeeded) total -= points;
    }
    return trimmed;
}

}  // namespace torvex::game
