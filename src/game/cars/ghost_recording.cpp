#include "game/cars/ghost_recording.h"

namespace torvex::game {

DESCRIBE(GhostRecorder, Component) {}
DESCRIBE(GhostPlayer, Component) {}

int Ghost::LapsDoneBy(float raceTime) const {
    int laps = 0;
    for (const float lap : LapTimes) laps += (raceTime -= lap) > 0;
    return laps;
}

void GhostPlayer::StartPlaying() {
    m_playing = true;
    m_time = Clock::Time();
}

}  // namespace torvex::game
