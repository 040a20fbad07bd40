/*
 * Moves the volume of an audio group in a straight line to silence or back to the volume it had at
 * creation. Fade sets the range and OnUpdate walks it in unscaled time; an empty CurrentFade means
 * idle.
 */
#include "game/audio/audio_fader.h"

#include "core/text.h"
#include "engine/engine.h"

namespace torvex::game {

DESCRIBE(AudioFader, Component) {}

void AudioFader::OnCreate() {
    Target = Find<AudioGroup>();
    if (Target) TargetDefaultVolume = Target->m_volume;
}

void AudioFader::Fade(AudioFadeType type, float duration) {
    const bool isIn = type == AudioFadeType::In;
    if (!Target) return Debug::LogWarning({Topic::Audio, this}, "Null Target found, ignoring!");
    if (CurrentFade == type)
        return Debug::LogWarning(
            {Topic::Audio, this}, "Ignoring request to {0} {1} as we're already doing that!",
            isIn ? "<color=green>fade in</color>" : "<color=red>fade out</color>", Quote(Target->Path()));

    StartVolume = Target->m_volume;
    EndVolume = isIn ? TargetDefaultVolume : 0;
    if (StartVolume == EndVolume) return;
    // Scales the time by the distance: fading out from 0.5 with 2 seconds takes 1.
    Duration = (isIn ? 1 - StartVolume : StartVolume) * duration;
    Elapsed = 0;
    CurrentFade = type;
}

void AudioFader::OnUpdate() {
    if (!CurrentFade) return;
    Elapsed += Clock::UnscaledStep();
    // Ending first makes the last step land exactly on EndVolume and avoids dividing by a zero
    // Duration.
    if (Elapsed >= Duration) CurrentFade.reset();
    Target->m_volume = CurrentFade ? Lerp(StartVolume, EndVolume, Elapsed / Duration) : EndVolume;
}

}  // namespace torvex::game
