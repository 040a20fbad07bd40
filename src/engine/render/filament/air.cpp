#include "engine/render/filament/air.h"

#include <filament-iblprefilter/IBLPrefilterContext.h>
#include <filament/Camera.h>
#include <filament/LightManager.h>
#include <filament/RenderableManager.h>
#include <filament/TextureSampler.h>
#include <filament/Viewport.h>
#include <utils/EntityManager.h>

#include "engine/render/filament/frame_of_reference.h"
#include "engine/render/filament/full_screen.h"
#include "engine/render/quality.h"

namespace torvex::gpu {
namespace {

std::unique_ptr<IBLPrefilterContext> g_filters;

fl::Texture* MakeCube(int pixels, uint8_t levels) {
    using Usage = fl::Texture::Usage;
    return fl::Texture::Builder()
        .width(static_cast<uint32_t>(pixels))
        .height(static_cast<uint32_t>(pixels))
        .levels(levels)
        .format(fl::Texture::InternalFormat::R11F_G11F_B10F)
        .sampler(fl::Texture::Sampler::SAMPLER_CUBEMAP)
        .usage(Usage::COLOR_ATTACHMENT | Usage::SAMPLEABLE)
        .build(*Engine());
}

}  // namespace

namespace {

// Paints the sky on six faces. How a face lies follows from how cubes are read.
void PaintSky(const Environment& from, fl::Texture* cube) {
    const Shared<Shader> shader = Resources::Load<Shader>("sky");
    if (!shader) return;
    const auto material = Make<Material>(shader);
    from.GetType().ForEachField(const_cast<Environment*>(&from), [&](const Field& field, void* value) {
        if (field.shape->kind == Shape::Kind::Float) material->Set(field.name, *static_cast<float*>(value));
        if (field.shape->kind == Shape::Kind::Vector3)
            material->Set(field.name, *static_cast<Vector3*>(value));
    });
    material->Set("seed", static_cast<float>(from.seed));
    material->Set("sunAt", from.ToSun());

    using fl::math::float3;
    constexpr float3 kFaces[6][3] = {
        // where u, v and the middle of a face point
        {{0, 0, -1}, {0, -1, 0}, {1, 0, 0}}, {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0}},
        {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}},   {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}},
        {{1, 0, 0}, {0, -1, 0}, {0, 0, 1}},  {{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}};
    fl::MaterialInstance* const instance = Ready(*material);
    FullScreenPass pass(instance);
    const auto pixels = static_cast<int>(cube->getWidth());
    pass.SetSize(pixels, pixels);
    for (int face = 0; face < 6; ++face) {
        material->Set("faceRight", FromLibrary(kFaces[face][0]));
        material->Set("faceUp", FromLibrary(kFaces[face][1]));
        material->Set("faceAhead", FromLibrary(kFaces[face][2]));
        fl::RenderTarget* const target =
            fl::RenderTarget::Builder()
                .texture(fl::RenderTarget::AttachmentPoint::COLOR, cube)
                .face(fl::RenderTarget::AttachmentPoint::COLOR, fl::RenderTarget::CubemapFace(face))
                .build(*Engine());
        pass.view->setRenderTarget(target);
        DrawAlone(*pass.view, false);
        pass.view->setRenderTarget(nullptr);
        Discard(target);
    }
}

// Light from above and below on a flat surface, as the plain shaders take it: the average, and how much more
// falls on a surface that looks up.
std::array<fl::math::float3, 4> AverageLight(const Environment& from) {
    const Vector3 above = from.SkyLight();
    const Vector3 average = (above + from.ground) * 0.5f, more = (above - from.ground) * 0.5f;
    return {fl::math::float3{average.x, average.y, average.z}, fl::math::float3{more.x, more.y, more.z}};
}

utils::Entity MakeSun(const Environment& from) {
    const utils::Entity sun = utils::EntityManager::get().create();
    const int pixels = Quality::Current().shadowPixels;
    fl::LightManager::ShadowOptions shadow;  // one picture of them; several lose all but the nearest
    shadow.mapSize = static_cast<uint32_t>(std::max(pixels, 8));
    // Without these the library loses all shadows as soon as the eye stands among what casts them.
    shadow.shadowNearHint = 0.3f;
    shadow.shadowFarHint = 5000;
    fl::LightManager::Builder(fl::LightManager::Type::DIRECTIONAL)
        .color({from.sunColour.x, from.sunColour.y, from.sunColour.z})
        .intensity(from.sunStrength)
        .direction(ToLibrary(-from.ToSun()))
        .castShadows(pixels > 0)
        .shadowOptions(shadow)
        .build(*Engine(), sun);
    return sun;
}

}  // namespace

Air::Air(const Environment& from) : bloom(from.bloom), exposure(from.exposure) {
    sky = MakeCube(Quality::Current().skyPixels, 0xff);
    PaintSky(from, sky);
    mirror = FilterReflections(sky);
    fl::IndirectLight::Builder light;
    light.reflections(mirror).intensity(from.ambient);
    if (Quality::Current().isPlain) light.irradiance(2, AverageLight(from).data());
    ambient = light.build(*Engine());
    AddCurtain();
    tone = fl::ColorGrading::Builder()
               .toneMapping(fl::ColorGrading::ToneMapping::ACES)
               .whiteBalance(from.warmth, 0)
               .contrast(from.contrast)
               .saturation(from.saturation)
               .build(*Engine());
    sun = MakeSun(from);

    haze.enabled = from.fogDensity > 0;
    haze.distance = from.fogStart;
    haze.density = from.fogDensity * 0.001f;
    haze.heightFalloff = from.fogHeightFalloff;
    haze.maximumOpacity = from.fogMaxOpacity;
    haze.color = {from.fog.x, from.fog.y, from.fog.z};
}

utils::Entity Air::CurtainEntity() const { return curtain ? curtain->entity : utils::Entity(); }
void Air::AddCurtain() {
    const Shared<Shader> shader = Resources::Load<Shader>("skyview");
    if (!shader) return;
    curtainMaterial = Make<Material>(shader);
    fl::MaterialInstance* const instance = Ready(*curtainMaterial);
    curtainMaterial->m_gpu->skyCubes.clear();  // or it would get the small cube that things mirror
    instance->setParameter(
        "cube", sky,
        fl::TextureSampler(fl::TextureSampler::MinFilter::LINEAR, fl::TextureSampler::MagFilter::LINEAR));
    instance->setParameter("isPlain", Quality::Current().isPlain);
    curtain = std::make_unique<Curtain>(instance);
}

Air::~Air() {
    if (!Engine()) return;
    curtain = nullptr;
    curtainMaterial = nullptr;
    Engine()->destroy(ambient);
    Engine()->destroy(tone);
    Discard(sun);
    Discard(sky);
    Discard(mirror);
}

fl::Texture* FilterReflections(fl::Texture* cube) {
    if (!g_filters) g_filters = std::make_unique<IBLPrefilterContext>(*Engine());
    IBLPrefilterContext::SpecularFilter::Config config;
    config.sampleCount = static_cast<uint16_t>(Quality::Current().mirrorSamples);
    IBLPrefilterContext::SpecularFilter filter(*g_filters, config);
    return filter(cube, MakeCube(Quality::Current().mirrorPixels, config.levelCount));
}
void ForgetFilters() { g_filters = nullptr; }

}  // namespace torvex::gpu
