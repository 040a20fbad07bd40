// Precomputed occlusion culling along a road: what hills hide from there isn't drawn.
#pragma once

#include "engine/render/mesh.h"

namespace torvex {

class Camera;

// Stands on the node whose children are left out. A camera that isn't near the road sees all of them.
class OcclusionSets : public Component {
    REGISTERED(OcclusionSets)
public:
    // A part of the road, from its middle.
    struct View {
        REGISTERED_VALUE(View)
        Vector3 m_position{0};
        std::string m_children;  // one letter for each: "-" where it is hidden
    };

    void OnStart() override;

private:
    const View* ViewOf(const Camera& camera) const;
    void Show(const View* view);

    std::vector<View> m_views;
    float m_radius = 0, m_height = 0;  // metres round a view, and above it, for which it holds
    std::vector<std::vector<Ref<MeshRenderer>>> m_renderers;  // of each child
    const View* m_shown = nullptr;
};

}  // namespace torvex
