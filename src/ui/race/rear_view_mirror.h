// What the player would see in the mirror of his car.
#pragma once

#include "engine/render/camera.h"
#include "engine/uikit/image.h"

namespace torvex::game {

class RearViewMirror : public Component {
    REGISTERED(RearViewMirror)
public:
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;

private:
    void FitPicture();

    std::pair<int, int> m_size;  // pixels
    Ref<RawImage> m_image;
    Ref<Camera> m_camera;  // in the scene; none while nobody looks
};

}  // namespace torvex::game
