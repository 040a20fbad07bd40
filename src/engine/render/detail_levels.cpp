#include "engine/render/detail_levels.h"

#include "engine/render/camera.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

// A thing comes this much nearer than where it lost detail before it gets it back, so that none flickers when the
// camera keeps its distance.
constexpr float kReturn = 0.88f;

}  // namespace

DESCRIBE_VALUE(DetailLevels::Level) { FIELDS(m_nodes, m_maxDistance); }
DESCRIBE(DetailLevels, Component) { FIELDS(m_levels, m_radius); }

// Reads all looks now, so that no frame waits for a file later.
void DetailLevels::OnStart() {
    if (!Renderer::IsRunning()) return;
    for (const Level& level : m_levels)
        for (const Ref<Node>& node : level.m_nodes)
            if (node)
                if (const Ref<MeshRenderer> look = node->Find<MeshRenderer>()) look->GetMesh();
}

void DetailLevels::OnLateUpdate() {
    const Ref<Camera> camera = Renderer::isExpected ? Camera::Main() : nullptr;
    if (!camera) return;
    const size_t level =
        Choose(glm::distance(camera->GetNode()->Position(), GetNode()->Position()) - m_radius);
    if (m_shown != level) Show(level);
}

size_t DetailLevels::Choose(float away) const {
    constexpr float kPlain = 0.8f;  // plain shaders show few details anyhow
    const QualityLevel& quality = Quality::Current();
    const float reach = quality.detail * (quality.isPlain ? kPlain : 1);
    size_t level = 0;
    for (; level < m_levels.size(); ++level) {
        const bool isCloser = m_shown && level < *m_shown;
        if (away <= m_levels[level].m_maxDistance * reach * (isCloser ? kReturn : 1)) break;
    }
    return level;
}

void DetailLevels::Show(size_t level) {
    m_shown = level;
    for (size_t i = 0; i < m_levels.size(); ++i)
        for (const Ref<Node>& node : m_levels[i].m_nodes)
            if (node) node->SetActive(i == level);
}

}  // namespace torvex
