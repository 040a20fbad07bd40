/*
 * Builds a curve from straight runs with rounded corners and tells its value and slope at any
 * place. The constructor sorts the points and has Evaluate work out 257 samples once; look-ups
 * then go through Sample, which reads only that table. Held makes a new curve from altered points,
 * and so a new table.
 */
#include "generator/forms/line.h"

namespace torvex::generator {

Line::Line(float constant) : Line(std::vector<Point>{{0.0f, constant, 0.0f}}) {}

Line::Line(const std::vector<Point>& points) : m_points(points) {
    std::sort(m_points.begin(), m_points.end(), [](const Point& a, const Point& b) { return a.at < b.at; });
    // The radius of the first and last point bends nothing here; it only widens the table. There
    // must be a point, and no two at the same place, since Evaluate divides by the distance
    // between neighbours.
    m_start = m_points.front().at - m_points.front().radius;
    float end = m_points.back().at + m_points.back().radius;
    m_step = std::max(end - m_start, 1e-3f) / kSamples;
    for (int i = 0; i <= kSamples; ++i) Evaluate(m_start + m_step * float(i), m_values[i], m_slopes[i]);
}

Line Line::Held() const {
    if (m_points.size() < 2) return *this;
    std::vector<Point> points = m_points;
    const auto soften = [](Point& end, const Point& next) {
        end.radius = std::max(end.radius, std::fabs(next.at - end.at) * 0.4f);
    };
    // The flat runs added below turn the old ends into inner corners, so their radius begins to
    // count. At the minimum of 0.4, both ends of a single run use 0.8 of it and don't meet.
    soften(points.front(), m_points[1]);
    soften(points.back(), m_points[m_points.size() - 2]);
    const float length = points.back().at - points.front().at;
    points.insert(points.begin(), {points.front().at - length, points.front().value, 0});
    points.push_back({points.back().at + length, points.back().value, 0});
    return Line(points);
}

// Each corner adds a ramp whose bend is spread over the corner's radius with a smooth weight;
// slope and curvature stay continuous, so reflections run through without a kink.
void Line::Evaluate(float at, float& value, float& slope) const {
    value = m_points[0].value;
    slope = 0.0f;
    if (m_points.size() < 2) return;
    float run = (m_points[1].value - m_points[0].value) / (m_points[1].at - m_points[0].at);
    value += run * (at - m_points[0].at);
    slope = run;
    for (size_t i = 1; i + 1 < m_points.size(); ++i) {
        const Point& p = m_points[i];
        float next = (m_points[i + 1].value - p.value) / (m_points[i + 1].at - p.at);
        float bend = next - run, r = std::max(p.radius, 1e-4f), u = (at - p.at) / r;
        // Comes before the skips below, or the next corner would measure its bend from the wrong
        // run.
        run = next;
        if (u <= -1.0f) continue;
        if (u >= 1.0f) {
            value += bend * (at - p.at);
            slope += bend;
            continue;
        }
        float u2 = u * u;
        // At the corner itself u is 0, which leaves bend * r * 0.15625: a bend of 2 over a radius
        // of 1 passes 0.3125 above the sharp corner. At u = 1 it meets the straight ramp.
        value += bend * r * (0.9375f * u2 * (0.5f - u2 / 6.0f + u2 * u2 / 30.0f) + 0.5f * u + 0.15625f);
        slope += bend * (0.9375f * u * (1.0f - u2 * 2.0f / 3.0f + u2 * u2 / 5.0f) + 0.5f);
    }
}

void Line::Sample(float at, float& value, float& slope) const {
    float f = (at - m_start) / m_step;
    if (f <= 0.0f || f >= float(kSamples)) {
        int end = f <= 0.0f ? 0 : kSamples;
        slope = m_slopes[end];
        value = m_values[end] + slope * (at - (m_start + m_step * float(end)));
        return;
    }
    int i = std::min(int(f), kSamples - 1);
    float t = f - float(i), a = m_values[i], b = m_values[i + 1], m = m_slopes[i] * m_step,
          n = m_slopes[i + 1] * m_step;
    // A cubic that meets both samples in value and slope. Slopes were multiplied by m_step to
    // count per cell, hence the division at the end.
    float c = 3.0f * (b - a) - 2.0f * m - n, d = 2.0f * (a - b) + m + n;
    value = a + t * (m + t * (c + t * d));
    slope = (m + t * (2.0f * c + 3.0f * t * d)) / m_step;
}

float Line::operator()(float at) const {
    float v, s;
    Sample(at, v, s);
    return v;
}

Dual Line::operator()(const Dual& at) const {
    float v, s;
    Sample(at.v, v, s);
    return {v, at.d * s};
}

float Line::Slope(float at) const {
    float v, s;
    Sample(at, v, s);
    return s;
}

}  // namespace torvex::generator
