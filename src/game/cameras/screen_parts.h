// Small parts for scenes whose cameras draw into textures.
#pragma once

#include "engine/render/texture.h"
#include "engine/uikit/image.h"

namespace torvex::game {

// On a camera: while that draws, the window shows a texture, below all UI.
class CameraBlitToScreen : public Component {
    REGISTERED(CameraBlitToScreen)
public:
    Shared<RenderTexture> renderTexture;  // none: the window stays as it is

    void OnLateUpdate() override;
    void OnDisable() override;

private:
    Ref<RawImage> m_screen;
};

// Above stand-ins that only cameras for distances see. Scenes keep them switched off, out of the way of who builds them.
class DepthProxyController : public Component {
    REGISTERED(DepthProxyController)
public:
    void OnStart() override;
};

// Marks a pane that shows what is behind it out of focus.
class BlurredPlane : public Component {
    REGISTERED(BlurredPlane)
};

}  // namespace torvex::game
