// A texture projected on the ground below its node: a pool of light, a stain.
#pragma once

#include "engine/render/effect.h"

namespace torvex {

class Decal : public EffectRenderer {
    REGISTERED(Decal)
public:
    Vector2 m_size{1, 1};  // metres across and along the node's forward axis
    Colour m_colour;
    float m_maxDistance = 5;            // metres; with no ground that near below, nothing shows
    std::vector<std::string> m_layers;  // what counts as ground; all when empty

    void SetColour(const Colour& colour);
    const std::optional<Pose>& Place() const { return m_place; }  // none without ground

    void OnLateUpdate() override;
    void OnFieldsWritten() override { m_hasChanged = true; }
    void WriteQuads(std::vector<EffectVertex>& vertices) const override;
    Height GetHeight() const override { return Height::OnTheGround; }

private:
    std::optional<Pose> m_place;
    uint64_t m_placeVersion = 0;
};

}  // namespace torvex
