#include "engine/physics/rigid_body.h"

namespace torvex {

DESCRIBE(Rigidbody, Component) {
    FIELDS(m_mass, m_drag, m_angularDrag, m_centreOfMass, m_inertiaSize, m_useGravity, m_isKinematic);
}

}  // namespace torvex
