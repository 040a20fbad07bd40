// A smooth path through control points: a track's course, a racing line, a road on the map.
//
// A place on it is a TF (0 at the start, 1 at the end, each segment between two control points an equal share)
// or a distance in metres.
#pragma once

#include "core/registry.h"

namespace torvex {

struct SplinePoint {
    REGISTERED_VALUE(SplinePoint)
    Vector3 position{0};
    Vector3 up = kUp;
    std::vector<Vector3> values;  // what the spline's user keeps here, such as the width of a road
};

class Spline {
public:
    REGISTERED_VALUE(Spline)
    Spline() = default;
    Spline(std::vector<SplinePoint> points, bool isClosed);
    // After the fields were read or changed. Until then, and with less than two points, there are no segments.
    void Prepare();

    struct Frame {
        Vector3 position{0}, tangent = kForward, up = kUp, right = kRight;  // the axes are of length 1
        Quaternion Rotation() const { return glm::quat_cast(glm::mat3(right, up, tangent)); }
    };
    Frame At(float tf) const;
    // A value of the control points, blended along the segment; 0 where the points have none.
    Vector3 Value(size_t index, float tf) const;

    bool IsClosed() const { return m_isClosed; }
    float Length() const { return m_distances.empty() ? 0 : m_distances.back(); }
    int Segments() const { return static_cast<int>(m_segments.size()); }
    int SegmentOf(float tf) const;
    const std::vector<SplinePoint>& Points() const { return m_points; }

    float Distance(float tf) const;
    float TF(float distance) const;  // wraps on a closed spline
    // The TF nearest to a place, -1 when there are no segments.
    float Nearest(const Vector3& position) const;
    // The same, searched from the segment before the given one to the second after it.
    float Nearest(const Vector3& position, int segment) const;

private:
    static constexpr int kSamples = 8;  // in each segment
    struct Sample {
        Vector3 position;
        float distance;  // from the segment's start
    };
    // The sample of a segment that lies nearest to a place.
    std::pair<size_t, float> NearestSample(const Vector3& position, int segment) const;
    const SplinePoint& Point(int index) const {
        return m_points[static_cast<size_t>(index) % m_points.size()];
    }
    // Between two points, by the share of the way.
    struct Cubic {
        Vector3 from, leave, turn, bend;
        Vector3 At(float t) const { return from + (leave + (turn + bend * t) * t) * t; }
        Vector3 Along(float t) const { return leave + (turn * 2.0f + bend * (3 * t)) * t; }
    };
    Cubic Connect(int segment) const;
    float Search(const Vector3& position, int first, int count) const;

    bool m_isClosed = false;
    std::vector<SplinePoint> m_points;
    std::vector<Cubic> m_cubics;  // these two of each segment
    std::vector<std::array<Sample, kSamples + 1>> m_segments;
    std::vector<float> m_distances;  // of each control point, and the whole length
};

}  // namespace torvex
