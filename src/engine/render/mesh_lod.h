// Culls small meshes: far away, seen from behind, or on a weak device.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/mesh.h"

namespace torvex {

// Switches the renderer of its node. While somebody else has switched that off, it stays off.
class MeshLod : public Component {
    REGISTERED(MeshLod)
public:
    bool m_enableDistanceCull = true;
    float m_cullDistance = 500;  // metres
    bool m_useCentreOfBounds = false;
    bool m_enableDirectionalCull = false;
    Vector3 m_direction = kUp;  // where it faces
    bool m_worldSpaceDirection = false;
    float m_angleThreshold = 90;                            // degrees off that, from which it is still seen
    int32_t m_qualityThreshold = 0, m_shadowThreshold = 0;  // the lowest levels that show it, and its shadow
    bool m_keepEnabled = false;                             // also when its renderer starts switched off
    bool m_forceOn = false;

    // For another camera than the main one, until the next frame.
    static void ForceUpdateAll(const Camera& camera, float detailBias);
    void ForceUpdate(const Camera& camera, float detailBias);

    void OnEnable() override;
    void OnStart() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    bool CheckCull(const Camera& camera, float detailBias) const;

    Ref<MeshRenderer> m_renderer;
    Ref<Camera> m_mainCamera;
    bool m_cull = false;
};

}  // namespace torvex
