// What the main camera of a scene shows beside the scene.
#pragma once

#include "engine/object/component.h"

namespace torvex::game {

class PostEffectsCameraController;

class CameraSettings : public Component {
    REGISTERED(CameraSettings)
public:
    bool m_enablePostEffects = false;  // the template "PostEffectsCamera" hangs before the lens

    // Without effects they are never active.
    bool PostEffectsActive() const;
    void SetPostEffectsActive(bool isActive);
    void OnRestart();

    void OnUpdate() override;
    void OnDisable() override { DestroyPostEffects(); }

private:
    void CreatePostEffects();
    void DestroyPostEffects();

    Ref<Node> m_postEffectsInstance;
    Ref<PostEffectsCameraController> m_postEffectsScript;
};

}  // namespace torvex::game
