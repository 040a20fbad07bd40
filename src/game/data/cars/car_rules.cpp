// PP is worked out in single precision and in a fixed order, so that game and backend agree to the last point.
#include "game/data/cars/car_rules.h"

#include "core/format.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {
namespace {

constexpr std::string_view kAlternateManufacturerImageFamilyNames[] = {"Pip_City_S_Custom", "Pip_City_S"};
constexpr const char* kAlternateManufacturerImageSuffix = "_alt";

// The square is taken in 64 bits, since 50000 levels already give 2500000000, too much for an
// int32_t. Regrouping the sum can change its last bit, and with it a floored PP.
float Parabola(float leading, float linear, float constant, int32_t levels) {
    const auto squared = static_cast<float>(int64_t{levels} * levels);
    return constant + (leading * squared + linear * static_cast<float>(levels));
}

// Broken tuning data gives the lowest number rather than an exception in the middle of a sort.
int32_t ToInt32OrLowest(double value) {
    // NaN fails both comparisons and an infinity fails one, so neither reaches the conversion.
    const bool fits =
        value >= std::numeric_limits<int32_t>::min() && value <= std::numeric_limits<int32_t>::max();
    return fits ? ToInt32(value) : std::numeric_limits<int32_t>::min();
}

// With NumLevels 4 a level is worth 0.25, so a fraction of 0.625 comes to 2.5 and rounds to the
// even 2. Without levels perLevel is infinite and the quotient 0. The max also lifts the lowest
// number of broken data to 0.
int32_t LevelsOfFraction(const TierUpgradesData& tier, int32_t stars, float fraction) {
    const float perLevel = 1 / static_cast<float>(tier.NumLevels(stars));
    return std::max(ToInt32OrLowest(RoundToEven(fraction / perLevel)), 0);
}

// Levels count from 0, so parts with 6 stages end at level 5, and all six together at 30.
int32_t HighestTotalLevels(const TierUpgradesData& tier, int32_t stars) {
    return CarRules::kNumCarUpgradeTypes * std::max(tier.NumLevels(stars) - 1, 0);
}

// Over all stages that the car has reached, the stock parts included.
int32_t SumOfStages(const CarData& car, UserCar& userCar, int32_t UpgradeStage::*value) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car.Tier);
    if (!tier) return 0;

    int32_t sum = 0;
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes) {
        const TierUpgradesData::Stages stages = tier->GetUpgradeStages(type);
        // Level 2 adds up stages 0, 1 and 2, hence the + 1. The min stops at the end of the list
        // when the car's level lies beyond it.
        const int32_t reached = std::min(userCar.getUpgradeTypeData(type).level() + 1, stages.Count());
        for (int32_t level = 0; level < reached; ++level) sum += *stages[level].*value;
    }
    return sum;
}

}  // namespace

DESCRIBE_VALUE(CarTrackData) {
    KEYS("m_leadingCoefficient", m_leadingCoefficient, "m_coefficient", m_coefficient, "m_constant",
         m_constant);
}

// ---------------------------------------------------------------- catalogue cars

int32_t CarRules::CarUpgradeTotalPP(const CarData& car, int32_t totalLevels) {
    // What the levels add is floored by itself, before BasePP joins it: 12.9 counts as 12 and -0.5
    // as -1.
    return ToInt32OrLowest(std::floor(
        Parabola(car.UpgradeLeadingCoefficient, car.UpgradeCoefficient, car.UpgradeConstant, totalLevels)));
}

int32_t CarRules::CalculateUpgradedPP(const Shared<CarData>& car, int32_t totalLevels) {
    return car ? car->BasePP + CarUpgradeTotalPP(*car, totalLevels) : 0;
}

int32_t CarRules::CalculateBasePP(const Shared<CarData>& car) {
    // The levels are read to build the argument, before CalculateUpgradedPP could look for a
    // missing car.
    if (!car) return 0;
    return CalculateUpgradedPP(car, car->IntakeLevel + car->ExhaustLevel + car->EngineLevel +
                                        car->BoostLevel + car->GearboxLevel + car->TyresLevel);
}

