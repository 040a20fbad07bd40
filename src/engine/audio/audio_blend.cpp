/*
 * Ties sound components to their life cycle: a blend marked to play by itself posts its event at
 * its start and stops it when disabled, and a bank preloads its prefixes at creation.
 */
#include "engine/audio/audio_blend.h"

#include "engine/audio/audio.h"

namespace torvex {

DESCRIBE(AudioLayer, Component) { FIELDS(m_sound, m_volume, m_pitch, m_isMuted, m_start); }
DESCRIBE(AudioBlend, Component) { FIELDS(m_event, m_volume, m_easeDuration, m_playOnAwake); }
DESCRIBE(SoundBank, Component) { FIELDS(m_sounds); }

void AudioBlend::OnStart() {
    if (m_playOnAwake) Audio::Post(m_event);
}
void AudioBlend::OnDisable() {
    if (m_playOnAwake) Audio::Post(m_event, AudioAction::Stop);
}

void SoundBank::OnCreate() {
    for (const std::string& beginning : m_sounds) Audio::Prepare(beginning);
}

}  // namespace torvex
