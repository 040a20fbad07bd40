// A sound event that is mixed from several loops, and banks of preloaded sounds.
#pragma once

#include "engine/object/component.h"

namespace torvex {

// One loop of a blend.
class AudioLayer : public Component {
    REGISTERED(AudioLayer)
public:
    std::string m_sound;
    float m_volume = 1;  // 0 to 1
    float m_pitch = 1;   // 1 as recorded
    bool m_isMuted = false;
    float m_start = 0;  // share of the loop at which it begins, so that two of the same don't sound as one
};

// While it is active, its event plays the layers below it instead of a recording; several blends play together.
class AudioBlend : public Component {
    REGISTERED(AudioBlend)
public:
    std::string m_event;
    float m_volume = 1;
    float m_easeDuration = 0;    // seconds in which it comes and goes; 0: like its group
    bool m_playOnAwake = false;  // for as long as it is active: the sound of a place

    std::vector<Ref<AudioLayer>> Layers() const { return GetNode()->FindAllInChildren<AudioLayer>(); }

    void OnStart() override;
    void OnDisable() override;
};

// Reads sounds ahead, so that none comes late the first time.
class SoundBank : public Component {
    REGISTERED(SoundBank)
public:
    void OnCreate() override;

private:
    std::vector<std::string> m_sounds;  // how their names begin
};

}  // namespace torvex
