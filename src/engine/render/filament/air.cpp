/*
 * Turns the values of an environment into what a scene needs to show it. PaintNext has two
 * painters fill a cube with the sky, one face per call, and the sixth call goes on to Complete,
 * which filters that cube for reflections and then builds the lights, curtain, tone mapping and
 * fog. Until then those stay null or at their defaults. At plain quality the curtain reads a flat
 * map instead of the cube, and UpdateMap paints that map from the cube.
 */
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

// Made at the first filtering and kept for later ones. It holds on to the engine it was made with,
// so ForgetFilters has to run before that engine goes; the next filtering then makes another.
std::unique_ptr<IBLPrefilterContext> g_filters;
const fl::TextureSampler kSmooth(fl::TextureSampler::MinFilter::LINEAR,
                                 fl::TextureSampler::MagFilter::LINEAR);

fl::Texture* MakeCube(int pixels, uint8_t levels) {
    using Usage = fl::Texture::Usage;
    // The faces are drawn into and later sampled, which takes both usages. The library lowers a
    // number of levels that is too high for the size to the most that fit.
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

// Fills parts of the sky's cube with one shader, which gets the colours of the environment.
class SkyPainter {
public:
    SkyPainter(const Environment& from, const char* shader)
        : m_material(Make<Material>(Resources::Load<Shader>(shader))), m_pass(Ready(*m_material)) {
        // A float or vector field becomes the shader value of the same name; fields of other kinds
        // are skipped. The cast only serves the signature, since the callback just reads.
        from.GetType().ForEachField(const_cast<Environment*>(&from), [&](const Field& field, void* value) {
            if (field.shape->kind == Shape::Kind::Float)
                m_material->Set(field.name, *static_cast<float*>(value));
            if (field.shape->kind == Shape::Kind::Vector3)
                m_material->Set(field.name, *static_cast<Vector3*>(value));
        });
        m_material->Set("seed", static_cast<float>(from.seed));
        m_material->Set("sunAt", from.ToSun());
    }

    // The rows of a face from one share of its height to another.
    void Paint(fl::Texture* cube, int face, float first, float end) {
        using fl::math::float3;
        // Where u, v and the middle of a face point. It follows from how cubes are read.
        constexpr float3 kFaces[6][3] = {
            {{0, 0, -1}, {0, -1, 0}, {1, 0, 0}}, {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0}},
            {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}},   {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}},
            {{1, 0, 0}, {0, -1, 0}, {0, 0, 1}},  {{-1, 0, 0}, {0, -1, 0}, {0, 0, -1}}};
        const auto& [right, up, ahead] = kFaces[face];
        // Over the viewport y runs from -1 to 1, and faceAhead plus y times faceUp has to give the
        // directions of just these rows. For the share 0 to 0.5, up is halved and ahead moves by
        // up * -0.5, so y = -1 gives ahead - up and y = 1 gives ahead. The table is in the
        // library's coordinates, hence FromLibrary.
        m_material->Set("faceRight", FromLibrary(right));
        m_material->Set("faceUp", FromLibrary(up * (end - first)));
        m_material->Set("faceAhead", FromLibrary(ahead + up * (first + end - 1)));

        const auto pixels = static_cast<uint32_t>(cube->getWidth());
        const auto rows = [pixels](float share) { return share * static_cast<float>(pixels); };
        // With 256 pixels, the share from 0.5 to 1 starts at row 128 and is 128 rows high.
        m_pass.view->setViewport(
            {0, static_cast<int32_t>(rows(first)), pixels, static_cast<uint32_t>(rows(end - first))});
        fl::RenderTarget* const target =
            fl::RenderTarget::Builder()
                .texture(fl::RenderTarget::AttachmentPoint::COLOR, cube)
                .face(fl::RenderTarget::AttachmentPoint::COLOR, fl::RenderTarget::CubemapFace(face))
                .build(*Engine());
        m_pass.view->setRenderTarget(target);
        DrawAlone(*m_pass.view, false);
        // Discard only queues the target to be destroyed later, so the view must let go of it now.
        m_pass.view->setRenderTarget(nullptr);
        Discard(target);
    }

