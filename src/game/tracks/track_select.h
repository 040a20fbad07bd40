// Which layout a race runs on.
#pragma once

#include "game/data/races/race_event_data.h"

namespace torvex::game {

class TrackSelect {
public:
    // Layouts and their scenes are still being made. A race whose own is missing takes that of the nearest race that
    // has one: in the same scene if possible, else of the same tier.
    static void TakeExistingLayout(RaceEventData& race);
};

}  // namespace torvex::game
