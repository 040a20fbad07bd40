/*
 * Sends the shaders the state of three waves, a third of a life apart, by sampling the same curves
 * at three phases on each update.
 */
#include "game/scenery/ocean_shoreline_animator.h"

#include "engine/app/clock.h"
#include "engine/render/material.h"

namespace torvex::game {

DESCRIBE(OceanShorelineAnimator, Component) {
    FIELDS(m_waveOffset, m_waveFade, m_waveEdgeFade, m_waveSpeed, m_worldMap);
}

void OceanShorelineAnimator::OnUpdate() {
    for (const auto& [letter, lead] : {std::pair{'A', 0.0}, {'B', 0.333}, {'C', 0.666}}) {
        // Wraps in double precision, before the cast: at speed 1 and time 2.5, A is at 0.5, B at
        // 0.833 and C at 0.166.
        const auto phase = static_cast<float>(std::fmod(m_waveSpeed * Clock::Time() + lead, 1.0));
        const std::string wave = std::string(m_worldMap ? "_WorldMapWave" : "_Wave") + letter;
        ShaderGlobals::Set(wave + "Offset", m_waveOffset.At(phase));
        ShaderGlobals::Set(wave + "Fade", m_waveFade.At(phase));
        ShaderGlobals::Set(wave + "EdgeFade", m_waveEdgeFade.At(phase));
    }
    ShaderGlobals::Set("_WaveTime", static_cast<float>(Clock::Time()));
}

}  // namespace torvex::game
