/*
 * Switches a normal and a boost flame on and off with noise while m_emit is set, and plays a burst
 * effect at changes. OnCreate makes both sets of effects, OnLateUpdate picks between them by
 * m_useBoost, and PlayBurst sizes and starts the burst.
 */
#include "game/effects/exhaust_flame_controller.h"

#include "core/noise.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(ExhaustFlameController, Component) {
    FIELDS(m_exhaustFlame, m_exhaustBurst, m_useBoost, m_continuous, m_emitRatio, m_frequency, m_size,
           m_exhaustBurstLocalPosition);
}

void ExhaustFlameController::OnCreate() {
    // Without a race the instances stay null, which is why they are tested before use.
    if (!RaceController::Exists()) return;
    m_exhaustFlameInstance = Instantiate(m_exhaustFlame, GetNode());
    m_exhaustFlameInstanceBoost = Instantiate(m_exhaustFlame + "Boost", GetNode());
    m_exhaustBurstEffect = InstantiateAs<ParticleSystem>(m_exhaustBurst, GetNode());
    m_exhaustBurstEffectBoost = InstantiateAs<ParticleSystem>(m_exhaustBurst + "Boost", GetNode());
    for (const Ref<ParticleSystem>& burst : {m_exhaustBurstEffect, m_exhaustBurstEffectBoost})
        if (burst) burst->GetNode()->SetLocalPosition(m_exhaustBurstLocalPosition);
    m_frequency += Random::Effects().Range(-0.1f, 0.1f);  // no two pipes flicker in step
}

void ExhaustFlameController::OnLateUpdate() {
    // After m_emit goes off, m_emitPrev lets one more pass through, and that pass turns the flames
    // off.
    if (!m_emit && !m_emitPrev) return;
    const auto moment = static_cast<float>(Clock::Time() * m_frequency);
    // The noise changes smoothly with time, so flames come and go in stretches; a higher
    // m_emitRatio makes them burn longer. Continuous flames skip the noise.
    const bool isBurning = m_emit && (m_continuous || PerlinNoise(moment, moment) < m_emitRatio);
    if (isBurning ? m_firstEmit : m_emitPrev) PlayBurst();
    // Any pass without flames sets this again, so the next one that burns opens with a burst.
    m_firstEmit = !isBurning;
    m_emitPrev = m_emit;
    if (m_exhaustFlameInstance) m_exhaustFlameInstance->SetActive(isBurning && !m_useBoost);
    if (m_exhaustFlameInstanceBoost) m_exhaustFlameInstanceBoost->SetActive(isBurning && m_useBoost);
}

void ExhaustFlameController::PlayBurst() const {
    constexpr float k_exhaustBurstFlameSize = 1, k_exhaustBurstFlameSpeed = 5;
    const Ref<ParticleSystem>& burst = m_useBoost ? m_exhaustBurstEffectBoost : m_exhaustBurstEffect;
    if (!burst) return Debug::LogWarning("Missing {0} burst effect!", m_useBoost ? "BOOST" : "DEFAULT");
    // The default m_size of 1.1 gives 1.22, so a start size of 1.22 and a start speed of 6.1.
    const float scale = 1 + 0.2f * m_size;
    burst->m_startSize = Vector2(k_exhaustBurstFlameSize * scale);
    burst->m_startSpeed = Vector2(k_exhaustBurstFlameSpeed * scale);
    burst->Play();
}

}  // namespace torvex::game
