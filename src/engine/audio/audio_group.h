// A mixer group: all events with one name prefix, such as "UI_" or "Car_".
#pragma once

#include "engine/object/component.h"

namespace torvex {

class AudioGroup : public Component {
    REGISTERED(AudioGroup)
public:
    std::vector<std::string> m_events;  // how the names begin
    float m_volume = 1;                 // 0 to 1
    bool m_isMuted = false;
    float m_easeDuration = 0.05f;  // seconds in which a loop comes and goes

    float Loudness() const { return m_isMuted ? 0 : m_volume; }

    // None when no group takes the event; it is then heard as it was recorded.
    static Ref<AudioGroup> Of(std::string_view event);
};

}  // namespace torvex
