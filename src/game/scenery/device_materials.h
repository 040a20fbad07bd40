// What a place leaves out or draws more cheaply on weak devices, and what it shows in the colour of the player's tier.
// Each acts once, when it is created.
#pragma once

#include "engine/render/mesh.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

class DisableOnLowPower : public Component {
    REGISTERED(DisableOnLowPower)
public:
    void OnCreate() override;

private:
    DeviceQuality::Quality m_disableBelow = DeviceQuality::Quality::Low;
};

// Gives all meshes below it another material in the place of those with a certain shader.
class MaterialSwap : public Component {
    REGISTERED(MaterialSwap)
public:
    void OnCreate() override;

private:
    Asset<Shader> m_shaderToSwapOut;
    Asset<Material> m_materialToSwapIn;
    DeviceQuality::Quality m_maxQualityThreshold =
        DeviceQuality::Quality::VeryHigh;  // better ones keep theirs
};

// Its mesh wears the material of the player's tier; its own one without the game around it.
class TierMaterialSwap : public Component {
    REGISTERED(TierMaterialSwap)
public:
    void OnCreate() override;

private:
    Asset<Material> m_tier1, m_tier2, m_tier3, m_tier4, m_tier5;
};

}  // namespace torvex::game
