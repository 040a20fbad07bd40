#include "engine/render/detail_levels.h"

#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"

namespace torvex {

DESCRIBE_VALUE(DetailLevels::Level) { FIELDS(m_nodes, m_until); }
DESCRIBE(DetailLevels, Component) { FIELDS(m_levels, m_radius); }

// Reads all looks now, so that no frame waits for a file later.
void DetailLevels::OnStart() {
    for (const Level& level : m_levels)
        for (const Ref<Node>& node : level.m_nodes)
            if (node)
                if (const Ref<MeshRenderer> look = node->Find<MeshRenderer>()) look->GetMesh();
}

void DetailLevels::OnLateUpdate() {
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const float away = glm::distance(camera->GetNode()->Position(), GetNode()->Position()) - m_radius;
    size_t level = 0;
    while (level < m_levels.size() && away > m_levels[level].m_until * Quality::Current().detail) ++level;
    if (m_shown != level) Show(level);
}

void DetailLevels::Show(size_t level) {
    m_shown = level;
    for (size_t i = 0; i < m_levels.size(); ++i)
        for (const Ref<Node>& node : m_levels[i].m_nodes)
            if (node) node->SetActive(i == level);
}

}  // namespace torvex
