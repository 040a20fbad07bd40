/*
 * Works out how fast a car should leave a bend from its place across the road at the exit. On
 * creation the component takes the spline of the TrackData above it and lets every zone measure
 * its own exit; the speed calculation then reads just those results and the zone's settings.
 * Drift, speed limit and throttle zones have no logic here, only their lists of fields.
 */
#include "game/tracks/track_zones.h"

#include "core/motion.h"
#include "game/tracks/track_data.h"

namespace torvex::game {

// What Setup finds is not among the fields, since it is measured anew on creation.
DESCRIBE_VALUE(TrackBrakingZones::ZoneData) {
    FIELDS(m_exitSplineTF, m_exitInnerSpeed, m_exitCentreSpeed, m_exitOuterSpeed, m_exitInsideWidth,
           m_exitOutsideWidth, m_useOverrideEntryDistance, m_overrideEntryDistance, m_gizmoTextColor);
}
DESCRIBE(TrackBrakingZones, Component) { FIELDS(m_zones); }

void TrackBrakingZones::OnCreate() {
    const Ref<TrackData> track = FindInParents<TrackData>(Inactive::Too);
    const Ref<SplinePath> spline = track ? track->Spline() : nullptr;
    // Without a spline m_isSetup stays false and the zones keep their zero vectors.
    if (!spline) return Debug::LogError(this, "{0} has no track with a spline above it.", Path());
    for (ZoneData& zone : m_zones) zone.Setup(spline->InWorld());
    m_isSetup = true;
}

// The lines across the road at the exit and before it cross on the inside of the bend.
void TrackBrakingZones::ZoneData::Setup(const Spline& spline) {
    constexpr float kBefore = 30;  // metres
    m_exitSplineDistance = spline.Distance(m_exitSplineTF);
    const Spline::Frame exit = spline.At(m_exitSplineTF);
    // An exit at 20 metres gives max(20 - 30, 0) = 0, so the earlier line is then taken at the
    // start of the spline.
    const Spline::Frame before = spline.At(spline.TF(std::max(m_exitSplineDistance - kBefore, 0.0f)));
    m_exitSplinePosition = exit.position;
    m_exitSplineRight = exit.right;
    Vector3 nearBefore, crossing;
    // Set first, so that a failed search leaves zero and not the direction of an earlier call.
    m_exitApexDirection = Vector3(0);
    if (LineUtils::ClosestPointsOnTwoLines(nearBefore, crossing, before.position, before.right, exit.position,
                                           exit.right))
        m_exitApexDirection = Normalised(crossing - exit.position);
    else
        Debug::LogError("Failed to find the intersection point for the corner apex.");
    m_isSetup = true;
}

float TrackBrakingZones::ZoneData::CalculateBrakingZoneTargetSpeed(const Vector3& carPosition) const {
    const auto inner = static_cast<float>(m_exitInnerSpeed), centre = static_cast<float>(m_exitCentreSpeed),
               outer = static_cast<float>(m_exitOuterSpeed);
    // Without a direction both ends of the segment below would be the same point.
    if (m_exitApexDirection == Vector3(0)) return centre;
    // The fraction runs from 0 at the outer edge to 1 at the inner one, where the inner speed
    // holds in full.
    const float inwards = LineUtils::NormalisedDistanceAlongLineSegment(
        m_exitSplinePosition - m_exitApexDirection * m_exitOutsideWidth,
        m_exitSplinePosition + m_exitApexDirection * m_exitInsideWidth, carPosition);
    return inwards < 0.5f && m_exitOuterSpeed >= 1 ? Lerp(outer, centre, inwards)
                                                   : Lerp(centre, inner, inwards);
}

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
