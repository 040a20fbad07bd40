#include "game/cars/car_attributes.h"

namespace torvex::game {

DESCRIBE_VALUE(CarAttributes::TerrainFrictionMultiplier) { FIELDS(m_type, m_forwardFrictionCurve); }
DESCRIBE(CarAttributes, Component) {
    FIELDS(m_baseDampingRate, m_upgradedDampingRate, m_defaultExtremumSlip, m_driftingExtremumSlip);
    FIELDS(m_playerStartTorqueBoostDuration, m_playerStartTorqueBoostMultiplier,
           m_opponentStartTorqueBoostDuration, m_opponentStartTorqueBoostMultiplier);
    FIELDS(m_motorTorqueCurve, m_dampingRateCurve, m_boostDurationCurve, m_driftAssistSpeedCurve,
           m_terrainFrictionMultipliers);
}

}  // namespace torvex::game
