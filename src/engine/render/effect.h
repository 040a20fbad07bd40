// Base of dynamic quad geometry: particles, trails, decals.
#pragma once

#include "engine/object/component.h"
#include "engine/render/material.h"

namespace torvex {

struct GpuEffect;

// A vertex of a quad, in the world. Each camera spreads its vertices round their spot so that the quad faces it.
struct EffectVertex {
    Vector3 spot{0};
    Vector2 spread{0};  // metres to the right and upwards, as the camera sees it
    Vector3 axis{0};    // where there is one, "upwards" runs along it: sparks and flames
    Vector2 uv{0};
    Colour colour;
    float clearance = 100;  // metres from the spot down to the ground; it thins out before it cuts into that
};

class EffectRenderer : public Component {
    REGISTERED(EffectRenderer)
public:
    // Among things that are seen through: marks lie below shadows and glass, smoke hangs before them.
    enum class Height : uint8_t { OnTheGround, InTheAir };

    Asset<Material> m_material;

    // Adds four vertices for each quad, round its rim, the hindmost quad first.
    virtual void WriteQuads(std::vector<EffectVertex>& vertices) const = 0;
    virtual Height GetHeight() const = 0;

    void OnEnable() override;
    void OnDisable() override;

    // For the renderer.
    bool m_hasChanged = true;  // since its quads were written
    std::shared_ptr<GpuEffect> m_gpu;
};

}  // namespace torvex
