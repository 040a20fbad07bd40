// Fades the group on its node, also while the game is paused.
#pragma once

#include "engine/audio/audio_group.h"

namespace torvex::game {

ENUM(AudioFadeType, int32_t, In, Out)

class AudioFader : public Component {
    REGISTERED(AudioFader)
public:
    void OnCreate() override;
    void OnUpdate() override;

    // The seconds are those between silence and full volume; what is nearer takes less.
    void Fade(AudioFadeType type, float duration);

private:
    Ref<AudioGroup> Target;
    float TargetDefaultVolume = 1;
    std::optional<AudioFadeType> CurrentFade;
    float StartVolume = 0, EndVolume = 0;
    float Elapsed = 0, Duration = 0;  // seconds
};

}  // namespace torvex::game
