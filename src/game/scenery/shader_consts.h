// What a scene tells all shaders, and which of them it wants ready before they are seen.
#pragma once

#include "engine/engine.h"
#include "engine/render/light.h"
#include "engine/render/texture.h"
#include "game/data/looks/car_paint_library.h"

namespace torvex::game {

class ShaderConsts : public Component, public ShaderColours {
    REGISTERED(ShaderConsts)
public:
    // Cars show one of their values instead of their look.
    NESTED_ENUM(DebugMode, int32_t, Off, Albedo, Roughness, Metalness, Occlusion, Normals, VertexColours,
                Chrome)

    // Of the light that is baked into rooms and under street lamps, and of the gloss of floors and roads.
    float LightmapScale = 2, LightmapSpecScale = 1;
    // The least that paint mirrors from below and from above, so that a car keeps its shape in the dark.
    Colour ReflectionCubemapAmbientColor{0.1f, 0.1f, 0.1f, 0},
        ReflectionCubemapSkyColor{0.25f, 0.25f, 0.25f, 0};
    Ref<Light> m_directionalLight;           // else the scene's first sun, or that of its sky
    float m_fogLightScatterFalloff = 1;      // the higher, the closer round the sun the haze shines
    DebugMode m_debugMode = DebugMode::Off;  // counts in development builds
    float m_debugChromeRoughness = 0;
    bool ConstsInitialised = false;

    void SetDebugMode(DebugMode mode);
    void SetDebugChromeRoughness();

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    void PublishEnvironmentLight() const;
};

// The first use of a shader stops the game for a moment. So each is used once where nobody looks.
class ShaderWarmup {
public:
    static constexpr const char* kPrefix = "ShaderVariants_";  // of a list in content/data; then "Scene_Lod0"

    static inline std::vector<std::string> Variants;  // names of shaders
    static Routine Warmup();
    static bool Warming() { return s_warming; }

private:
    static inline bool s_warming = false;
};

// For tables of light that shaders look into.
class LightingTextures : public Component {
    REGISTERED(LightingTextures)
public:
    static constexpr TextureFormat desiredTextureFormats[] = {
        TextureFormat::RHalf,   TextureFormat::RFloat,   TextureFormat::RGHalf,
        TextureFormat::RGFloat, TextureFormat::RGBAHalf, TextureFormat::RGBAFloat};

    // In the first of those that the device has. It has no mip levels and ends at its edges.
    static Shared<RenderTexture> CreateTexture(int width, int height);
    static float RoughnessToSpecPower(float roughness);
};

}  // namespace torvex::game
