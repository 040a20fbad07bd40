#include "engine/render/mesh_lod.h"

#include "core/debug.h"
#include "engine/render/quality.h"

namespace torvex {
namespace {

std::vector<MeshLod*> g_active;

}  // namespace

DESCRIBE(MeshLod, Component) {
    FIELDS(m_enableDistanceCull, m_cullDistance, m_useCentreOfBounds, m_enableDirectionalCull, m_direction,
           m_worldSpaceDirection, m_angleThreshold, m_qualityThreshold, m_shadowThreshold);
}

void MeshLod::OnEnable() { g_active.push_back(this); }
void MeshLod::OnDisable() { std::erase(g_active, this); }

void MeshLod::OnStart() {
    m_renderer = Find<MeshRenderer>();
    if (!m_renderer) {
        Debug::LogWarning("No MeshRenderer found. Disabling MeshLod script for {0}", GetNode()->Name());
        return SetEnabled(false);
    }
    if ((!m_renderer->IsEnabled() && !m_keepEnabled) || Quality::Level() < m_qualityThreshold) {
        m_renderer->SetEnabled(false);
        return SetEnabled(false);
    }
    if (Quality::Level() < m_shadowThreshold) m_renderer->SetCastsShadows(false);
    if (!m_enableDistanceCull && !m_enableDirectionalCull) SetEnabled(false);
}

void MeshLod::OnLateUpdate() {
    if (!m_mainCamera) m_mainCamera = Camera::Main();
    if (m_mainCamera) ForceUpdate(*m_mainCamera, Quality::Current().detail);
}

void MeshLod::ForceUpdateAll(const Camera& camera, float detailBias) {
    for (MeshLod* lod : g_active) lod->ForceUpdate(camera, detailBias);
}

void MeshLod::ForceUpdate(const Camera& camera, float detailBias) {
    if (!m_renderer || (!m_renderer->IsEnabled() && !m_cull)) return;
    m_cull = CheckCull(camera, detailBias);
    if (m_renderer->IsEnabled() == m_cull) m_renderer->SetEnabled(!m_cull);
}

bool MeshLod::CheckCull(const Camera& camera, float detailBias) const {
    if (m_forceOn) return false;
    if (Quality::Level() < m_qualityThreshold) return true;

    const Node& node = *GetNode();
    const Shared<Mesh> mesh = m_useCentreOfBounds ? m_renderer->GetMesh() : nullptr;
    const Vector3 point = mesh ? node.ToWorld((mesh->Low() + mesh->High()) * 0.5f) : node.Position();
    const Vector3 away = point - camera.GetNode()->Position();
    const float reach = m_cullDistance * detailBias;
    if (m_enableDistanceCull && Dot(away, away) > reach * reach) return true;
    if (!m_enableDirectionalCull) return false;

    const Vector3 facing = m_worldSpaceDirection ? m_direction : node.Rotation() * m_direction;
    const float lengths = Length(facing) * Length(away);
    const float angle =
        lengths < 1e-15f ? 0 : Degrees(std::acos(std::clamp(Dot(facing, away) / lengths, -1.0f, 1.0f)));
    return angle < 180 - m_angleThreshold;
}

}  // namespace torvex
