/*
 * Plays sounds that are given as text, in two ways. AudioOnAwake checks the player's switches
 * itself and posts its event at once or after Delay. AudioEventRouter parses the name into
 * SoundClipNames and routes it to subscribers such as AudioManager, which checks the switches
 * there.
 */
#include "game/audio/audio_triggers.h"

#include "engine/object/deferred_action.h"
#include "game/audio/audio_manager.h"

namespace torvex::game {
namespace {

void RouteSound(VantorAudioEventCode code, const std::string& name) {
    if (name.empty()) return;
    if (const auto sound = TryParse<SoundClipNames>(name)) return EventRouter::Route(code, *sound);
    Debug::LogWarning("Sound not found: {0}", name);
}

}  // namespace

DESCRIBE(AudioOnAwake, Component) { FIELDS(Sound, Delay); }
DESCRIBE(AudioEventRouter, Component) { OPERATIONS(PlayOneShotSound, StopOneShotSound); }

void AudioOnAwake::OnCreate() {
    // Holds its own copy of the name, so a delayed call needs nothing from the component. The
    // switches are read when it runs, not when the node is created.
    const auto play = [event = Sound] {
        if (event.starts_with("Music_") ? AudioManager::MusicEnabled() : AudioManager::SfxEnabled())
            Audio::Post(event);
    };
    if (Delay > 0)
        DeferredAction::Invoke(Delay, play);
    else
        play();
}

void AudioEventRouter::PlayOneShotSound(const std::string& name) {
    RouteSound(VantorAudioEventCode::PlayOneShotSound, name);
}
void AudioEventRouter::StopOneShotSound(const std::string& name) {
    RouteSound(VantorAudioEventCode::StopOneShotSound, name);
}

}  // namespace torvex::game
