// Culls small meshes: far away, seen from behind, or on a weak device.
#pragma once

#include "engine/render/detail_cull.h"
#include "engine/render/mesh.h"

namespace torvex {

// Switches the renderer of its node. While somebody else has switched that off, it stays off.
class MeshLod : public DetailCull {
    REGISTERED(MeshLod)
public:
    bool m_useCentreOfBounds = false;  // distances count from there, not from its node
    int32_t m_shadowThreshold = 0;     // the lowest level that shows its shadow
    bool KeepEnabled = false;          // also when its renderer starts switched off
    bool ForceOn = false;

    // For another camera than the main one, until the next frame.
    static void ForceUpdateAll(const Camera& camera, float detailBias);
    void ForceUpdate(const Camera& camera, float detailBias);

    void OnEnable() override;
    void OnStart() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    Vector3 Point() const;

    Ref<MeshRenderer> m_renderer;
    bool m_cull = false;
};

}  // namespace torvex
