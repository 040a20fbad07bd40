// When a thing isn't worth drawing: on a weak device, far away, or seen from behind.
#pragma once

#include "engine/render/camera.h"

namespace torvex {

class DetailCull : public Component {
    REGISTERED(DetailCull)
public:
    bool m_enableDistanceCull = true;
    float m_cullDistance = 500;  // metres
    bool m_enableDirectionalCull = false;
    Vector3 m_direction = kUp;  // where it faces
    bool m_worldSpaceDirection = false;
    float m_angleThreshold = 90;     // degrees off that, from which it is still seen
    int32_t m_qualityThreshold = 0;  // the lowest level that shows it

protected:
    bool CullsByPlace() const { return m_enableDistanceCull || m_enableDirectionalCull; }
    // A detail bias of 2 shows it up to twice as far away.
    bool CheckCull(const Vector3& point, const Camera& camera, float detailBias) const;
    const Ref<Camera>& MainCamera();

private:
    Ref<Camera> m_mainCamera;
};

}  // namespace torvex
