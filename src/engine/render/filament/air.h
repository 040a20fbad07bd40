// Sky, sun, fog and tone mapping of an environment, ready to be put into scenes.
#pragma once

#include <filament/ColorGrading.h>
#include <filament/IndirectLight.h>

#include "engine/render/filament/library.h"

namespace torvex::gpu {

class Curtain;

struct Air {
    explicit Air(const Environment& from);
    ~Air();
    Air(const Air&) = delete;

    fl::Texture *sky = nullptr, *mirror = nullptr;
    fl::IndirectLight* ambient = nullptr;
    std::unique_ptr<Curtain> curtain;
    Shared<Material> curtainMaterial;
    fl::ColorGrading* tone = nullptr;
    utils::Entity sun;
    fl::View::FogOptions haze;
    float bloom = 0, exposure = 0;

    utils::Entity CurtainEntity() const;  // null without one

private:
    void AddCurtain();
};

// The cube of pictures that a mirror with each roughness shows.
fl::Texture* FilterReflections(fl::Texture* cube);
void ForgetFilters();

}  // namespace torvex::gpu
