/*
 * Turns the player's switches into mute flags on four audio groups, keeps them in the preferences,
 * and steers BGM and race sound through static state. OnLoad has to run first: it finds the
 * groups, adds the faders, restores the switches and subscribes to routed sounds, which end in
 * PostEvent. A race goes from StartRace to EndRace, with StartFinale and PauseRace in between;
 * EndRace then calls HoldMusic, and OnUpdate brings BGM back.
 */
#include "game/audio/audio_manager.h"

#include "engine/engine.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr const char *kSfxKey = "sfx_e", *kRaceKey = "race_e", *kMusicKey = "music_e",
                     *kEnginesKey = "engine_e", *kRaceMusicKey = "race_music";

// The choice is stored even when the group is missing, so it isn't lost in a run without that
// group.
void Switch(const Ref<AudioGroup>& group, const char* key, bool isOn) {
    if (group) group->m_isMuted = !isOn;
    VantorPlayerPrefs::SetInt(key, isOn);
}

// A key that was never written counts as on; a stored value other than 1 is off.
bool WasOn(const char* key) { return VantorPlayerPrefs::GetInt(key, 1) == 1; }

}  // namespace

DESCRIBE(AudioManager, Component) {}

void AudioManager::OnLoad() {
    PersistentSingleton::OnLoad();
    const Ref<Node> groups = LoadChildTemplate(*this, "AudioGroups");
    const auto find = [&](const char* name) {
        const Ref<Node> node = groups ? groups->FindNode(name) : nullptr;
        return node ? node->Find<AudioGroup>() : nullptr;
    };
    SfxGroup = find("SFX");
    RaceGroup = find("Race");
    MusicGroup = find("Music");
    EnginesGroup = find("Engines");
    if (RaceGroup) RaceSfxFader = RaceGroup->GetNode()->Add<AudioFader>();
    if (EnginesGroup) EnginesFader = EnginesGroup->GetNode()->Add<AudioFader>();
    // Besides setting the mute flags, these calls write the values back, so a missing key is
    // stored as 1.
    SetSfxEnabled(WasOn(kSfxKey));
    SetRaceEnabled(WasOn(kRaceKey));
    SetMusicEnabled(WasOn(kMusicKey));
    SetEnginesEnabled(WasOn(kEnginesKey));
    RaceMusic = VantorPlayerPrefs::GetString(kRaceMusicKey, RaceMusic);

    const auto listen = [this](VantorAudioEventCode code, AudioAction action) {
        // Copies the action, because it runs long after listen has returned. Payloads of another
        // type are ignored.
        const auto post = [action](const Value& payload) {
            const auto sound = payload.If<SoundClipNames>();
            if (sound && *sound != SoundClipNames::None) PostEvent(*sound, action);
        };
        VantorUIEventSubscriptions.push_back(
            EventRouter::Global().Subscribe({this, post}, std::vector<EventCode>{code}));
    };
    listen(VantorAudioEventCode::PlayOneShotSound, AudioAction::Play);
    listen(VantorAudioEventCode::StopOneShotSound, AudioAction::Stop);
}

void AudioManager::OnDestroy() {
    VantorUIEventSubscriptions.clear();
    PersistentSingleton::OnDestroy();
}

// ---------------------------------------------------------------- switches

void AudioManager::SetSfxEnabled(bool isOn) { Switch(SfxGroup, kSfxKey, isOn); }
void AudioManager::SetRaceEnabled(bool isOn) { Switch(RaceGroup, kRaceKey, isOn); }
void AudioManager::SetEnginesEnabled(bool isOn) { Switch(EnginesGroup, kEnginesKey, isOn); }
void AudioManager::SetMusicEnabled(bool isOn) {
    Switch(MusicGroup, kMusicKey, isOn);
    // The mute flag has to change first: PostEvent asks MusicEnabled before a Play, and with the
    // old flag it would refuse.
    if (MusicStarted) PostEvent(SFX::Music::BGM, isOn ? AudioAction::Play : AudioAction::Stop);
}

