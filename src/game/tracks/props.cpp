#include "game/tracks/props.h"

namespace torvex::game {

DESCRIBE(PropController, Component) { FIELDS(m_propMaterial); }
DESCRIBE(PhysicalProp, Component) { FIELDS(PropMaterial); }

}  // namespace torvex::game
