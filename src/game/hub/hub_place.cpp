/*
 * Switches a room on or off together with the reflections that its cars show, and dresses meshes
 * by the player's tier. A room being shown hands its own cubemaps to the shared set, and one being
 * hidden has that set searched for again. Two small queries tell whether a popup or an overlay is
 * open, and answer no when there is no screen manager.
 */
#include "game/hub/hub_place.h"

#include "engine/uikit/screens/screen_manager.h"
#include "game/base/game.h"
#include "game/player/user_tier_manager.h"
#include "game/scenery/realtime_reflection.h"
#include "game/scenery/reflection_cubemap.h"

namespace torvex::game {

DESCRIBE(HubPlace, EventSubscriber) { FIELDS(m_realtimeReflections); }
DESCRIBE(TierMaterialSwap, Component) { FIELDS(m_tier1, m_tier2, m_tier3, m_tier4, m_tier5); }

void HubPlace::Show(bool isActive) {
    m_isSetup = false;
    GetNode()->SetActive(isActive);
    if (!isActive) return ReflectionCubemaps::Find();  // after a photograph, another place is still visible
    UseOwnCubemaps();
    if (m_realtimeReflections)
        m_realtimeReflections->SetResolution(DeviceQuality::FrontendRealtimeReflectionResolution());
}

// The place's lighting makes them, so there is no list in the template.
void HubPlace::UseOwnCubemaps() const {
    auto cubemaps = GetNode()->FindAllInChildren<ReflectionCubemap>();
    // With no cubemaps of its own, the room leaves the assigned ones untouched.
    if (cubemaps.empty()) return Debug::LogError("{0}:Setup - empty cubemaps list found.", GetNode()->Name());
    ReflectionCubemaps::Assign(std::move(cubemaps));
}

void TierMaterialSwap::OnCreate() {
    const Ref<MeshRenderer> renderer = Find<MeshRenderer>();
    const Shared<UserTier> tier = Game::Exists() && Game::UserTierManager()
                                      ? Game::UserTierManager()->CurrentCampaignUserTier()
                                      : nullptr;
    if (!renderer || !tier) return;
    const Asset<Material>* const materials[] = {&m_tier1, &m_tier2, &m_tier3, &m_tier4, &m_tier5};
    // Tiers count from 1 and the array from 0, so tier 3 takes materials[2]. A tier outside 1 to 5
    // leaves the mesh as it is.
    const int index = tier->tierIndex - 1;
    if (index >= 0 && index < static_cast<int>(std::size(materials)))
        renderer->SetMaterial(0, materials[index]->Get());
}

bool IsAnyPopupOpen() {
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    return screens && screens->IsAnyPopupOpen();
}

bool IsOverlayOpen(OverlayNames name) {
    const Ref<VantorScreenManager> screens = First<VantorScreenManager>();
    return screens && screens->IsOverlayOpen(name);
}

}  // namespace torvex::game
