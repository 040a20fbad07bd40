#include "engine/physics/collider.h"

namespace torvex {

DESCRIBE(Collider, Component) { FIELDS(m_isTrigger, m_friction, m_bounce); }
DESCRIBE(BoxCollider, Collider) { FIELDS(m_centre, m_size); }
DESCRIBE(CapsuleCollider, Collider) { FIELDS(m_centre, m_radius, m_height); }
DESCRIBE(MeshCollider, Collider) { FIELDS(m_mesh); }

}  // namespace torvex
