#include "game/tracks/track_zones.h"

namespace torvex::game {

DESCRIBE_VALUE(TrackBrakingZones::ZoneData) {
    FIELDS(m_exitSplineTF, m_exitInnerSpeed, m_exitCentreSpeed, m_exitOuterSpeed, m_exitInsideWidth,
           m_exitOutsideWidth, m_useOverrideEntryDistance, m_overrideEntryDistance, m_gizmoTextColor);
}
DESCRIBE(TrackBrakingZones, Component) { FIELDS(m_zones); }

DESCRIBE_VALUE(TrackDriftZones::ZoneData) {
    FIELDS(m_startTF, m_indentTF, m_minEntrySpeed, m_maxEntrySpeed, m_endTF, m_steerOutNormalisedTF,
           m_gizmoColor, m_gizmoTextColor);
}
DESCRIBE(TrackDriftZones, Component) { FIELDS(m_zones); }

DESCRIBE_VALUE(TrackSpeedLimitZones::ZoneData) {
    FIELDS(m_startTF, m_centerTF, m_endTF, m_startSpeedLimit, m_centerSpeedLimit, m_exitSpeedLimit,
           m_leftWidth, m_rightWidth, m_gizmoTextColor);
}
DESCRIBE(TrackSpeedLimitZones, Component) { FIELDS(m_zones); }

DESCRIBE_VALUE(TrackThrottleZones::ZoneData) {
    FIELDS(m_startTF, m_centerTF, m_endTF, m_entryThrottle, m_centerThrottle, m_exitThrottle, m_leftWidth,
           m_rightWidth, m_leftThrottle, m_rightThrottle, m_gizmoTextColor);
}
DESCRIBE(TrackThrottleZones, Component) { FIELDS(m_zones); }

}  // namespace torvex::game
