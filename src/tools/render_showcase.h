// All that the renderer can do, in one picture.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

// A car drifts in a circle past a ghost, throwing dust and leaving a skid mark. Its paint mirrors the place, a second
// camera lays another car over the corner of the picture, and a third fills a rear-view mirror.
class RenderShowcase : public Component {
    REGISTERED(RenderShowcase)
public:
    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<Node> m_car;  // it swings about its parent
    Ref<Node> m_stage, m_ghost, m_mirrorCamera, m_mirrorGlass;
    float m_distance =
        0;  // metres along the scene's road where the stage stands; it stays put without a road
    float m_seconds = 0;
};

}  // namespace torvex::game
