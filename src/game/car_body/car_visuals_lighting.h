// A car's lamps, and what its materials know of the light of the place.
#pragma once

#include "engine/render/mesh.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/scenery/spline_lighting.h"

namespace torvex::game {

class CarLightGroundGlow;

struct CarLighting {
    // ---- the template
    float RearLightBrightness = 0.5f;
    float HeadlightOffset = 0, HeadlightWidthScale = 1, BrakelightOffset = 0, BrakelightWidthScale = 1;

    // ---- lamps: glass, halo, and light on the road, which is none by day
    Shared<Material> BrakeLightMaterial, HeadLightMaterial, BrakeLightGlowMaterial, HeadLightGlowMaterial;
    Vector4 BrakeLightGlowColor{0}, HeadLightGlowColor{0};
    std::vector<Ref<MeshRenderer>> HeadlightGlows, BrakelightGlows;
    Ref<CarLightGroundGlow> CarHeadlightGroundGlow, CarBrakelightGroundGlow;
    float BrakeLightTimer = 0, MainLightTimer = 0;  // how far they are lit, 0 to 1

    // ---- the light that the materials hold
    InterpolatedSplineLightingNode LastActiveInterpolatedSplineLightingNode;
    ActiveReflectionCubemaps LastActiveReflectionCubemaps;
    int LastSpecLightCount = -1;

    // ---- the parameters that change while it drives
    const PropertyID LightAmbientColorPropertyID{"_LightAmbientColor"}, LightDirsPropertyID{"_LightDirs"},
        LightColorsPropertyID{"_LightColors"}, ReflectionCubemapBlendID{"_ReflectionCubemapBlend"};
    const PropertyID EmissiveMasksPropertyID{"_EmissiveMasks"}, ColorPropertyID{"_Color"};
    std::vector<game::ReflectionCubemapPropertyIDs> ReflectionCubemapPropertyIDs;  // by slot

    void InitShaderProperties();
    void ClearCachedLightingData();  // all is written anew
    void UpdateLights(bool brakeLightsOn, bool mainLightsOn, bool instant);
};

}  // namespace torvex::game
