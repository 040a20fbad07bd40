#include "game/scenery/device_materials.h"

#include "game/base/game.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {

DESCRIBE(DisableOnLowPower, Component) { FIELDS(m_disableBelow); }
DESCRIBE(MaterialSwap, Component) { FIELDS(m_shaderToSwapOut, m_materialToSwapIn, m_maxQualityThreshold); }
DESCRIBE(TierMaterialSwap, Component) { FIELDS(m_tier1, m_tier2, m_tier3, m_tier4, m_tier5); }

void DisableOnLowPower::OnCreate() {
    if (DeviceQuality::GetQuality() < m_disableBelow) GetNode()->SetActive(false);
}

void MaterialSwap::OnCreate() {
    if (DeviceQuality::GetQuality() > m_maxQualityThreshold) return;
    for (const Ref<MeshRenderer>& renderer : GetNode()->FindAllInChildren<MeshRenderer>(Inactive::Too))
        for (int slot = 0; slot < renderer->SlotCount(); ++slot)
            if (const Shared<Material> own = renderer->SharedMaterial(slot);
                own && own->GetShader() == m_shaderToSwapOut.Get())
                renderer->SetMaterial(slot, m_materialToSwapIn.Get());
}

void TierMaterialSwap::OnCreate() {
    const Ref<MeshRenderer> renderer = Find<MeshRenderer>();
    const Shared<UserTier> tier = Game::Exists() && Game::UserTierManager()
                                      ? Game::UserTierManager()->CurrentCampaignUserTier()
                                      : nullptr;
    if (!renderer || !tier) return;
    const Asset<Material>* const materials[] = {&m_tier1, &m_tier2, &m_tier3, &m_tier4, &m_tier5};
    const int index = tier->tierIndex - 1;
    if (index >= 0 && index < static_cast<int>(std::size(materials)))
        renderer->SetMaterial(0, materials[index]->Get());
}

}  // namespace torvex::game
