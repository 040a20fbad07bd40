// Follows a car along one spline: where it is, on which lap, and how the way ahead turns.
#pragma once

#include "engine/object/spline_path.h"

namespace torvex::game {

class CarController;

class CarSplineTracker {
public:
    CarSplineTracker(Ref<CarController> car, Ref<SplinePath> spline);
    // Finds the car anew, wherever it is. With the flag its laps count from 0, or from -1 when it stands in the second
    // half of the spline: a starting grid behind the line belongs to the lap before the first.
    void Reset(bool resetLapCounter);
    void UpdateSpline();  // after each fixed step; the car can't have gone far

    const Ref<SplinePath>& Spline() const { return m_spline; }
    float Length() const { return m_spline->InWorld().Length(); }

    // ---- where the car is
    int CurrentSplineSegment() const { return m_current_spline_segment; }
    float TotalFragment() const { return m_total_fragment; }  // of the spline, 0 to 1
    float LocalFragment() const { return m_local_fragment; }  // of the segment
    float CurrentSplineDistance() const { return m_current_spline_distance; }
    float LastSplineDistance() const { return m_last_spline_distance; }  // before the last update
    int CurrentSplineLap() const { return m_current_spline_lap; }
    float TotalLapFragment() const { return m_total_fragment + static_cast<float>(m_current_spline_lap); }
    // Metres since the first lap began; by this, cars are ranked.
    float CurrentLapSplineDistance() const {
        return m_current_spline_distance + Length() * static_cast<float>(m_current_spline_lap);
    }
    const Vector3& CurrentSplinePosition() const { return m_frame.position; }
    const Vector3& CurrentSplineTangent() const { return m_frame.tangent; }
    const Vector3& CurrentSplineRight() const { return m_frame.right; }
    Quaternion CurrentSplineRotation() const { return m_frame.Rotation(); }
    float CurrentSplineAngle() const { return m_current_spline_angle; }  // degrees

    // ---- the way ahead, in degrees, positive to the right
    float GetRelativeSplineAngle(float lookAhead) const;  // how much the spline turns until there
    float GetPositionSplineAngle(
        float lookAhead) const;  // from the spline here to the way from the car to there
    float GetCarRelativeSplineAngle(float lookAhead) const;  // from the car's heading to the way to there
    float GetCarRelativeSplineAngle(float sidewaysOffset, float lookAhead) const;

    // The last angle as a fraction of how far the car can steer now; may lie outside -1 to 1.
    float GetSplineSteerAngle(float lookAhead) const { return GetSplineSteerAngle(0, lookAhead); }
    float GetSplineSteerAngle(float sidewaysOffset, float lookAhead) const;
    float GetSplineSteerAngle() const { return GetSplineSteerAngle(0, 0); }

private:
    bool MoveTo(float tf, const char* during);
    torvex::Spline::Frame Ahead(float lookAhead) const;

    Ref<CarController> m_controller;
    Ref<SplinePath> m_spline;
    int m_current_spline_segment = -1;
    float m_total_fragment = 0, m_local_fragment = 0;
    float m_current_spline_distance = 0, m_last_spline_distance = 0;
    int m_current_spline_lap = 0;
    torvex::Spline::Frame m_frame;
    float m_current_spline_angle = 0;
};

// The way that a car follows: one course behind the other, the last of which is the race's own.
struct CarCourse {
    std::optional<CarSplineTracker> SplineTracker;  // none off the course
    std::vector<Ref<SplinePath>> m_splines;
    int m_current_spline_index = 0;

    int CurrentSplineIndex() const { return m_current_spline_index; }
    bool FollowingMainRaceSpline() const {
        return !m_splines.empty() && m_current_spline_index + 1 == static_cast<int>(m_splines.size());
    }
    float GetRelativeSplineAngle(float lookAhead) const {
        return SplineTracker ? SplineTracker->GetRelativeSplineAngle(lookAhead) : 0;
    }
};

}  // namespace torvex::game
