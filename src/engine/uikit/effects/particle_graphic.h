// Draws the particle system beside it on the canvas. A metre is a unit there, and the forward axis points at the player.
#pragma once

#include "engine/uikit/graphic.h"
#include "engine/uikit/sprite.h"

namespace torvex {

struct EffectVertex;

class ParticleGraphic : public Graphic {
    REGISTERED(ParticleGraphic)
public:
    void OnLateUpdate() override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

private:
    UiVertex VertexOf(const EffectVertex& from) const;

    Asset<Sprite> m_sprite;  // none for plain squares
    bool m_isEmpty = true;
};

}  // namespace torvex
