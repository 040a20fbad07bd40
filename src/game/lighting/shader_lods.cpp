/*
 * Turns a device's quality level, by way of a table, or a directly chosen lod into global shader
 * keywords, and derives particle shading, reflection blending and the number of specular lights
 * from that lod.
 */
#include "game/lighting/shader_lods.h"

#include "engine/render/material.h"
#include "engine/render/quality.h"

namespace torvex::game {

DESCRIBE(ShaderLodsControl, Component) {
    OPERATIONS(SetLod, EnableParticleShading, EnableReflectionCubemapBlending, SetMaxSpecularLights);
}

void ShaderLods::SetLodFromDeviceQuality() {
    constexpr int kByQuality[Quality::kLevels] = {LowLod, MidLod, HighLod, HighLod};
    SetLod(kByQuality[Quality::Level()]);
}

void ShaderLods::SetLod(int lod) {
    Debug::Log(Topic::Shader, "ShaderLods:SetLod - setting Lod to {0}", lod);
    s_lod = lod;
    // The other lods are visited too, so that the keyword of the previous one is switched off.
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

}  // namespace torvex::game
