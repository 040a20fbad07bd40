// Augmented reality: a camera's view of a room, and the floors found in it. A desktop has no such camera, so the
// template ArRoom stands in for it; its floor is found after a moment.
#pragma once

#include "engine/render/camera.h"

namespace torvex::game {

class ArCameraManager : public Component {
    REGISTERED(ArCameraManager)
public:
    bool HasPlane() const { return Clock::RealTime() >= m_planeTime; }
    std::optional<Vector3> HitTest(const Vector2& pixel) const;  // the point of a floor that is seen there

    void OnCreate() override { m_planeTime = Clock::RealTime() + m_scanSeconds; }

private:
    Ref<Camera> m_camera;
    float m_planeSize = 4;  // metres along each side, around this node
    float m_scanSeconds = 0.5f;
    double m_planeTime = 0;
};

}  // namespace torvex::game
