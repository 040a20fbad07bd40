// What a car is worth: performance points (PP), fusion points and sale value. Game and backend share these rules.
// The game asks CarDataUtils, which also knows the augments that the player has fitted.
#pragma once

#include <span>

#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"

namespace torvex::game {

class CarCustomisationDatabase;
struct UserCar;

// A car's PP on one track, as a parabola over the sum of its six upgrade levels.
struct CarTrackData {
    REGISTERED_VALUE(CarTrackData)
    float m_leadingCoefficient = 0, m_coefficient = 0, m_constant = 0;
};

struct CarRules {
    static constexpr CarUpgradeType kCarUpgradeTypes[] = {CarUpgradeType::Intake,  CarUpgradeType::Exhaust,
                                                          CarUpgradeType::Engine,  CarUpgradeType::Boost,
                                                          CarUpgradeType::Gearbox, CarUpgradeType::Tyres};
    static constexpr int kNumCarUpgradeTypes = std::ssize(kCarUpgradeTypes);

    // ---- PP of catalogue cars. A tier without upgrades leaves a car at its BasePP.
    static int32_t CarUpgradeTotalPP(const CarData& car, int32_t totalLevels);  // what the levels add
    static int32_t CalculateUpgradedPP(const Shared<CarData>& car, int32_t totalLevels);  // 0 for no car
    static int32_t CalculateMinPP(const Shared<CarData>& car) { return CalculateUpgradedPP(car, 0); }
    static int32_t CalculateBasePP(const Shared<CarData>& car);  // with the levels that it is sold with
    static int32_t CalculateMaxPPWithoutAugments(const Shared<CarData>& car);
    static int32_t CalculateMaxPP(const Shared<CarData>& car);  // with the best augment in every slot
    // With each part upgraded by a fraction from 0 to 1.
    static int32_t CalculatePP(const Shared<CarData>& car, float intake, float exhaust, float engine,
                               float boost, float gearbox, float tyres);
    // Of those that the stage's slot admits.
    static Shared<UpgradeAugmentsData> GetBestAugment(CarUpgradeType type, Manufacturer maker,
                                                      const UpgradeStage& stage);

    // ---- PP on a track
    static float CarUpgradeTotalPP(const CarTrackData& track, int32_t totalLevels);
    static float CalculatePPForTrack(const CarTrackData& track, int32_t totalLevels, int32_t augmentPP);
    // The fraction is the sum over the six parts.
    static float CalculatePPForTrack(const Shared<CarData>& car, const CarTrackData& track, float fraction);

    // ---- owned cars. An upgrade that is still being fitted doesn't count.
    static int32_t GetCurrentTotalUpgradeLevels(const Shared<UserCar>& userCar);
    static float CalculateNormalisedUpgradeProgress(const Shared<CarData>& car,
                                                    const Shared<UserCar>& userCar);
    static int32_t CalculateUpgradesSaleValue(const CarData& car, UserCar& userCar);  // cash
    // As fodder, with the augments that are fitted to it. 0 for a car that can't be fused.
    static int32_t CalculateFusionPoints(const CarData& car, UserCar& userCar,
                                         std::span<const Shared<UpgradeAugmentsData>> augments,
                                         const CarCustomisationDatabase& customisations);

    static bool IsStarterCar(const CarData& car, int64_t cash);  // one that a new player can have
    // The last road car of a tier can neither be sold nor fused: its races ask for one.
    static bool IsLastRoadCarOfTier(const List<Shared<UserCar>>& ownedCars, CarClass carClass, int32_t tier);

    static int32_t CalculateMaxStars(const Shared<CarData>& car);  // at the end of its fusion chain

    // ---- texts
    static std::string ComposeUpgradeString(const Shared<UserCar>& userCar);  // "1,1,3,1,2,1": counted from 1
    static std::string ComposeUpgradeString(int32_t intake, int32_t exhaust, int32_t engine, int32_t boost,
                                            int32_t gearbox, int32_t tyres);
    static std::string GetManufacturerImageName(const CarData& car, bool useManufacturerThumbnail);
};

}  // namespace torvex::game
