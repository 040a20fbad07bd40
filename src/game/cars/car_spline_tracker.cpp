/*
 * Projects the car's position onto its spline and keeps what it finds there: fragment, segment,
 * distance, lap, frame and heading. Reset searches without a starting segment, while UpdateSpline
 * passes the last one along, and both hand the result to MoveTo, which stores the new place. The
 * angle queries change nothing. They look ahead from the stored distance but read the car's node
 * live, so they are only as fresh as the last successful update.
 */
#include "game/cars/car_spline_tracker.h"

#include "core/motion.h"
#include "game/cars/car_controller.h"

namespace torvex::game {

CarSplineTracker::CarSplineTracker(Ref<CarController> car, Ref<SplinePath> spline)
    : m_controller(std::move(car)), m_spline(std::move(spline)) {
    Reset(false);
}

void CarSplineTracker::Reset(bool resetLapCounter) {
    const torvex::Spline& spline = m_spline->InWorld();
    if (!MoveTo(spline.Nearest(m_controller->GetNode()->Position()), "reset")) return;
    // MoveTo has just put the distance from before the reset here; making both equal keeps the
    // jump from looking like driven metres.
    m_last_spline_distance = m_current_spline_distance;
    // On a spline of 1000 m, a car at 950 gets lap -1 and so a CurrentLapSplineDistance of -50.
    if (resetLapCounter) m_current_spline_lap = m_current_spline_distance > Length() / 2 ? -1 : 0;
}

void CarSplineTracker::UpdateSpline() {
    // The segment stays -1 until a MoveTo succeeds; until then only Reset can find the car.
    if (m_current_spline_segment < 0) return;
    const torvex::Spline& spline = m_spline->InWorld();
    MoveTo(spline.Nearest(m_controller->GetNode()->Position(), m_current_spline_segment), "update");
}

bool CarSplineTracker::MoveTo(float tf, const char* during) {
    // Written as a negation so that NaN is refused along with negative fragments. Nothing has been
    // changed yet, so the last good place stays.
    if (!(tf >= 0)) {
        Debug::LogError(m_controller.Get(), "Couldn't determine total fragment during {0}.", during);
        return false;
    }
    const torvex::Spline& spline = m_spline->InWorld();
    // Read before the segment is overwritten. On the first placement the old distance is a mere 0,
    // and a car found at 950 of 1000 m would otherwise lose a lap.
    const bool wasFoundBefore = m_current_spline_segment >= 0;
    m_total_fragment = Clamp01(tf);
    m_current_spline_segment = spline.SegmentOf(m_total_fragment);
    // With 8 segments, a total of 0.3 gives 2.4; less segment 2, that leaves 0.4.
    m_local_fragment = m_total_fragment * static_cast<float>(spline.Segments()) -
                       static_cast<float>(m_current_spline_segment);
    m_last_spline_distance = std::exchange(m_current_spline_distance, spline.Distance(m_total_fragment));
    const bool isOverTheEnd = wasFoundBefore && std::abs(m_current_spline_distance - m_last_spline_distance) >
                                                    0.9f * spline.Length();
    // From 990 to 10 on 1000 m is a jump of 980, more than 900, and downwards: one lap more.
    // Rolling back over the line takes it away again.
    if (isOverTheEnd) m_current_spline_lap += m_current_spline_distance < m_last_spline_distance ? 1 : -1;
    m_frame = spline.At(m_total_fragment);
    m_current_spline_angle = Heading(m_frame.tangent);
    return true;
}

torvex::Spline::Frame CarSplineTracker::Ahead(float lookAhead) const {
    const torvex::Spline& spline = m_spline->InWorld();
    return spline.At(spline.TF(m_current_spline_distance + lookAhead));
}

float CarSplineTracker::GetRelativeSplineAngle(float lookAhead) const {
    return Utils::ClampAngle(Heading(Ahead(lookAhead).tangent) - m_current_spline_angle);
}

float CarSplineTracker::GetPositionSplineAngle(float lookAhead) const {
    const Vector3 way = Ahead(lookAhead).position - m_controller->GetNode()->Position();
    return Utils::ClampAngle(Heading(way) - m_current_spline_angle);
}

float CarSplineTracker::GetCarRelativeSplineAngle(float lookAhead) const {
    return GetCarRelativeSplineAngle(0, lookAhead);
}

float CarSplineTracker::GetCarRelativeSplineAngle(float sidewaysOffset, float lookAhead) const {
    const Node& car = *m_controller->GetNode();
    const torvex::Spline::Frame ahead = Ahead(lookAhead);
    // The tangent turned a quarter to the right and kept level: (0, 0, 1) becomes (1, 0, 0). A
    // positive offset therefore aims to the right of the spline.
    const Vector3 sideways(ahead.tangent.z, 0, -ahead.tangent.x);
    const Vector3 way = ahead.position + sideways * sidewaysOffset - car.Position();
    return Utils::ClampAngle(Heading(way) - Heading(car.Forward()));
}

// Not clamped: 45 degrees against a MaxSteerAngle of 30 gives 1.5.
float CarSplineTracker::GetSplineSteerAngle(float sidewaysOffset, float lookAhead) const {
    return GetCarRelativeSplineAngle(sidewaysOffset, lookAhead) /
           m_controller->CurrentSteeringSettings().MaxSteerAngle;
}

}  // namespace torvex::game
