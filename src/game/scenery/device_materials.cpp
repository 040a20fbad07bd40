/*
 * Thins out scenes by the quality found at creation, so DeviceQuality::Create must run first, and
 * later changes of quality have no effect here.
 */
#include "game/scenery/device_materials.h"

namespace torvex::game {

DESCRIBE(DisableOnLowPower, Component) { FIELDS(m_disableBelow); }
DESCRIBE(MaterialSwap, Component) { FIELDS(m_shaderToSwapOut, m_materialToSwapIn, m_maxQualityThreshold); }

void DisableOnLowPower::OnCreate() {
    // The threshold itself stays on; with Low, nothing is switched off.
    if (DeviceQuality::GetQuality() < m_disableBelow) GetNode()->SetActive(false);
}

void MaterialSwap::OnCreate() {
    // A quality equal to the threshold is still swapped.
    if (DeviceQuality::GetQuality() > m_maxQualityThreshold) return;
    for (const Ref<MeshRenderer>& renderer : GetNode()->FindAllInChildren<MeshRenderer>(Inactive::Too))
        for (int slot = 0; slot < renderer->SlotCount(); ++slot)
            if (const Shared<Material> own = renderer->SharedMaterial(slot);
                own && own->GetShader() == m_shaderToSwapOut.Get())
                renderer->SetMaterial(slot, m_materialToSwapIn.Get());
}

}  // namespace torvex::game