private:
    // Declared before the pass, which is built from its instance, and therefore destroyed after
    // it.
    const Shared<Material> m_material;
    FullScreenPass m_pass;
};

namespace {

// Light from above and below on a flat surface, as the plain shaders take it: the average, and how much more
// falls on a surface that looks up.
std::array<fl::math::float3, 4> AverageLight(const Environment& from) {
    const Vector3 above = from.SkyLight();
    // The light on a surface is average + more * the upward part of its normal. With 3 from above
    // and 1 from the ground they are 2 and 1, which gives 3 facing up and 1 facing down. The two
    // coefficients left out of the result are zero, so the other directions add nothing.
    const Vector3 average = (above + from.ground) * 0.5f, more = (above - from.ground) * 0.5f;
    return {fl::math::float3{average.x, average.y, average.z}, fl::math::float3{more.x, more.y, more.z}};
}

// Finer shaders find the light that falls on a surface in the mirror's cube.
fl::IndirectLight* MakeAmbient(const Environment& from, fl::Texture* mirror, bool isForPlainShaders) {
    fl::IndirectLight::Builder light;
    light.reflections(mirror).intensity(from.ambient);
    // Two bands take four coefficients. The array lives only until the end of this statement,
    // which is enough because the builder copies them.
    if (isForPlainShaders) light.irradiance(2, AverageLight(from).data());
    return light.build(*Engine());
}

utils::Entity MakeSun(const Environment& from) {
    const utils::Entity sun = utils::EntityManager::get().create();
    const int pixels = Quality::Current().shadowPixels;
    fl::LightManager::ShadowOptions shadow;  // one picture of them; several lose all but the nearest
    // No pixels means no shadows, which castShadows settles below, but the library still wants a
    // map size of at least 8.
    shadow.mapSize = static_cast<uint32_t>(std::max(pixels, 8));
    // Without these the library loses all shadows as soon as the eye stands among what casts them.
    shadow.shadowNearHint = 0.3f;
    shadow.shadowFarHint = 5000;
    // ToSun points towards the sun and the library wants the way the light travels, hence the
    // minus.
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

Air::Air(Shared<Environment> from)
    : environment(std::move(from)),
      quality(Quality::Level()),
      bloom(environment->bloom),
      exposure(environment->exposure),
      m_above(std::make_unique<SkyPainter>(*environment, "sky")),
      m_below(std::make_unique<SkyPainter>(*environment, "skyground")) {
    // The filter in Complete fills the smaller levels of this cube itself and needs all of them to
    // be there, so the full chain is requested.
    sky = MakeCube(Quality::Current().skyPixels, 0xff);
}

// The first five calls return true. The sixth paints face 5, completes the rest and returns false,
// as do further calls without doing anything.
bool Air::PaintNext() {
    if (m_painted == 6) return false;
    PaintFace(m_painted);
    if (++m_painted == 6) Complete();
    return m_painted < 6;
}

// The horizon halves the faces at the sides. Their upper halves come first.
void Air::PaintFace(int face) {
    // In the painter's table face 2 looks straight up and face 3 straight down, so each belongs to
    // one painter alone. The side faces have up = -y, which puts the sky in their first rows.
    constexpr int kTop = 2, kBottom = 3;
    if (face != kBottom) m_above->Paint(sky, face, 0, face == kTop ? 1 : 0.5f);
    if (face != kTop) m_below->Paint(sky, face, face == kBottom ? 0 : 0.5f, 1);
}

// Runs once, after the last face. The painters can go because PaintNext no longer reaches them.
// The mirror has to come before both ambient lights, which take it as their reflections.
void Air::Complete() {
    m_above = nullptr;
    m_below = nullptr;
    const Environment& from = *environment;
    mirror = FilterReflections(sky);
    ambient = MakeAmbient(from, mirror, Quality::Current().isPlain);
    overlayAmbient = MakeAmbient(from, mirror, true);
    AddCurtain();
    tone = fl::ColorGrading::Builder()
               .toneMapping(fl::ColorGrading::ToneMapping::ACES)
               .whiteBalance(from.warmth, 0)
               .contrast(from.contrast)
               .saturation(from.saturation)
               .build(*Engine());
    sun = MakeSun(from);

    // A density of 20 in the environment becomes 0.02 for the library, and zero turns the fog off.
    haze.enabled = from.fogDensity > 0;
    haze.distance = from.fogStart;
    haze.density = from.fogDensity * 0.001f;
    haze.heightFalloff = from.fogHeightFalloff;
    haze.maximumOpacity = from.fogMaxOpacity;
    haze.color = {from.fog.x, from.fog.y, from.fog.z};
}

utils::Entity Air::CurtainEntity() const { return curtain ? curtain->entity : utils::Entity(); }
void Air::AddCurtain() {
    // Without the shader the curtain stays null, and CurtainEntity returns a null entity.
    const Shared<Shader> shader = Resources::Load<Shader>("skyview");
    if (!shader) return;
    curtainMaterial = Make<Material>(shader);
    fl::MaterialInstance* const instance = Ready(*curtainMaterial);
    curtainMaterial->m_gpu->skyCubes.clear();  // or it would get the small cube that things mirror
    if (!Quality::Current().isPlain) {
        instance->setParameter("cube", sky, kSmooth);
        curtain = std::make_unique<Curtain>(instance);
        return;
    }
    // Only plain quality gets here. The map has no picture yet; UpdateMap paints it.
    constexpr int kPixels = 1024, kCells = 16;
    m_map = Make<RenderTexture>(kPixels, kPixels);
    m_map->m_repeats = false;
    instance->setParameter("map", Ready(*m_map, Shader::Parameter::Kind::Texture), kSmooth);
    curtain = std::make_unique<Curtain>(instance, kCells);
}

void Air::UpdateMap(float factor) {
    // Without a map, at finer levels or before Complete, there is nothing to do. The exchange
    // stores the new factor at once, so the same factor in later frames returns here.
    if (!m_map || std::exchange(m_mapExposure, factor) == factor) return;
    const Shared<Material> material = Make<Material>(Resources::Load<Shader>("skymap"));
    fl::MaterialInstance* const instance = Ready(*material);
    instance->setParameter("cube", sky, kSmooth);
    // Declared after the material, so that the pass is gone before the instance it draws with.
    FullScreenPass pass(instance);
    fl::View::FogOptions fog = haze;
    fog.enabled = false;  // the shader lays it on itself
    pass.view->setFogOptions(fog);
    pass.view->getScene()->setIndirectLight(ambient);
    pass.view->getCamera().setExposure(factor);
    DrawInto(*m_map, pass);
}

// Also works for a sky that is only partly painted, because null objects are skipped. The curtain
// goes before the material it is drawn with.
Air::~Air() {
    if (!Engine()) return;
    curtain = nullptr;
    curtainMaterial = nullptr;
    // These are destroyed at once, while the mirror they refer to is only queued below and so
    // outlives them.
    for (const fl::IndirectLight* light : {ambient, overlayAmbient})
        if (light) Engine()->destroy(light);
    if (tone) Engine()->destroy(tone);
    Discard(sun);
    Discard(sky);
    Discard(mirror);
}

fl::Texture* FilterReflections(fl::Texture* cube) {
    if (!g_filters) g_filters = std::make_unique<IBLPrefilterContext>(*Engine());
    IBLPrefilterContext::SpecularFilter::Config config;
    config.sampleCount = static_cast<uint16_t>(Quality::Current().mirrorSamples);
    IBLPrefilterContext::SpecularFilter filter(*g_filters, config);
    // The cube gets as many levels as the filter has steps of roughness, one for each. The caller
    // owns it.
    return filter(cube, MakeCube(Quality::Current().mirrorPixels, config.levelCount));
}
void ForgetFilters() { g_filters = nullptr; }

}  // namespace torvex::gpu
