// What the player's cars are worth, with the augments that are fitted to them.
// No car, or one whose model the catalogue lacks, is worth 0.
#pragma once

#include "game/data/cars/car_rules.h"

namespace torvex::game {

struct CarDataUtils : CarRules {
    using CarRules::CalculatePP;
    using CarRules::CalculatePPForTrack;

    static int32_t CalculatePP(const Shared<UserCar>& userCar);
    static int32_t CalculateNextUpgradePP(const Shared<UserCar>& userCar);      // with one level more
    static int32_t CalculatePreviousUpgradePP(const Shared<UserCar>& userCar);  // with one level less
    // On the curve of the given model; its BasePP without an owned car.
    static int32_t CalculatePP(const Shared<CarData>& car, const Shared<UserCar>& userCar,
                               int32_t additionalLevels = 0);
    // What a fusion would make of the owned car.
    static int32_t CalculatePPWithTransferredUpgrades(const Shared<CarData>& car,
                                                      const Shared<UserCar>& sourceUserCar);
    static float CalculatePPForTrack(const Shared<UserCar>& userCar, const CarTrackData& track);
    static int32_t GetCarUpgradeAugmentPP(const Shared<UserCar>& userCar, CarUpgradeType type);

    static int32_t CalculateFusionPointsConversionValue(const Shared<UserCar>& userCar);  // as fodder
    static std::string ComposeAugmentsString(const Shared<UserCar>& userCar);  // their names, with commas
};

}  // namespace torvex::game
