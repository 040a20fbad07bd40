/*
 * Each update sets the opacity and scale of its node from the distance to the main camera, using
 * the material and starting scale taken in OnCreate.
 */
#include "engine/render/distance_fade.h"

namespace torvex {

DESCRIBE(DistanceFade, Component) {
    FIELDS(m_distanceOpacity0, m_distanceOpacity1, m_distanceScale0, m_distanceScale1);
}

void DistanceFade::OnCreate() {
    const Ref<MeshRenderer> renderer = Find<MeshRenderer>();
    if (renderer && renderer->SlotCount() > 0) m_material = renderer->OwnMaterial(0);
    m_defaultScale = GetNode()->LocalScale();
}

void DistanceFade::OnUpdate() {
    static const PropertyID m_colorProperty("_Color"), m_mainColorProperty("_MainColor");
    if (!m_mainCamera) m_mainCamera = Camera::Main();
    // Without a material it doesn't shrink either.
    if (!m_material || !m_mainCamera) return;
    const float away = glm::distance(m_mainCamera->GetNode()->Position(), GetNode()->Position());
    const float opacity = Fraction(away, m_distanceOpacity0, m_distanceOpacity1);
    for (const PropertyID& colour : {m_colorProperty, m_mainColorProperty})
        if (m_material->Has(colour))
            m_material->Set(colour, m_material->GetColour(colour).WithAlpha(opacity));
    // Scales from the size at creation; multiplying the current scale would compound from frame to
    // frame.
    GetNode()->SetLocalScale(m_defaultScale * Fraction(away, m_distanceScale0, m_distanceScale1));
}

}  // namespace torvex