int32_t CarRules::CalculateMaxPPWithoutAugments(const Shared<CarData>& car) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    return tier ? CalculateUpgradedPP(car, HighestTotalLevels(*tier, car->Stars)) : car->BasePP;
}

int32_t CarRules::CalculateMaxPP(const Shared<CarData>& car) {
    int32_t pp = CalculateMaxPPWithoutAugments(car);
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    if (!tier) return pp;

    // Each slot takes its best augment on its own, so one augment may count in several slots.
    // GetSlotLevels lists only levels whose stage exists, so the result of GetUpgradeStage can be
    // dereferenced.
    for (const CarUpgradeType type : kCarUpgradeTypes)
        for (const int32_t level : tier->GetSlotLevels(type, car->Stars))
            if (const auto best =
                    GetBestAugment(type, car->Manufacturer, *tier->GetUpgradeStage(type, level)))
                pp += best->pp;
    return pp;
}

int32_t CarRules::CalculatePP(const Shared<CarData>& car, float intake, float exhaust, float engine,
                              float boost, float gearbox, float tyres) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    if (!tier) return car->BasePP;

    // The parts are added up before rounding. With NumLevels 4, two parts at 0.125 make 0.25 and
    // thus one level, while each alone would round from 0.5 down to 0.
    const float fraction = intake + exhaust + engine + boost + gearbox + tyres;
    return CalculateUpgradedPP(car, LevelsOfFraction(*tier, car->Stars, fraction));
}

// On a tie, an augment for any maker wins.
Shared<UpgradeAugmentsData> CarRules::GetBestAugment(CarUpgradeType type, Manufacturer maker,
                                                     const UpgradeStage& stage) {
    Shared<UpgradeAugmentsData> best;
    // Manufacturer::None has to come first, as only a higher pp replaces the best so far: 12 for
    // this maker doesn't displace 12 for any maker, but 13 does. If the stage admits nothing, the
    // result is null.
    for (const Manufacturer fits : {Manufacturer::None, maker})
        for (const Shared<UpgradeAugmentsData>& augment : CarUpgradesDatabase::GetAugments(type, fits))
            if (stage.Admits(*augment) && (!best || augment->pp > best->pp)) best = augment;
    return best;
}

// ---------------------------------------------------------------- tracks

float CarRules::CarUpgradeTotalPP(const CarTrackData& track, int32_t totalLevels) {
    return Parabola(track.m_leadingCoefficient, track.m_coefficient, track.m_constant, totalLevels);
}

float CarRules::CalculatePPForTrack(const CarTrackData& track, int32_t totalLevels, int32_t augmentPP) {
    return CarUpgradeTotalPP(track, totalLevels) + static_cast<float>(augmentPP);
}

float CarRules::CalculatePPForTrack(const Shared<CarData>& car, const CarTrackData& track, float fraction) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    // A tier without upgrades gives 0, without even the track's constant, which level 0 would
    // still give.
    return tier ? CarUpgradeTotalPP(track, LevelsOfFraction(*tier, car->Stars, fraction)) : 0;
}

// ---------------------------------------------------------------- owned cars

int32_t CarRules::GetCurrentTotalUpgradeLevels(const Shared<UserCar>& userCar) {
    if (!userCar) return 0;
    int32_t total = 0;
    for (const CarUpgradeType type : kCarUpgradeTypes) total += userCar->getUpgradeTypeData(type).level();
    return total;
}

// The mean of six shares, each from 0 to 1: one part at its highest level and five at stock give
// about 0.17. The owned car may be missing, but the catalogue car is read before any check.
float CarRules::CalculateNormalisedUpgradeProgress(const Shared<CarData>& car,
                                                   const Shared<UserCar>& userCar) {
    const Shared<TierUpgradesData> tier = CarUpgradesDatabase::GetUpgradesData(car->Tier);
    if (!userCar || !tier) return 0;

    float sum = 0;
    for (const CarUpgradeType type : kCarUpgradeTypes)
        sum += tier->GetUpgradePercent(userCar->getUpgradeTypeData(type).level(), car->Stars);
    return sum / kNumCarUpgradeTypes;
}

