/*
 * Plays or stops a node's particle system as CheckCull answers for the main camera, and acts only
 * when the answer changes.
 */
#include "engine/render/particle_lod.h"

#include "core/debug.h"
#include "engine/render/quality.h"

namespace torvex {

DESCRIBE(ParticleLod, DetailCull) {}

void ParticleLod::OnStart() {
    m_particleSystem = Find<ParticleSystem>();
    if (!m_particleSystem) {
        Debug::LogWarning("No ParticleSystem found. Disabling ParticleLod script for {0}", GetNode()->Name());
        return SetEnabled(false);
    }
    if (Quality::Level() < m_qualityThreshold) return GetNode()->SetActive(false);
    if (!CullsByPlace()) return SetEnabled(false);
    // A system that plays on awake counts as running already, so the first update calls Stop if it
    // is culled, and otherwise nothing.
    m_playing = m_particleSystem->m_playOnAwake;
}

void ParticleLod::OnLateUpdate() {
    if (!MainCamera()) return;
    const bool isSeen = !CheckCull(GetNode()->Position(), *MainCamera(), Quality::Current().detail);
    if (std::exchange(m_playing, isSeen) == isSeen) return;
    if (isSeen)
        m_particleSystem->Play();
    else
        m_particleSystem->Stop();
}

}  // namespace torvex
