/*
 * Gives the scene's lighting this layout's environment whenever it is enabled, and hangs its
 * weather on the main camera.
 */
#include "game/tracks/track_light.h"

#include "engine/object/scene.h"
#include "engine/render/camera.h"

namespace torvex::game {

DESCRIBE(TrackLight, Component) { FIELDS(m_environment, m_weather); }

void TrackLight::OnEnable() {
    if (const Ref<SceneLighting> lighting = First<SceneLighting>()) lighting->environment = m_environment;
}

void TrackLight::OnStart() {
    if (const Ref<Camera> camera = Camera::Main(); camera && !m_weather.empty())
        m_shown = Instantiate(m_weather, camera->GetNode());
}

// The weather hangs on the camera's node, so it has to be removed here.
void TrackLight::OnDestroy() {
    if (m_shown) Destroy(m_shown);
}

}  // namespace torvex::game