int32_t CarRules::CalculateUpgradesSaleValue(const CarData& car, UserCar& userCar) {
    return SumOfStages(car, userCar, &UpgradeStage::SellCash);
}

int32_t CarRules::CalculateFusionPoints(const CarData& car, UserCar& userCar,
                                        std::span<const Shared<UpgradeAugmentsData>> augments,
                                        const CarCustomisationDatabase& customisations) {
    if (!car.Fusable) return 0;

    int32_t points = car.FusionPointsValue + SumOfStages(car, userCar, &UpgradeStage::FusionPoints);
    // Augments count only if the tier has upgrade data; the car's own points and its
    // customisations count either way.
    if (CarUpgradesDatabase::GetUpgradesData(car.Tier))
        for (const Shared<UpgradeAugmentsData>& augment : augments) points += augment->fusionpoints;
    return points + userCar.getCustomisations(customisations).CalculateTotalFusionPointsValue();
}

// Cars for gold cost no cash, and are none.
bool CarRules::IsStarterCar(const CarData& car, int64_t cash) {
    return car.Purchasable && car.Cost > 0 && car.Cost <= cash;
}

bool CarRules::IsLastRoadCarOfTier(const List<Shared<UserCar>>& ownedCars, CarClass carClass, int32_t tier) {
    const auto isRoadCarOfTier = [&](const Shared<UserCar>& owned) {
        const Shared<CarData> car = CarDatabase::GetByGUID(owned->carId);
        return car && car->CarClass == CarClass::Road && car->Tier == tier;
    };
    // The count takes in the car in question if it is owned, so 1 means that no other is left. A
    // count of 0 gives true as well.
    return carClass == CarClass::Road && std::ranges::count_if(ownedCars, isRoadCarOfTier) <= 1;
}

// The chain ends at an unknown car, and at one that it has passed already.
int32_t CarRules::CalculateMaxStars(const Shared<CarData>& car) {
    std::unordered_set<Guid> passed{car->Guid};
    Shared<CarData> last = car;
    // insert() tells whether the id is new, which ends a loop: if car 1 leads to car 2 and that
    // back to car 1, the walk stops at car 2 and gives its stars.
    while (last->FuseNextCarId.IsValid() && passed.insert(last->FuseNextCarId).second) {
        const Shared<CarData> next = CarDatabase::GetByGUID(last->FuseNextCarId);
        if (!next) break;
        last = next;
    }
    return last->Stars;
}

// ---------------------------------------------------------------- texts

std::string CarRules::ComposeUpgradeString(const Shared<UserCar>& userCar) {
    // No car gives six zeros, and so "1,1,1,1,1,1". The array has to follow the order of the
    // parameters, intake to tyres.
    const auto levels = userCar ? userCar->getAllUpgradeLevels() : std::array<uint8_t, kNumCarUpgradeTypes>{};
    return ComposeUpgradeString(levels[0], levels[1], levels[2], levels[3], levels[4], levels[5]);
}

std::string CarRules::ComposeUpgradeString(int32_t intake, int32_t exhaust, int32_t engine, int32_t boost,
                                           int32_t gearbox, int32_t tyres) {
    return Format("{0},{1},{2},{3},{4},{5}", intake + 1, exhaust + 1, engine + 1, boost + 1, gearbox + 1,
                  tyres + 1);
}

std::string CarRules::GetManufacturerImageName(const CarData& car, bool useManufacturerThumbnail) {
    // The family name has to match in full, case included. Such names end in "_alt_Thumb" or
    // "_alt_Panel".
    const bool isAlternate = std::ranges::count(kAlternateManufacturerImageFamilyNames, car.FamilyName) > 0;
    return NameOf(car.Manufacturer) + (isAlternate ? kAlternateManufacturerImageSuffix : "") +
           (useManufacturerThumbnail ? "_Thumb" : "_Panel");
}

}  // namespace torvex::game
