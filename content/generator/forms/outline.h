// A closed shape on a flat drawing, with rounded corners: the outline of a door, a lamp or an air intake.
#pragma once

#include <vector>

#include "generator/forms/numbers.h"

namespace torvex::generator {

class Outline {
public:
    struct Corner {
        Vector2 at;
        float radius;
    };
    Outline() = default;
    explicit Outline(const std::vector<Corner>& corners);

    // Distance to the line, negative inside.
    float Distance(const Vector2& p) const;
    // The stretch of the shape at a height; false when the shape is not met there.
    bool Span(float height, float& from, float& to) const;
    // From the line to the spot inside that is farthest from it.
    float Depth() const;
    const std::vector<Vector2>& Points() const { return m_points; }
    Vector2 Low() const { return m_low; }
    Vector2 High() const { return m_high; }

private:
    std::vector<Vector2> m_points;
    Vector2 m_low{0.0f}, m_high{0.0f};
};

}  // namespace torvex::generator
