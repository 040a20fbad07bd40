// The 32 layers that filter what a camera renders, a light lights and a body collides with; named in
// content/layers.yaml.
#pragma once

#include "core/prelude.h"

namespace torvex {

class Layers {
public:
    static std::optional<int> Find(std::string_view name);
    static const std::string& Name(int layer);  // empty for an unused one
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    // The layers whose bodies and triggers a layer meets.
    static uint32_t CollisionMask(int layer);

    // Throws ContentError for a broken file.
    static void Load(const std::string& file);
};

}  // namespace torvex
