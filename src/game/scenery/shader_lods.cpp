/*
 * Keeps the current shader level and the features that hang on it, and offers them on a developer
 * page. SetLod is the centre: it switches the global keywords and then resets each feature to what
 * suits the level. Particle shading also has a keyword; blending and the number of specular lights
 * are plain values for others to ask for.
 */
#include "game/scenery/shader_lods.h"

#include "engine/devgui/pages.h"
#include "engine/render/material.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

constexpr float kControlWidth = 75;

// A button for each number but the present one.
void NumberRow(const char* label, std::initializer_list<int> numbers, int present, void (*set)(int)) {
    GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label);
    for (const int number : numbers) {
        GuiEnable enable(number != present);
        if (Gui::Button(std::to_string(number), Width(kControlWidth))) set(number);
    }
}

void ToggleRow(const char* label, bool isOn, void (*set)(bool)) {
    GuiHorizontal row(GuiAlign::Left);
    Gui::Label(label);
    // isOn is a copy; the real flag changes only through set, which can update a keyword along
    // with it.
    if (GuiThings::Toggle(isOn, Width(kControlWidth))) set(isOn);
}

// Initialising this constant adds the page at program start; its value isn't needed.
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("Shaders", &ShaderLods::RenderDebugPanel);

}  // namespace

DESCRIBE(ShaderLodsControl, Component) {
    OPERATIONS(SetLod, EnableParticleShading, EnableReflectionCubemapBlending, SetMaxSpecularLights);
}

void ShaderLods::SetLodFromDeviceQuality() {
    // Indexed by the device quality, so the order must follow that enum. The last two qualities
    // share the highest level.
    constexpr int kByQuality[] = {LowLod, MidLod, HighLod, HighLod};
    SetLod(kByQuality[static_cast<size_t>(DeviceQuality::GetQuality())]);
}

void ShaderLods::SetLod(int lod) {
    Debug::Log(Topic::Shader, "ShaderLods:SetLod - setting Lod to {0}", lod);
    s_lod = lod;
    // Level 0 is the richest. Just the keyword of the new level is on; a number outside 0 to 2
    // would leave all three off.
    for (const int level : {HighLod, MidLod, LowLod})
        ShaderGlobals::SetKeyword(GetLodKeyword(level), level == lod);
    EnableParticleShading(lod == HighLod);
    EnableReflectionCubemapBlending(lod == HighLod);
    SetNumSpecularLights(lod == HighLod ? MaxSpecularLights : MinSpecularLights);
}

void ShaderLods::EnableParticleShading(bool enable) {
    s_particleShading = enable;
    ShaderGlobals::SetKeyword(ParticleShadingKeyword, enable);
}

void ShaderLods::RenderDebugPanel() {
    NumberRow("Shader LOD:", {HighLod, MidLod, LowLod}, s_lod, &SetLod);
    ToggleRow("Particle Shading:", s_particleShading, &EnableParticleShading);
    ToggleRow("Reflection Cubemap Blending:", s_blending, &EnableReflectionCubemapBlending);
    NumberRow("Specular Lights:", {MinSpecularLights, MaxSpecularLights}, s_specularLights,
              &SetNumSpecularLights);
}

}  // namespace torvex::game
