// How one car model answers to upgrades.
#pragma once

#include "engine/engine.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class CarAttributes : public Component {
    REGISTERED(CarAttributes)
public:
    // How far an upgrade of the tyres counts on one kind of floor.
    struct TerrainFrictionMultiplier {
        REGISTERED_VALUE(TerrainFrictionMultiplier)
        eFloorMaterial m_type = eFloorMaterial::Beach;
        Curve m_forwardFrictionCurve{{{0, 0}, {1, 1}}};

        const Curve& ForwardFrictionCurve() const { return m_forwardFrictionCurve; }
    };

    float BaseDampingRate() const { return m_baseDampingRate; }
    float UpgradedDampingRate() const { return m_upgradedDampingRate; }
    float DefaultExtremumSlip() const { return m_defaultExtremumSlip; }
    float DriftingExtremumSlip() const { return m_driftingExtremumSlip; }
    float PlayerStartTorqueBoostDuration() const { return m_playerStartTorqueBoostDuration; }
    float PlayerStartTorqueBoostMultiplier() const { return m_playerStartTorqueBoostMultiplier; }
    float OpponentStartTorqueBoostDuration() const { return m_opponentStartTorqueBoostDuration; }
    float OpponentStartTorqueBoostMultiplier() const { return m_opponentStartTorqueBoostMultiplier; }

    const Curve& MotorTorqueCurve() const { return m_motorTorqueCurve; }
    const Curve& DampingRateCurve() const { return m_dampingRateCurve; }
    const Curve& BoostDurationCurve() const { return m_boostDurationCurve; }
    const Curve& DriftAssistSpeedCurve() const { return m_driftAssistSpeedCurve; }
    const std::vector<TerrainFrictionMultiplier>& TerrainFrictionMultipliers() const {
        return m_terrainFrictionMultipliers;
    }

    // ---- from upgrade progress to what the car drives by. 0 is the car as it comes, 1 has everything; below 0 a value
    // falls towards 0. Without attributes no curve counts, without a car nothing does.
    static float CalculateDrag(const CarData* car, float progress);
    static float CalculateDampingRate(const CarAttributes* attributes, float tyres, float gearbox);
    // The bonus is a fraction of the base torque.
    static float CalculateMotorTorque(const CarAttributes* attributes, const CarData* car, float intake,
                                      float engine, float exhaust, float gearbox, float augmentsBonus);
    static float CalculateDriftAssistSpeed(const CarAttributes* attributes, const CarData* car, float tyres);
    static float CalculateBoostForce(const CarData* car, float boost);
    static float CalculateBoostDuration(const CarAttributes* attributes, const CarData* car, float boost,
                                        float augmentsBonus);  // seconds
    static float CalculateTerrainModifierForwardFriction(const CarAttributes* attributes, const CarData* car,
                                                         float tyres, eFloorMaterial floor);

    // A car with few stars may go through fewer of its tier's stages (one number for each star rating), so all its
    // upgrades together bring it less far. 0 without any.
    static float AdjustPercentageToMaxUpgradeStages(const std::vector<int32_t>& maxLevel, int stars,
                                                    float progress);

private:
    float m_baseDampingRate = 0.25f, m_upgradedDampingRate = 0.25f;  // of the wheels
    float m_defaultExtremumSlip = 0.05f, m_driftingExtremumSlip = 0.2f;

    // Right after the start: seconds, and torque as a fraction of the motor's.
    float m_playerStartTorqueBoostDuration = 4, m_playerStartTorqueBoostMultiplier = 0.1f;
    float m_opponentStartTorqueBoostDuration = 4, m_opponentStartTorqueBoostMultiplier = 0.1f;

    // From upgrade progress to the way between the base and the upgraded value.
    Curve m_motorTorqueCurve{{{0, 0}, {1, 1}}}, m_dampingRateCurve{{{0, 0}, {1, 1}}};
    Curve m_boostDurationCurve{{{0, 0}, {1, 1}}}, m_driftAssistSpeedCurve{{{0, 0}, {1, 1}}};
    std::vector<TerrainFrictionMultiplier> m_terrainFrictionMultipliers;
};

}  // namespace torvex::game
