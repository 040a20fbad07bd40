// Lets particles rest that nobody could see.
#pragma once

#include "engine/render/detail_cull.h"
#include "engine/render/particles.h"

namespace torvex {

// Stops and starts the system of its node.
class ParticleLod : public DetailCull {
    REGISTERED(ParticleLod)
public:
    void OnStart() override;
    void OnLateUpdate() override;

private:
    Ref<ParticleSystem> m_particleSystem;
    bool m_playing = false;
};

}  // namespace torvex
