// What a place leaves out or draws more cheaply on weak devices. Each acts once, when it is created.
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

}  // namespace torvex::game
