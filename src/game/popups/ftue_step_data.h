// One step of a lesson, as its overlay is told of it.
#pragma once

#include "engine/uikit/localisation/keys.h"
#include "game/data/enums.h"

namespace torvex::game {

struct FTUEStepData : Record {
    REGISTERED(FTUEStepData)
public:
    int32_t m_locatorIndex = 0;  // which of the overlay's places it points to
    FTUEStory m_story = FTUEStory::None;
    FTUEStep m_step = FTUEStep::None;
    bool m_freezeTime = false, m_pauseRaceAudio = false;
    std::vector<LocalisationKeys> m_messages;
    LocalisationKeys m_title = LocalisationKeys::None;
    float m_delay = 0;  // seconds
};

}  // namespace torvex::game
