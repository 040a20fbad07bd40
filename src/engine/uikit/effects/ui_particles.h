// Draws the ParticleSystem beside it as a part of the screen: sorted, faded and cut like everything else there. Lengths
// are units of the canvas. Give it a Canvas of its own, or all around it is drawn anew in each frame.
#pragma once

#include "engine/render/particles.h"
#include "engine/uikit/graphic.h"

namespace torvex {

class UIParticles : public Graphic {
    REGISTERED(UIParticles)
public:
    void OnCreate() override;
    void OnLateUpdate() override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;

private:
    Ref<ParticleSystem> m_system;
};

}  // namespace torvex
