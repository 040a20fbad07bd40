/*
 * Hides the renderers below a node's children by letters worked out beforehand for places along a
 * road. They are gathered once at the start; then each camera that draws its own background picks
 * its nearest view, whose letters set m_isOccluded.
 */
#include "engine/render/occlusion_sets.h"

#include "engine/render/camera.h"
#include "engine/render/renderer.h"

namespace torvex {

DESCRIBE_VALUE(OcclusionSets::View) { FIELDS(m_position, m_children); }
DESCRIBE(OcclusionSets, Component) { FIELDS(m_views, m_radius, m_height); }

void OcclusionSets::OnStart() {
    if (!Renderer::isExpected) return;
    // The place in m_renderers is also the place of the child's letter, so the order of the
    // children must match m_children.
    for (const Ref<Node>& child : GetNode()->Children())
        m_renderers.push_back(child->FindAllInChildren<MeshRenderer>(Inactive::Too));
    Camera::Listen(Ref<Component>(this), [this](Camera& camera) {
        // What is drawn over a finished picture has no scenery.
        if (camera.m_background != Camera::Background::Keep) Show(ViewOf(camera));
    });
}

const OcclusionSets::View* OcclusionSets::ViewOf(const Camera& camera) const {
    const Vector3 eye = camera.GetNode()->Position();
    const View* nearest = nullptr;
    // Starts at the limit, so a view outside the radius can't win.
    float least = m_radius * m_radius;
    for (const View& view : m_views) {
        const Vector3 away = eye - GetNode()->ToWorld(view.m_position);
        const float square = away.x * away.x + away.z * away.z;
        if (square > least || std::fabs(away.y) > m_height) continue;
        least = square;
        nearest = &view;
    }
    return nearest;
}

void OcclusionSets::Show(const View* view) {
    if (std::exchange(m_shown, view) == view) return;
    for (size_t i = 0; i < m_renderers.size(); ++i) {
        // Without a view, or without a letter, the child is shown.
        const bool isHidden = view && i < view->m_children.size() && view->m_children[i] == '-';
        for (const Ref<MeshRenderer>& renderer : m_renderers[i])
            if (renderer) renderer->m_isOccluded = isHidden;
    }
}

}  // namespace torvex
