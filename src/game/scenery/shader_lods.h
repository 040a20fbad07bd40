// How much the shaders do, by the quality of the device.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class ShaderLods {
public:
    static constexpr int HighLod = 0, MidLod = 1, LowLod = 2;
    static constexpr int MinSpecularLights = 1, MaxSpecularLights = 2;
    static constexpr const char* ParticleShadingKeyword = "PARTICLE_SHADING";

    static void Create() { SetLodFromDeviceQuality(); }
    static void SetLodFromDeviceQuality();
    // With the features that belong to it. Each can be changed afterwards, until the next level is set.
    static void SetLod(int lod);
    static std::string GetLodKeyword(int lod) { return Format("SHADER_LOD_{0}", lod); }

    static void EnableParticleShading(bool enable);
    static void EnableReflectionCubemapBlending(bool enable) { s_blending = enable; }
    static void SetNumSpecularLights(int count) { s_specularLights = count; }

    static void RenderDebugPanel();

    static int Lod() { return s_lod; }
    static bool ParticleShading() { return s_particleShading; }
    static bool ReflectionCubemapBlending() { return s_blending; }
    static int NumSpecularLights() { return s_specularLights; }

private:
    static inline int s_lod = HighLod, s_specularLights = MaxSpecularLights;
    static inline bool s_particleShading = true, s_blending = true;
};

// The same switches for buttons and timelines.
class ShaderLodsControl : public Component {
    REGISTERED(ShaderLodsControl)
public:
    void SetLod(int32_t lod) { ShaderLods::SetLod(lod); }
    void EnableParticleShading(bool enable) { ShaderLods::EnableParticleShading(enable); }
    void EnableReflectionCubemapBlending(bool enable) { ShaderLods::EnableReflectionCubemapBlending(enable); }
    void SetMaxSpecularLights(int32_t count) { ShaderLods::SetNumSpecularLights(count); }
};

}  // namespace torvex::game
