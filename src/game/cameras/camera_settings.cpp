#include "game/cameras/camera_settings.h"

#include "engine/engine.h"
#include "engine/object/layers.h"
#include "game/cameras/post_effects_camera_controller.h"

namespace torvex::game {

DESCRIBE(CameraSettings, Component) { FIELDS(m_enablePostEffects); }

bool CameraSettings::PostEffectsActive() const { return m_postEffectsScript && m_postEffectsScript->Active; }

void CameraSettings::SetPostEffectsActive(bool isActive) {
    if (m_postEffectsScript) m_postEffectsScript->Active = isActive;
}

void CameraSettings::OnRestart() {
    if (m_postEffectsScript) m_postEffectsScript->OnRestart();
}

void CameraSettings::OnUpdate() {
    if (!m_enablePostEffects) return DestroyPostEffects();
    if (!m_postEffectsInstance) CreatePostEffects();
}

// No other camera sees their layer.
void CameraSettings::CreatePostEffects() {
    m_postEffectsInstance = Instantiate("PostEffectsCamera", GetNode());
    if (!m_postEffectsInstance) {
        m_enablePostEffects = false;
        return Debug::LogWarning("No PostEffectsCamera prefab found.");
    }
    m_postEffectsScript = m_postEffectsInstance->Find<PostEffectsCameraController>();
    if (const Ref<Camera> camera = Find<Camera>()) camera->AddToCullingMask(Layers::Mask({"PostEffects"}));
}

void CameraSettings::DestroyPostEffects() {
    if (m_postEffectsInstance) Destroy(std::exchange(m_postEffectsInstance, nullptr));
    m_postEffectsScript = nullptr;
}

}  // namespace torvex::game
