/*
 * Turns a polygon into a closed list of points with rounded corners and measures against it. The
 * constructor sets the points and their bounding box; Distance and Span walk the sides, starting
 * with the one from the last point to the first, and Depth searches the box with Distance.
 */
#include "generator/forms/outline.h"

namespace torvex::generator {

Outline::Outline(const std::vector<Corner>& corners) {
    const size_t n = corners.size();
    for (size_t i = 0; i < n; ++i) {
        const Vector2 a = corners[(i + n - 1) % n].at, p = corners[i].at, b = corners[(i + 1) % n].at;
        // The radius is how far from the corner the curve begins, not that of a circle. Half of
        // each side is the limit, so the curves at both ends of a side can at most touch.
        float r = std::min({corners[i].radius, glm::distance(a, p) * 0.5f, glm::distance(b, p) * 0.5f});
        if (r < 1e-4f) {
            m_points.push_back(p);
            continue;
        }
        Vector2 from = p + glm::normalize(a - p) * r, to = p + glm::normalize(b - p) * r;
        for (int k = 0; k <= 6; ++k) {
            float t = float(k) / 6.0f;
            m_points.push_back(from * ((1 - t) * (1 - t)) + p * (2 * t * (1 - t)) + to * (t * t));
        }
    }
    m_low = Vector2(1e9f);
    m_high = Vector2(-1e9f);
    for (const Vector2& p : m_points) {
        m_low = glm::min(m_low, p);
        m_high = glm::max(m_high, p);
    }
}

float Outline::Distance(const Vector2& p) const {
    Vector2 outside = glm::max(glm::max(m_low - p, p - m_high), Vector2(0.0f));
    float away = glm::length(outside);
    // Far off, the distance to the box will do: quick to get, and never more than the true
    // distance.
    if (away > 0.15f) return away;
    float best = 1e9f;
    bool inside = false;
    for (size_t i = 0, j = m_points.size() - 1; i < m_points.size(); j = i++) {
        Vector2 a = m_points[j], e = m_points[i] - a, w = p - a;
        Vector2 d = w - e * Clamp01(glm::dot(w, e) / std::max(glm::dot(e, e), 1e-12f));
        best = std::min(best, glm::dot(d, d));
        // Each side met on the way to +x flips the answer, so the corners may run either way
        // round. e.y can't be zero here, as the two ends lie on different sides of p.y.
        if ((m_points[i].y > p.y) != (a.y > p.y) && p.x < a.x + e.x * (p.y - a.y) / e.y) inside = !inside;
    }
    return inside ? -std::sqrt(best) : std::sqrt(best);
}

bool Outline::Span(float height, float& from, float& to) const {
    from = 1e9f;
    to = -1e9f;
    for (size_t i = 0, j = m_points.size() - 1; i < m_points.size(); j = i++) {
        Vector2 a = m_points[j], b = m_points[i];
        if ((a.y > height) == (b.y > height)) continue;
        float x = a.x + (b.x - a.x) * (height - a.y) / (b.y - a.y);
        from = std::min(from, x);
        to = std::max(to, x);
    }
    // Only the outermost crossings count, so a notch between them is bridged. Without a crossing,
    // from is still above to.
    return from < to;
}

float Outline::Depth() const {
    constexpr int kSteps = 40;
    float deepest = 0;
    // Tries 39 by 39 spots, so the result can fall a little short of the true depth.
    for (int x = 1; x < kSteps; ++x)
        for (int y = 1; y < kSteps; ++y)
            deepest = std::max(deepest, -Distance(glm::mix(m_low, m_high, Vector2(x, y) / float(kSteps))));
    return deepest;
}

}  // namespace torvex::generator
