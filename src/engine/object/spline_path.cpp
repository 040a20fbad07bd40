/*
 * Turns a spline from its node's space into world space on first use and keeps the result until
 * Set replaces the spline.
 */
#include "engine/object/spline_path.h"

#include "core/log.h"

namespace torvex {

DESCRIBE(SplinePath, Component) { FIELDS(m_spline); }

const Spline& SplinePath::InWorld() const {
    if (!m_inWorld) {
        std::vector<SplinePoint> points = m_spline.Points();
        for (SplinePoint& point : points) {
            point.position = GetNode()->ToWorld(point.position);
            // A direction is turned with the node, but not moved.
            point.up = GetNode()->Rotation() * point.up;
        }
        // The spline is made and kept even so, which is why the report isn't repeated at each
        // call.
        if (points.size() < 2)
            LogError(Path() + ": a spline needs two points or more, this one has " +
                     std::to_string(points.size()) + ". Nothing can follow it.");
        m_inWorld.emplace(std::move(points), m_spline.IsClosed());
    }
    return *m_inWorld;
}

void SplinePath::Set(Spline spline) {
    m_spline = std::move(spline);
    m_inWorld.reset();
}

}  // namespace torvex
