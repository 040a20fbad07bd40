// How one car model answers to upgrades.
#pragma once

#include "game/cars/global_car_params.h"

namespace torvex::game {

class CarAttributes : public Component {
    REGISTERED(CarAttributes)
public:
    // How far an upgrade of the tyres counts on one kind of floor.
    struct TerrainFrictionMultiplier {
        REGISTERED_VALUE(TerrainFrictionMultiplier)
        eFloorMaterial m_type = eFloorMaterial::Beach;
        Curve m_forwardFrictionCurve{{{0, 0}, {1, 1}}};
    };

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
