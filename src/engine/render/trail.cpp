/*
 * Keeps a list of edges, the oldest first, and turns each pair of neighbours into a quad.
 * OnLateUpdate drops edges that are too old and adds one when the node has moved far enough;
 * others can call AddEdge themselves. Changes to the look set m_hasChanged, and CornerOf works out
 * fading when the quads are written.
 */
#include "engine/render/trail.h"

#include "engine/app/clock.h"

namespace torvex {

DESCRIBE(TrailRenderer, EffectRenderer) {
    ORDER(900);  // after whatever moves its node
    FIELDS(m_isEmitting, m_alignment, m_width, m_spacing, m_lifetime, m_maxEdges, m_colour);
    OPERATIONS(Clear);
}

void TrailRenderer::OnCreate() { m_edges.reserve(static_cast<size_t>(m_maxEdges)); }

void TrailRenderer::OnLateUpdate() {
    if (m_lifetime > 0 && !m_edges.empty()) {
        m_dropped +=
            std::erase_if(m_edges, [&](const Edge& edge) { return Clock::Time() - edge.born > m_lifetime; });
        // Set even if no edge went, because the others have faded a little.
        m_hasChanged = true;
    }
    if (!m_isEmitting) return;
    const Vector3 place = GetNode()->Position();
    if (m_edges.empty() || Length(place - m_edges.back().middle) >= m_spacing)
        AddEdge(place, GetNode()->Right() * m_width, m_colour);
}

void TrailRenderer::AddEdge(const Vector3& middle, const Vector3& across, const Colour& colour) {
    if (std::ssize(m_edges) >= m_maxEdges) {
        m_edges.erase(m_edges.begin());
        ++m_dropped;
    }
    m_edges.push_back({middle, across, colour, Clock::Time()});
    m_hasChanged = true;
}

void TrailRenderer::FadeHead() {
    if (!m_edges.empty()) m_edges.back().colour.a = 0;
    m_hasChanged = true;
}

void TrailRenderer::SetOpacity(float opacity) {
    m_opacity = opacity;
    m_hasChanged = true;
}

void TrailRenderer::Clear() {
    m_edges.clear();
    m_hasChanged = true;
}

void TrailRenderer::WriteQuads(std::vector<EffectVertex>& vertices) const {
    // Starts at the second edge, so fewer than two edges draw nothing.
    for (size_t edge = 1; edge < m_edges.size(); ++edge)
        vertices.insert(vertices.end(),
                        {CornerOf(edge - 1, 0), CornerOf(edge - 1, 1), CornerOf(edge, 1), CornerOf(edge, 0)});
}

EffectVertex TrailRenderer::CornerOf(size_t index, float side) const {
    const Edge& edge = m_edges[index];
    const float age =
        m_lifetime > 0 ? Clamp01(static_cast<float>(Clock::Time() - edge.born) / m_lifetime) : 0;
    EffectVertex corner;
    corner.spot = edge.middle;
    // Counting the dropped edges keeps each edge's end of the picture: index 3 with none dropped
    // and index 2 with one dropped both give 1.
    corner.uv = {side, (index + m_dropped) % 2};
    corner.colour = edge.colour.WithAlpha(index == 0 ? 0 : edge.colour.a * m_opacity * (1 - age));
    if (m_alignment == Alignment::Flat) {
        corner.spot += edge.across * (side - 0.5f);
    } else {
        // The first and last edge have one neighbour and stand in for the other themselves.
        const Edge &before = m_edges[index - (index > 0)],
                   &after = m_edges[std::min(index + 1, m_edges.size() - 1)];
        corner.axis = Normalised(after.middle - before.middle);
        corner.spread.x = Length(edge.across) * (side - 0.5f);
    }
    return corner;
}

}  // namespace torvex
