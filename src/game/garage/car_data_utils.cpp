/*
 * Works out PP, fusion points and augment names for cars a player owns. The overloads that take
 * only an owned car look up its model, then hand both to the overload that adds the PP of the
 * car's levels to that of its fitted augments. The augments are fetched anew for each calculation,
 * so nothing here has to be refreshed when the player changes them.
 */
#include "game/garage/car_data_utils.h"

#include "core/list.h"
#include "game/base/game.h"
#include "game/data/wire/economy.h"
#include "game/data/wire/user_car.h"
#include "game/garage/user_augments_manager.h"

namespace torvex::game {
namespace {

// The table rows of what is fitted to the car, part by part.
std::vector<Shared<UpgradeAugmentsData>> AugmentsOf(const UserCar& userCar) {
    std::vector<Shared<UpgradeAugmentsData>> rows;
    // Without a running game there is no augments manager to ask, so the car counts as having
    // nothing fitted.
    if (!Game::Exists()) return rows;
    for (const Shared<UserAugment>& fitted :
         Game::UserAugmentsManager()->GetAllEquippedAugments(userCar.userCarId))
        if (const auto row = CarUpgradesDatabase::GetAugment(fitted->augmentId)) rows.push_back(row);
    return rows;
}

int32_t AugmentPPOf(const UserCar& userCar, std::optional<CarUpgradeType> type = {}) {
    // Rows of 10 and 15 PP for two different types give 25 without a type, and 10 when only the
    // first type is asked for.
    int32_t pp = 0;
    for (const Shared<UpgradeAugmentsData>& augment : AugmentsOf(userCar))
        if (!type || augment->carupgradetype == type) pp += augment->pp;
    return pp;
}

int32_t OwnPP(const Shared<UserCar>& userCar, int32_t additionalLevels) {
    const Shared<CarData> car = userCar ? CarDatabase::GetByGUID(userCar->carId) : nullptr;
    return car ? CarDataUtils::CalculatePP(car, userCar, additionalLevels) : 0;
}

}  // namespace

int32_t CarDataUtils::CalculatePP(const Shared<UserCar>& userCar) { return OwnPP(userCar, 0); }
int32_t CarDataUtils::CalculateNextUpgradePP(const Shared<UserCar>& userCar) { return OwnPP(userCar, 1); }
int32_t CarDataUtils::CalculatePreviousUpgradePP(const Shared<UserCar>& userCar) {
    return OwnPP(userCar, -1);
}

int32_t CarDataUtils::CalculatePP(const Shared<CarData>& car, const Shared<UserCar>& userCar,
                                  int32_t additionalLevels) {
    // The model must not be null, because this path reads it directly.
    if (!userCar) return car->BasePP;
    // A car with no upgrades asked for its previous level gives 0 - 1 = -1, raised to 0, so its PP
    // stays as it is.
    const int32_t levels = std::max(GetCurrentTotalUpgradeLevels(userCar) + additionalLevels, 0);
    return CalculateUpgradedPP(car, levels) + AugmentPPOf(*userCar);
}

int32_t CarDataUtils::CalculatePPWithTransferredUpgrades(const Shared<CarData>& car,
                                                         const Shared<UserCar>& sourceUserCar) {
    // Levels and augments come from the source car and only the curve from the given model, which
    // is what a transfer needs.
    return CalculatePP(car, sourceUserCar);
}

float CarDataUtils::CalculatePPForTrack(const Shared<UserCar>& userCar, const CarTrackData& track) {
    return userCar ? CalculatePPForTrack(track, GetCurrentTotalUpgradeLevels(userCar), AugmentPPOf(*userCar))
                   : 0;
}

int32_t CarDataUtils::GetCarUpgradeAugmentPP(const Shared<UserCar>& userCar, CarUpgradeType type) {
    return userCar ? AugmentPPOf(*userCar, type) : 0;
}

int32_t CarDataUtils::CalculateFusionPointsConversionValue(const Shared<UserCar>& userCar) {
    const Shared<CarData> car = userCar ? CarDatabase::GetByGUID(userCar->carId) : nullptr;
    return car ? CalculateFusionPoints(*car, *userCar, AugmentsOf(*userCar),
                                       *Game::CarCustomisationDatabase())
               : 0;
}

std::string CarDataUtils::ComposeAugmentsString(const Shared<UserCar>& userCar) {
    if (!userCar) return "";
    return Join(Map(AugmentsOf(*userCar), [](const auto& augment) { return augment->displayname; }), ",");
}

}  // namespace torvex::game
