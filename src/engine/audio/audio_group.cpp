/*
 * Assigns an event to its mixer group by prefix.
 */
#include "engine/audio/audio_group.h"

namespace torvex {

DESCRIBE(AudioGroup, Component) { FIELDS(m_events, m_volume, m_isMuted, m_easeDuration); }

Ref<AudioGroup> AudioGroup::Of(std::string_view event) {
    // The first match wins, not the longest, so order matters where prefixes overlap.
    for (const Ref<AudioGroup>& group : All<AudioGroup>())
        for (const std::string& beginning : group->m_events)
            if (event.starts_with(beginning)) return group;
    return nullptr;
}

}  // namespace torvex
