// Uploads the quads of particles, trails and decals, each effect in a buffer of its own.
#pragma once

#include "engine/render/filament/library.h"

namespace torvex::gpu {

struct Effects {
    static void Update();
    static bool HaveChangedSince(uint64_t then);  // the values of their materials
    static bool AreShown();                       // any of them
    // Fills a new scene with the effects of its layers.
    static void AddTo(fl::Scene& scene, uint32_t mask);
    // Of the effects that are shown on these layers.
    static void ForEachShader(uint32_t mask, const std::function<void(const Shader&)>& visit);
    static void Stop();
};

}  // namespace torvex::gpu
