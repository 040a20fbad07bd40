/*
 * Switches a MeshRenderer on and off by the outcome of a cull test. OnStart settles what depends
 * on the quality level, then each late update tests against the main camera. ForceUpdateAll
 * repeats the test for another camera on all entries of g_active.
 */
#include "engine/render/mesh_lod.h"

#include "core/debug.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex {
namespace {

std::vector<MeshLod*> g_active;

}  // namespace

DESCRIBE(MeshLod, DetailCull) { FIELDS(m_useCentreOfBounds, m_shadowThreshold); }

void MeshLod::OnEnable() { g_active.push_back(this); }
void MeshLod::OnDisable() { std::erase(g_active, this); }

void MeshLod::OnStart() {
    m_renderer = Find<MeshRenderer>();
    if (!m_renderer) {
        Debug::LogWarning("No MeshRenderer found. Disabling MeshLod script for {0}", GetNode()->Name());
        return SetEnabled(false);
    }
    if ((!m_renderer->IsEnabled() && !KeepEnabled) || Quality::Level() < m_qualityThreshold) {
        m_renderer->SetEnabled(false);
        return SetEnabled(false);
    }
    if (Quality::Level() < m_shadowThreshold) m_renderer->SetCastsShadows(false);
    // Without culling by place there is nothing to test in each frame.
    if (!CullsByPlace()) SetEnabled(false);
}

void MeshLod::OnLateUpdate() {
    if (Renderer::isExpected && MainCamera()) ForceUpdate(*MainCamera(), Quality::Current().detail);
}

void MeshLod::ForceUpdateAll(const Camera& camera, float detailBias) {
    for (MeshLod* lod : g_active) lod->ForceUpdate(camera, detailBias);
}

void MeshLod::ForceUpdate(const Camera& camera, float detailBias) {
    // A renderer that is off while m_cull is false was switched off by somebody else, so it is
    // left alone.
    if (!m_renderer || (!m_renderer->IsEnabled() && !m_cull)) return;
    // ForceOn also brings back a renderer that was culled before.
    m_cull = !ForceOn && CheckCull(Point(), camera, detailBias);
    if (m_renderer->IsEnabled() == m_cull) m_renderer->SetEnabled(!m_cull);
}

Vector3 MeshLod::Point() const {
    const Shared<Mesh> mesh = m_useCentreOfBounds ? m_renderer->GetMesh() : nullptr;
    return mesh ? GetNode()->ToWorld((mesh->Low() + mesh->High()) * 0.5f) : GetNode()->Position();
}

}  // namespace torvex
