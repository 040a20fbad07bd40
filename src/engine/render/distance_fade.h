// Fades and shrinks a thing as the camera comes close, so that it never fills the picture.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/mesh.h"

namespace torvex {

// Fades the colour "_Color" or "_MainColor" of its node's mesh.
class DistanceFade : public Component {
    REGISTERED(DistanceFade)
public:
    // Metres at which it is gone, and from which on it is whole.
    float m_distanceOpacity0 = 20, m_distanceOpacity1 = 40;
    float m_distanceScale0 = 10, m_distanceScale1 = 30;

    void OnCreate() override;
    void OnUpdate() override;

private:
    Shared<Material> m_material;  // its own
    Ref<Camera> m_mainCamera;
    Vector3 m_defaultScale{1};
};

}  // namespace torvex
