// A taut drawn line: straight runs between points, every corner rounded over its own radius.
// All curves of a car or a landscape are given this way, since a designer thinks in such lines.
#pragma once

#include <array>
#include <vector>

#include "generator/forms/numbers.h"

namespace torvex::generator {

class Line {
public:
    struct Point {
        float at, value, radius;
    };

    Line() : Line(0.0f) {}
    explicit Line(float constant);
    explicit Line(const std::vector<Point>& points);

    float operator()(float at) const;
    Dual operator()(const Dual& at) const;
    // Value and slope in one look-up.
    void Sample(float at, float& value, float& slope) const;
    float Slope(float at) const;
    // Runs on straight beyond its ends; this one rounds off there and keeps their values.
    Line Held() const;
    const std::vector<Point>& Points() const { return m_points; }

private:
    void Evaluate(float at, float& value, float& slope) const;

    static constexpr int kSamples = 256;
    std::vector<Point> m_points;
    float m_start = 0.0f, m_step = 1.0f;
    std::array<float, kSamples + 1> m_values{}, m_slopes{};
};

}  // namespace torvex::generator
