// Three waves that run up the shore in turn. Water shaders read where each one is, and how much of it shows.
#pragma once

#include "core/curve.h"
#include "engine/object/component.h"

namespace torvex::game {

class OceanShorelineAnimator : public Component {
    REGISTERED(OceanShorelineAnimator)
public:
    // Over one wave's life, 0 to 1.
    Curve m_waveOffset{{{0, 0}, {1, 1}}}, m_waveFade{{{0, 1}}}, m_waveEdgeFade{{{0, 1}}};
    float m_waveSpeed = 1;    // lives a second
    bool m_worldMap = false;  // "_WorldMapWaveAOffset" instead of "_WaveAOffset", and so on

    void OnUpdate() override;
};

}  // namespace torvex::game
