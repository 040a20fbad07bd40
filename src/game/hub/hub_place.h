// Base of the rooms in which cars are shown. One is visible at a time; a hidden one still hears events.
#pragma once

#include "engine/engine.h"
#include "engine/render/mesh.h"
#include "engine/uikit/screens/names.h"

namespace torvex::game {

class RealtimeReflection;

class HubPlace : public EventSubscriber {
    REGISTERED(HubPlace)
public:
    bool IsSetup() const { return m_isSetup; }
    const Ref<RealtimeReflection>& RealtimeReflections() const { return m_realtimeReflections; }

protected:
    // Shows the place and makes cars reflect it, or hides it. It isn't set up yet either way.
    void Show(bool isActive);
    void UseOwnCubemaps() const;

    bool m_isSetup = false;

private:
    Ref<RealtimeReflection> m_realtimeReflections;
};

// Its mesh wears the material of the player's tier; its own one without the game around it.
class TierMaterialSwap : public Component {
    REGISTERED(TierMaterialSwap)
public:
    void OnCreate() override;

private:
    Asset<Material> m_tier1, m_tier2, m_tier3, m_tier4, m_tier5;
};

bool IsAnyPopupOpen();
bool IsOverlayOpen(OverlayNames name);

}  // namespace torvex::game
