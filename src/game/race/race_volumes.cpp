/*
 * Describes the components that mark out a race on a track, giving each its base type and the
 * fields listed for it, without any behaviour.
 */
#include "game/race/race_volumes.h"

namespace torvex::game {

DESCRIBE(RaceVolume, Component) {}
DESCRIBE(RaceBoostVolume, RaceVolume) {}
DESCRIBE(RaceResetVolume, RaceVolume) {}
DESCRIBE(RaceCheckpointVolume, RaceVolume) {
    FIELDS(m_checkpointLeftOffset, m_checkpointRightOffset, m_collider);
}
DESCRIBE(RaceStartPosition, Component) {
    FIELDS(m_activate_on_player_distance_on_spline, m_activate_on_collider, m_initial_spline);
}
DESCRIBE(RaceStartData, Component) { FIELDS(m_positions); }

}  // namespace torvex::game
