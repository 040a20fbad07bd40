// Sky, sun, fog and tone mapping of an environment, ready to be put into scenes.
#pragma once

#include <filament/ColorGrading.h>
#include <filament/IndirectLight.h>

#include "engine/render/filament/library.h"

namespace torvex::gpu {

class Curtain;
class SkyPainter;

struct Air {
    explicit Air(Shared<Environment> from);
    ~Air();
    bool PaintNext();  // a part of it; false once it is whole
    // Plain shaders show the sky as a flat picture, which is painted anew when the exposure changes. Before each frame.
    void UpdateMap(float factor);
    Air(const Air&) = delete;

    const Shared<Environment> environment;
    const int quality;  // level that it was made for

    fl::Texture *sky = nullptr, *mirror = nullptr;
    // For the scene, and for what is laid over it: its shaders are plain at all levels.
    fl::IndirectLight *ambient = nullptr, *overlayAmbient = nullptr;
    std::unique_ptr<Curtain> curtain;
    Shared<Material> curtainMaterial;
    fl::ColorGrading* tone = nullptr;
    utils::Entity sun;
    fl::View::FogOptions haze;
    float bloom = 0, exposure = 0;

    utils::Entity CurtainEntity() const;  // null without one

private:
    void PaintFace(int face);
    void Complete();
    void AddCurtain();

    std::unique_ptr<SkyPainter> m_above, m_below;
    int m_painted = 0;  // faces
    Shared<RenderTexture> m_map;
    float m_mapExposure = 0;
};

// The cube of pictures that a mirror with each roughness shows.
fl::Texture* FilterReflections(fl::Texture* cube);
void ForgetFilters();

}  // namespace torvex::gpu
