// Sounds that templates and animations ask for, without any code of their own.
#pragma once

#include "engine/object/component.h"

namespace torvex::game {

// Plays a sound when its node is created.
class AudioOnAwake : public Component {
    REGISTERED(AudioOnAwake)
public:
    void OnCreate() override;

private:
    std::string Sound;  // its event: "UI_RewardItem"
    float Delay = 0;    // seconds of game time
};

// For the events of animations and the actions of buttons. The name is one of SoundClipNames.
class AudioEventRouter : public Component {
    REGISTERED(AudioEventRouter)
public:
    void PlayOneShotSound(const std::string& name);
    void StopOneShotSound(const std::string& name);
};

}  // namespace torvex::game
