/*
 * Turns upgrade progress into the values a car drives by, without keeping any state. The usual
 * path is to fade the base value for negative progress, or else bend the progress by a curve and
 * blend from base to upgraded. Drag and terrain friction have no such fade. Bonuses are added
 * last, so neither fade nor curve touches them.
 */
#include "game/cars/car_attributes.h"

#include "game/data/cars/car_upgrades.h"

namespace torvex::game {
namespace {

// Below 0 the base value falls towards 0, which it reaches at -1.
float Faded(float base, float progress) { return base * (1 - std::min(std::abs(progress), 1.0f)); }

// The tier's stages by star rating.
std::vector<int32_t> MaxLevelOf(int32_t tier) {
    // An unknown tier gives an empty list, which AdjustPercentageToMaxUpgradeStages turns into 0
    // progress.
    const Shared<TierUpgradesData> upgrades = CarUpgradesDatabase::GetUpgradesData(tier);
    return upgrades ? upgrades->MaxLevel : std::vector<int32_t>();
}

}  // namespace

DESCRIBE_VALUE(CarAttributes::TerrainFrictionMultiplier) { FIELDS(m_type, m_forwardFrictionCurve); }
DESCRIBE(CarAttributes, Component) {
    FIELDS(m_baseDampingRate, m_upgradedDampingRate, m_defaultExtremumSlip, m_driftingExtremumSlip);
    FIELDS(m_playerStartTorqueBoostDuration, m_playerStartTorqueBoostMultiplier,
           m_opponentStartTorqueBoostDuration, m_opponentStartTorqueBoostMultiplier);
    FIELDS(m_motorTorqueCurve, m_dampingRateCurve, m_boostDurationCurve, m_driftAssistSpeedCurve,
           m_terrainFrictionMultipliers);
}

float CarAttributes::CalculateDrag(const CarData* car, float progress) {
    // Negative progress is held at the base, since drag that faded to 0 would help the car.
    return car ? Lerp(car->BaseDrag, car->UpgradedDrag, Clamp01(progress)) : 0;
}

float CarAttributes::CalculateDampingRate(const CarAttributes* attributes, float tyres, float gearbox) {
    if (!attributes) return 0;
    // One part can make up for the other. Tyres at -1 and a gearbox at 0 average -0.5, which
    // halves a base of 0.25 to 0.125.
    const float progress = (tyres + gearbox) / 2;
    if (progress < 0) return Faded(attributes->m_baseDampingRate, progress);
    return Lerp(attributes->m_baseDampingRate, attributes->m_upgradedDampingRate,
                attributes->DampingRateCurve().At(progress));
}

float CarAttributes::CalculateMotorTorque(const CarAttributes* attributes, const CarData* car, float intake,
                                          float engine, float exhaust, float gearbox, float augmentsBonus) {
    if (!car) return 0;
    // Each part counts for a quarter. With a base of 400, an upgraded torque of 600, progress of
    // 0.5 on a straight curve and a bonus of 0.1, the result is 40 + 500 = 540.
    const float progress = (intake + engine + exhaust + gearbox) / 4, bonus = car->BaseTorque * augmentsBonus;
    if (progress < 0) return bonus + Faded(car->BaseTorque, progress);
    const float t = attributes ? attributes->MotorTorqueCurve().At(progress) : progress;
    return bonus + Lerp(car->BaseTorque, car->UpgradedTorque, t);
}

float CarAttributes::CalculateDriftAssistSpeed(const CarAttributes* attributes, const CarData* car,
                                               float tyres) {
    if (!car) return 0;
    if (tyres < 0) return Faded(car->BaseDriftAssistSpeed, tyres);
    const float t = attributes ? attributes->DriftAssistSpeedCurve().At(tyres) : tyres;
    return Lerp(car->BaseDriftAssistSpeed, car->UpgradedDriftAssistSpeed, t);
}

float CarAttributes::CalculateBoostForce(const CarData* car, float boost) {
    if (!car) return 0;
    if (boost < 0) return Faded(car->BaseBoostForce, boost);
    // Only the upper end needs a limit, as negative values have left already.
    return Lerp(car->BaseBoostForce, car->UpgradedBoostForce, std::min(boost, 1.0f));
}

float CarAttributes::CalculateBoostDuration(const CarAttributes* attributes, const CarData* car, float boost,
                                            float augmentsBonus) {
    if (!car) return 0;
    if (boost < 0) return Faded(car->BaseBoostDuration, boost) + augmentsBonus;
    // The stars reduce the progress before the curve sees it, so a car with few stars stays on the
    // curve's early part.
    float t = AdjustPercentageToMaxUpgradeStages(MaxLevelOf(car->Tier), car->Stars, boost);
    if (attributes) t = attributes->BoostDurationCurve().At(t);
    return Lerp(car->BaseBoostDuration, car->UpgradedBoostDuration, t) + augmentsBonus;
}

float CarAttributes::AdjustPercentageToMaxUpgradeStages(const std::vector<int32_t>& maxLevel, int stars,
                                                        float progress) {
    // For 0 stars the cast turns -1 into a huge index, which the range check below catches.
    const auto index = static_cast<size_t>(stars - 1);
    if (index >= maxLevel.size() || maxLevel[index] <= 0) return 0;
    const int32_t most = *std::max_element(maxLevel.begin(), maxLevel.end());
    // With stages of 2, 4 and 6, full progress counts as a third at one star and fully at three.
    // The chosen entry is above 0, so the maximum is too and the division holds.
    return static_cast<float>(maxLevel[index]) / static_cast<float>(most) * progress;
}

float CarAttributes::CalculateTerrainModifierForwardFriction(const CarAttributes* attributes,
                                                             const CarData* car, float tyres,
                                                             eFloorMaterial floor) {
    if (!car) return 1;
    const CarData::TerrainModifier* modifier = car->ModifierOf(floor);
    // A floor the car has no modifier for leaves friction as it is, by a factor of 1.
    if (!modifier) return 1;
    if (attributes)
        for (const TerrainFrictionMultiplier& multiplier : attributes->TerrainFrictionMultipliers())
            if (multiplier.m_type == floor) {
                // Only the first entry for this floor counts; without one the progress is used
                // unbent.
                tyres = multiplier.ForwardFrictionCurve().At(tyres);
                break;
            }
    return Lerp(modifier->BaseForwardFriction(), modifier->UpgradedForwardFriction(), tyres);
}

}  // namespace torvex::game
