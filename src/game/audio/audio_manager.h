// Plays sounds by their values, as far as the player has switched them on; also music, and the fades of a race.
#pragma once

#include "engine/audio/audio.h"
#include "engine/object/singleton.h"
#include "game/audio/audio_fader.h"
#include "game/audio/sfx.h"

namespace torvex::game {

class AudioManager : public PersistentSingleton<AudioManager> {
    REGISTERED(AudioManager)
public:
    static constexpr float RaceFadeDuration = 0.45f;  // seconds

    // ---- single sounds. What is switched off doesn't begin, but can always be stopped.
    template <DescribedEnum E>
    static void PlaySfx(E sound, const Ref<Node>& target = nullptr) {
        PostEvent(sound, AudioAction::Play, target);
    }
    template <DescribedEnum E>
    static void StopSfx(E sound, const Ref<Node>& target = nullptr) {
        PostEvent(sound, AudioAction::Stop, target);
    }
    template <DescribedEnum E>
    static void PostEvent(E sound, AudioAction action, const Ref<Node>& target = nullptr) {
        if (action == AudioAction::Stop || Enabled(sound)) Audio::Post(SFX::EventName(sound), action, target);
    }
    template <DescribedEnum E>
    static bool Enabled(E) {
        return std::is_same_v<E, SFX::Music> ? MusicEnabled() : SfxEnabled();
    }
    template <DescribedEnum E>
    static void TriggerHapticFeedback(E) {}  // no sound of the game is felt

    // ---- the player's switches; they are kept. A group that doesn't exist is off.
    static inline Ref<AudioGroup> SfxGroup, RaceGroup, MusicGroup, EnginesGroup;
    static bool SfxEnabled() { return IsOn(SfxGroup); }
    static bool RaceEnabled() { return IsOn(RaceGroup); }
    static bool MusicEnabled() { return IsOn(MusicGroup); }
    static bool EnginesEnabled() { return IsOn(EnginesGroup); }
    static void SetSfxEnabled(bool isOn);
    static void SetRaceEnabled(bool isOn);
    static void SetMusicEnabled(bool isOn);
    static void SetEnginesEnabled(bool isOn);
    static bool IsMusicEnabled() { return MusicEnabled(); }
    static bool IsSfxEnabled() { return SfxEnabled() || RaceEnabled() || EnginesEnabled(); }
    static void EnableMusic(bool isOn);
    static void EnableSFX(bool isOn);  // all but music
    static void Mute();                // for this run of the game only; the switches stay as they are kept

    // ---- music
    static void StartMusic();
    static void StopMusic();
    // Silent for a fanfare: it comes back after so many seconds, and not before a closing melody has ended.
    static void HoldMusic(float seconds);
    static void StartWinSting() { PlaySfx(SFX::Music::WinSting); }
    static void StartLoseSting() { PlaySfx(SFX::Music::LoseSting); }
    static void StopWinSting() { StopSfx(SFX::Music::WinSting); }
    static void StopLoseSting() { StopSfx(SFX::Music::LoseSting); }
    static inline bool MusicStarted = false;  // also while it is switched off or held

    // ---- a race: its own music, and the fades of all that sounds on the road
    static inline std::string RaceMusic = "Music_RaceMountain";  // of this race, or of the last one
    static void StartRace();
    static void StartFinale();  // near the end the music goes over into its last part
    static void EndRace();  // at the finish, or with the scene
    static void PauseRace(bool isPaused);
    static void FadeRace(AudioFadeType type, float duration);
    static inline bool RacePaused = false;

    void OnUpdate() override;
    void OnAppPause(bool isPaused) override;
    void OnDestroy() override;

protected:
    void OnLoad() override;

private:
    static bool IsOn(const Ref<AudioGroup>& group) { return group && !group->m_isMuted; }

    static inline Ref<AudioFader> RaceSfxFader, EnginesFader;
    static inline std::optional<double> s_musicHeldUntil;  // real time
    static inline bool s_hasRaceMusicStarted = false;
    static inline int s_racesStarted = 0;
    std::vector<RouterSubscription> VantorUIEventSubscriptions;
};

}  // namespace torvex::game
