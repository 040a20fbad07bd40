#include "engine/render/decal.h"

#include "engine/object/layers.h"
#include "engine/physics/physics.h"

namespace torvex {

DESCRIBE(Decal, EffectRenderer) {
    ORDER(900);  // after whatever moves its node
    FIELDS(m_size, m_colour, m_maxDistance, m_layers);
}

void Decal::SetColour(const Colour& colour) {
    m_colour = colour;
    m_hasChanged = true;
}

// Until it has found ground it keeps looking: the ground may come later than the decal.
void Decal::OnLateUpdate() {
    constexpr float kLift = 0.02f;  // metres, against flicker
    const Node& node = *GetNode();
    if (std::exchange(m_placeVersion, node.TransformVersion()) == node.TransformVersion() && m_place) return;

    uint32_t mask = m_layers.empty() ? ~0u : 0;
    for (const std::string& layer : m_layers) mask |= Layers::Mask({layer});
    m_place.reset();
    if (const RayHit ground = Physics::RayCast(node.Position(), -kUp, m_maxDistance, mask))
        m_place = Pose{ground.point + ground.normal * kLift,
                       TurnFromTo(node.Up(), ground.normal) * node.Rotation()};
    m_hasChanged = true;
}

void Decal::WriteQuads(std::vector<EffectVertex>& vertices) const {
    if (!m_place) return;
    for (const Vector2 uv : {Vector2(0, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0, 1)}) {
        const Vector2 offset = (uv - 0.5f) * m_size;
        vertices.push_back({.spot = m_place->Point({offset.x, 0, offset.y}), .uv = uv, .colour = m_colour});
    }
}

}  // namespace torvex