void AudioManager::EnableMusic(bool isOn) {
    // Without the comparison, a repeated call would post Play for music that is already on.
    if (MusicEnabled() != isOn) SetMusicEnabled(isOn);
}
void AudioManager::EnableSFX(bool isOn) {
    if (SfxEnabled() != isOn) SetSfxEnabled(isOn);
    if (RaceEnabled() != isOn) SetRaceEnabled(isOn);
    if (EnginesEnabled() != isOn) SetEnginesEnabled(isOn);
}

void AudioManager::Mute() {
    // Goes round Switch, which would store the silence. The getters read these flags, so they
    // report off until a setter runs.
    for (const Ref<AudioGroup>& group : {SfxGroup, RaceGroup, MusicGroup, EnginesGroup})
        if (group) group->m_isMuted = true;
}

// ---------------------------------------------------------------- music

void AudioManager::StartMusic() {
    // Set even if music is switched off: PlaySfx then posts nothing, but SetMusicEnabled(true)
    // finds the flag and starts it.
    MusicStarted = true;
    // Otherwise OnUpdate would start the music again in each frame after a hold.
    s_musicHeldUntil.reset();
    PlaySfx(SFX::Music::BGM);
}
void AudioManager::StopMusic() {
    StopSfx(SFX::Music::BGM);
    s_musicHeldUntil.reset();
    MusicStarted = false;
}
void AudioManager::HoldMusic(float seconds) {
    StopMusic();
    // StopMusic has just cleared the flag and any earlier hold, so both are set after it.
    MusicStarted = true;
    s_musicHeldUntil = Clock::RealTime() + static_cast<double>(seconds);
}

void AudioManager::OnUpdate() {
    if (!s_musicHeldUntil || Clock::RealTime() < *s_musicHeldUntil) return;
    const auto isPlaying = [](SFX::Music sting) { return Audio::IsPlaying(SFX::EventName(sting)); };
    if (!isPlaying(SFX::Music::WinSting) && !isPlaying(SFX::Music::LoseSting)) StartMusic();
}

// Nothing plays on while the player is in another app.
void AudioManager::OnAppPause(bool isPaused) {
    const AudioAction action = isPaused ? AudioAction::Stop : AudioAction::Play;
    // Held music is left alone, since OnUpdate starts it when the hold is over.
    if (MusicStarted && !s_musicHeldUntil) PostEvent(SFX::Music::BGM, action);
    if (s_hasRaceMusicStarted) Audio::Post(RaceMusic, action);
}

// ---------------------------------------------------------------- races

// The music's switch only mutes it, so it can come back in the middle of a race. No race begins like the one before.
void AudioManager::StartRace() {
    constexpr int kStarts = 3;
    // If a race was left while paused, a stale true here would swallow the next PauseRace(true).
    RacePaused = false;
    // A fade of no length undoes the fade out that a pause or EndRace left behind.
    FadeRace(AudioFadeType::In, 0);
    s_hasRaceMusicStarted = true;
    VantorPlayerPrefs::SetString(kRaceMusicKey, RaceMusic);
    // The remainder is taken before 1 is added: counts 0, 1, 2, 3 give Start1, Start2, Start3,
    // Start1.
    Audio::PlayPart(RaceMusic, Format("Start{0}", 1 + s_racesStarted++ % kStarts));
}

void AudioManager::StartFinale() {
    if (s_hasRaceMusicStarted) Audio::PlayPart(RaceMusic, "Finale");
}

void AudioManager::EndRace() {
    // Makes a second call harmless: it would otherwise stop and hold the music again.
    if (!s_hasRaceMusicStarted) return;
    FadeRace(AudioFadeType::Out, RaceFadeDuration);
    s_hasRaceMusicStarted = false;
    Audio::Post(RaceMusic, AudioAction::Stop);
    HoldMusic(0);
}

void AudioManager::PauseRace(bool isPaused) {
    // exchange stores the new state and returns the old one, so repeating a state starts no second
    // fade.
    if (std::exchange(RacePaused, isPaused) != isPaused)
        FadeRace(isPaused ? AudioFadeType::Out : AudioFadeType::In, RaceFadeDuration);
}

void AudioManager::FadeRace(AudioFadeType type, float duration) {
    if (RaceEnabled() && RaceSfxFader) RaceSfxFader->Fade(type, duration);
    if (EnginesEnabled() && EnginesFader) EnginesFader->Fade(type, duration);
}

}  // namespace torvex::game
