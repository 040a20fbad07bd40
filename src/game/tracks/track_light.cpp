#include "game/tracks/track_light.h"

#include "engine/object/scene.h"

namespace torvex::game {

DESCRIBE(TrackLight, Component) { FIELDS(m_environment); }

void TrackLight::OnEnable() {
    if (const Ref<SceneLighting> lighting = First<SceneLighting>()) lighting->environment = m_environment;
}

}  // namespace torvex::game
