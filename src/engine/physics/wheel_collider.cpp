#include "engine/physics/wheel_collider.h"

namespace torvex {

DESCRIBE_VALUE(FrictionCurve) {
    FIELDS(extremumSlip, extremumValue, asymptoteSlip, asymptoteValue, stiffness);
}
DESCRIBE(WheelCollider, Component) {
    FIELDS(m_radius, m_mass, m_suspensionDistance, m_targetPosition, m_spring, m_damper, m_dampingRate,
           m_forceHeight, m_forwardFriction, m_sidewaysFriction);
}

}  // namespace torvex
