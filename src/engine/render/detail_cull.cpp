/*
 * Decides whether a thing at a point can be skipped for a camera, testing quality level first,
 * then distance, then viewing direction.
 */
#include "engine/render/detail_cull.h"

#include "engine/render/quality.h"

namespace torvex {

DESCRIBE(DetailCull, Component) {
    FIELDS(m_enableDistanceCull, m_cullDistance, m_enableDirectionalCull, m_direction, m_worldSpaceDirection,
           m_angleThreshold, m_qualityThreshold);
}

const Ref<Camera>& DetailCull::MainCamera() {
    if (!m_mainCamera) m_mainCamera = Camera::Main();
    return m_mainCamera;
}

bool DetailCull::CheckCull(const Vector3& point, const Camera& camera, float detailBias) const {
    if (Quality::Level() < m_qualityThreshold) return true;
    const Vector3 away = point - camera.GetNode()->Position();
    const float reach = m_cullDistance * detailBias;
    if (m_enableDistanceCull && Dot(away, away) > reach * reach) return true;
    if (!m_enableDirectionalCull) return false;

    const Vector3 facing = m_worldSpaceDirection ? m_direction : GetNode()->Rotation() * m_direction;
    const float lengths = Length(facing) * Length(away);
    const float angle =
        lengths < 1e-15f ? 0 : Degrees(std::acos(std::clamp(Dot(facing, away) / lengths, -1.0f, 1.0f)));
    // The angle lies between the facing and the line from camera to point, so 180 means seen
    // head-on. A threshold of 60 culls below 120. Zero lengths count as angle 0, as if seen from
    // behind.
    return angle < 180 - m_angleThreshold;
}

}  // namespace torvex
