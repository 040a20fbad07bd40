/*
 * Publishes a scene's lighting values as shader globals and handles the list of shaders to warm
 * up. OnCreate picks that list by scene and shader level, so the level has to be set before. The
 * first OnUpdate sends the constants and the main light, once. Warmup later works through the
 * static list while a flag tells others that it is running. The texture helpers at the end stand
 * apart from this.
 */
#include "game/scenery/shader_consts.h"

#include "engine/object/scene.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "engine/render/warmup.h"
#include "engine/resource/string_list_asset.h"
#include "game/scenery/shader_lods.h"

namespace torvex::game {

DESCRIBE(ShaderConsts, Component) {
    FIELDS(LightmapScale, LightmapSpecScale, ReflectionCubemapAmbientColor, ReflectionCubemapSkyColor,
           m_directionalLight, m_fogLightScatterFalloff, m_debugMode, m_debugChromeRoughness);
}
DESCRIBE(LightingTextures, Component) {}

void ShaderConsts::OnCreate() {
    const std::string name =
        Format("{0}{1}_Lod{2}", ShaderWarmup::kPrefix, Scenes::Current(), ShaderLods::Lod());
    // The path is looked up first, so a scene without a list is no failed load. It gets an empty
    // one, which also drops the names left by the scene before.
    const Shared<StringListAsset> list = Resources::PathOf(DataAsset::kFolder, name).empty()
                                             ? nullptr
                                             : Resources::Load<StringListAsset>(name);
    ShaderWarmup::Variants = list ? list->Strings : std::vector<std::string>();
    Debug::Log(Topic::Shader, "Shaders to warm up: {0}{1}", name, list ? "" : ", which doesn't exist");
    SetDebugMode(Debug::isDebugBuild ? m_debugMode : DebugMode::Off);
}

void ShaderConsts::OnUpdate() {
    // Clearing ConstsInitialised makes the next update send everything again; changed fields have
    // no effect until then.
    if (std::exchange(ConstsInitialised, true)) return;
    ShaderGlobals::Set("_LightmapScale", LightmapScale);
    ShaderGlobals::Set("_LightmapSpecScale", LightmapSpecScale);
    const auto asItIs = [](const Colour& colour) { return Vector4(colour.r, colour.g, colour.b, colour.a); };
    ShaderGlobals::Set("_ReflectionCubemapAmbientColor", asItIs(ReflectionCubemapAmbientColor));
    ShaderGlobals::Set("_ReflectionCubemapSkyColor", asItIs(ReflectionCubemapSkyColor));
    const float falloff = m_fogLightScatterFalloff;
    // 1 is the neutral value and becomes 0. Below it the scale is ten times steeper: 0.5 becomes
    // -5, while 3 becomes 2.
    ShaderGlobals::Set("_FogLightScatterFalloff", (falloff - 1) * (falloff < 1 ? 10.0f : 1.0f));
    PublishEnvironmentLight();
}

void ShaderConsts::PublishEnvironmentLight() const {
    const auto publish = [](const Vector3& toLight, const Colour& c, float i) {
        ShaderGlobals::Set("_EnvLightDir", Vector4(toLight, 0));
        ShaderGlobals::Set("_EnvLightColor", ToLinear({c.r * i, c.g * i, c.b * i, c.a * i}));
    };
    std::vector<Ref<Light>> lights = All<Light>();
    // The chosen light goes in front so that it wins over the others. If it is null or no sun, the
    // loop passes on to the next.
    lights.insert(lights.begin(), m_directionalLight);
    for (const Ref<Light>& light : lights)
        if (light && light->m_kind == Light::Kind::Sun)
            return publish(-light->GetNode()->Forward(), light->m_colour, light->m_strength);

    const Ref<SceneLighting> scene = First<SceneLighting>();
    const auto sky =
        scene && !scene->environment.empty() ? Resources::Load<Environment>(scene->environment) : nullptr;
    // With neither a sun nor a sky, the globals keep the values they had.
    if (!sky) return;
    const Vector3 colour = glm::sqrt(sky->sunColour);  // a sky tells light, not colours
    // publish multiplies colour by strength and then converts to linear, so both go in as roots:
    // 0.25 at strength 4 becomes 0.5 * 2 = 1, the root of their product.
    publish(sky->ToSun(), {colour.x, colour.y, colour.z}, std::sqrt(sky->sunStrength));
}

// Keywords are global and would otherwise stay on after this component is gone.
void ShaderConsts::OnDestroy() { SetDebugMode(DebugMode::Off); }

void ShaderConsts::SetDebugMode(DebugMode mode) {
    // In the order of DebugMode without Off: keyword i belongs to mode i + 1, so Off matches none
    // and clears them all. A new mode needs its keyword at the same place.
    constexpr const char* kKeywords[] = {"DEBUG_ALBEDO",    "DEBUG_ROUGHNESS", "DEBUG_METALNESS",
                                         "DEBUG_OCCLUSION", "DEBUG_NORMALS",   "DEBUG_VERTEX_COLOURS",
                                         "DEBUG_CHROME"};
    m_debugMode = mode;
    for (int i = 0; i < std::ssize(kKeywords); ++i)
        ShaderGlobals::SetKeyword(kKeywords[i], i + 1 == static_cast<int>(mode));
    if (mode == DebugMode::Chrome) SetDebugChromeRoughness();
}
void ShaderConsts::SetDebugChromeRoughness() {
    ShaderGlobals::Set("_DebugChromeRoughness", m_debugChromeRoughness);
}

Routine ShaderWarmup::Warmup() {
    // Also when the routine is stopped in between.
    struct Flag {
        Flag() { s_warming = true; }
        ~Flag() { s_warming = false; }
    } flag;
    co_await NextFrame();
    WarmUp(Variants);
    co_await Renderer::FrameShown(/*hasScene:*/ true);
}

Shared<RenderTexture> LightingTextures::CreateTexture(int width, int height) {
    RenderTexture::Form form;
    // The formats are tried in their listed order. The choice is stored inside the log call's
    // arguments, so that line can't be dropped without losing it.
    if (const auto best = std::ranges::find_if(desiredTextureFormats, IsSupported);
        best != std::end(desiredTextureFormats))
        Debug::Log(Topic::Shader, "Tables of light are kept as {0}", form.format = *best);
    else
        Debug::LogError("This device has no textures for tables of light; they are kept as {0}", form.format);
    const auto texture = Make<RenderTexture>(width, height, form);
    texture->m_isTrilinear = texture->m_repeats = false;
    return texture;
}

float LightingTextures::RoughnessToSpecPower(float roughness) {
    // For a roughness from 0 to 1 the logarithm gets 0.998 to 0.03, never 1 or 0, so the division
    // holds. Squaring removes the minus sign: 0 gives about 25 million, 1 about 8.
    const double root = 10 / std::log((1.0 - roughness) * 0.968 + 0.03);
    return static_cast<float>(root * root);
}

}  // namespace torvex::game
