/*
 * Colours a mesh along one axis with a gradient. Change measures the mesh, cuts its triangles
 * where keys fall if m_modifyVertices is set, and then blends the gradient's colour into every
 * vertex. StartTime and m_zoom define which part of the gradient the graphic shows; FindStops and
 * Change must use them in the same way, or the cuts miss the keys. The setters only store a value
 * and ask for a redraw.
 */
#include "engine/uikit/effects/gradient.h"

namespace torvex {
namespace {

// Keys must be sorted by time, as the search is binary. Before the first key and from the last one
// on, the value stays that of the end key.
template <class Key, class Result>
Result Interpolate(const std::vector<Key>& keys, Result Key::*value, float time, Result otherwise) {
    if (keys.empty()) return otherwise;
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin() || next == keys.end())
        return (next == keys.end() ? keys.back() : keys.front()).*value;
    // Here next[-1].time <= time < next->time, so the span is never 0, even when two keys share a
    // time; such a pair makes a hard step. Keys at 0.2 and 0.6 give a quarter of the way at 0.3.
    return Lerp(next[-1].*value, (*next).*value, Fraction(time, next[-1].time, next->time));
}

Colour Unpack(uint32_t colour) {
    const auto channel = [colour](int shift) { return static_cast<float>(colour >> shift & 0xff) / 255; };
    return {channel(0), channel(8), channel(16), channel(24)};
}

void AddPolygon(UiMesh& mesh, const std::vector<UiVertex>& polygon) {
    const auto first = static_cast<uint32_t>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), polygon.begin(), polygon.end());
    // A fan around the first corner: five corners make three triangles. This needs a convex
    // polygon, which a triangle cut by straight lines remains.
    for (uint32_t i = 2; i < polygon.size(); ++i) mesh.AddTriangle(first, first + i - 1, first + i);
}

}  // namespace

DESCRIBE_VALUE(Gradient::ColourKey) { FIELDS(time, colour); }
DESCRIBE_VALUE(Gradient::AlphaKey) { FIELDS(time, alpha); }
DESCRIBE_VALUE(Gradient) { FIELDS(colourKeys, alphaKeys); }
DESCRIBE(VantorGradient, MeshEffect) {
    FIELDS(m_gradientType, m_blendMode, m_modifyVertices, m_offset, m_zoom, m_effectGradient);
}

Colour Gradient::Evaluate(float time) const {
    // Alpha has keys of its own, so any alpha in a colour key is replaced. Without keys the result
    // is opaque white.
    return Interpolate(colourKeys, &ColourKey::colour, time, Colour::kWhite)
        .WithAlpha(Interpolate(alphaKeys, &AlphaKey::alpha, time, 1.0f));
}

void VantorGradient::SetEffectGradient(Gradient gradient) {
    m_effectGradient = std::move(gradient);
    Redraw();
}
void VantorGradient::SetGradientType(Type type) {
    m_gradientType = type;
    Redraw();
}
void VantorGradient::SetBlendMode(Blend mode) {
    m_blendMode = mode;
    Redraw();
}
// Without cuts only existing vertices take a colour: a plain box under black, white and black keys
// would be black throughout, as no vertex lies at the white one.
void VantorGradient::SetModifyVertices(bool cuts) {
    m_modifyVertices = cuts;
    Redraw();
}
void VantorGradient::SetOffset(float offset) {
    m_offset = std::clamp(offset, -1.0f, 1.0f);
    Redraw();
}
void VantorGradient::SetZoom(float zoom) {
    // The lower limit also keeps the divisions by m_zoom finite.
    m_zoom = std::clamp(zoom, 0.1f, 10.0f);
    Redraw();
}

void VantorGradient::Change(UiMesh& mesh, const Box&) {
    if (mesh.vertices.empty()) return;
    const int axis = Axis();
    const auto [lowest, highest] = std::ranges::minmax(
        mesh.vertices, {}, [axis](const UiVertex& vertex) { return vertex.position[axis]; });
    const float min = lowest.position[axis], size = highest.position[axis] - min;
    // Cutting comes before colouring, because the new vertices need their colour too. All cuts lie
    // inside the graphic, so min and size still hold afterwards.
    if (m_modifyVertices) SplitTrianglesAtGradientStops(mesh, FindStops(min, size));

    // A mesh without extent along the axis takes the colour at StartTime throughout.
    const float timePerUnit = size > 0 ? 1 / size / m_zoom : 0;
    for (UiVertex& vertex : mesh.vertices) {
        const Colour colour =
            m_effectGradient.Evaluate(StartTime() + (vertex.position[axis] - min) * timePerUnit);
        vertex.colour = PackColour(BlendColor(Unpack(vertex.colour), colour));
    }
}

float VantorGradient::StartTime() const {
    // At zoom 2 the graphic shows half of the gradient: the margin is 0.25, so times run from 0.25
    // to 0.75. An offset of 1 moves that to -0.5 to 0 and one of -1 to 1 to 1.5, just past either
    // end.
    const float margin = (1 - 1 / m_zoom) / 2;
    return margin - m_offset * (1 - margin);
}

Colour VantorGradient::BlendColor(const Colour& a, const Colour& b) const {
    // Sums may exceed 1; PackColour limits them afterwards.
    if (m_blendMode == Blend::Add) return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
    if (m_blendMode == Blend::Multiply) return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
    return b;
}

// ---------------------------------------------------------------- cutting

// Where the keys that lie inside the graphic fall, along its axis.
std::vector<float> VantorGradient::FindStops(float min, float size) const {
    std::vector<float> stops;
    const auto add = [&](float time) {
        // The inverse of the time in Change: at zoom 2 without offset, a key at 0.5 falls at share
        // 0.5 and one at 0.2 at -0.1, outside. Shares of 0 and 1 are left out, since the mesh has
        // vertices at its ends already.
        if (const float share = (time - StartTime()) * m_zoom; share > 0 && share < 1)
            stops.push_back(min + size * share);
    };
    for (const Gradient::ColourKey& key : m_effectGradient.colourKeys) add(key.time);
    for (const Gradient::AlphaKey& key : m_effectGradient.alphaKeys) add(key.time);
    // Colour and alpha keys come mixed, but the cutting needs ascending stops, as each continues
    // with what lies behind the last.
    std::ranges::sort(stops);
    const auto areClose = [](float kept, float next) { return next - kept < kMinDistanceBetweenStops; };
    stops.erase(std::unique(stops.begin(), stops.end(), areClose), stops.end());
    return stops;
}

// Each stop slices a strip off what is left of a triangle.
void VantorGradient::SplitTrianglesAtGradientStops(UiMesh& mesh, const std::vector<float>& stops) const {
    if (stops.empty()) return;
    // The old lists are taken out first, because AddPolygon fills the mesh anew while they are
    // still being read.
    const std::vector<UiVertex> vertices = std::exchange(mesh.vertices, {});
    const std::vector<uint32_t> indices = std::exchange(mesh.indices, {});

    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        std::vector<UiVertex> rest{vertices[indices[i]], vertices[indices[i + 1]], vertices[indices[i + 2]]};
        for (const float stop : stops) {
            std::vector<UiVertex> before, behind;
            for (size_t k = 0; k < rest.size(); ++k) {
                const UiVertex &a = rest[k], &b = rest[(k + 1) % rest.size()];
                const float fromA = a.position[Axis()] - stop, fromB = b.position[Axis()] - stop;
                // A corner exactly on the stop belongs to both sides, and so does a new one where
                // an edge crosses it. Corners at 0, 0 and 10 with a stop at 4 give four corners
                // before and three behind.
                if (fromA <= 0) before.push_back(a);
                if (fromA >= 0) behind.push_back(a);
                if (fromA * fromB < 0) behind.push_back(before.emplace_back(CreateSplitVertex(a, b, stop)));
            }
            // A stop that misses the triangle or only touches it leaves fewer than three corners
            // on one side, which make no area.
            if (before.size() >= 3) AddPolygon(mesh, before);
            rest = std::move(behind);
        }
        if (rest.size() >= 3) AddPolygon(mesh, rest);
    }
}

UiVertex VantorGradient::CreateSplitVertex(const UiVertex& a, const UiVertex& b, float stop) const {
    // The ends lie on opposite sides of the stop, so they never coincide along the axis. From 2 to
    // 10 a stop at 4 gives 0.25.
    const float share = Fraction(stop, a.position[Axis()], b.position[Axis()]);
    UiVertex split = a;
    split.position = glm::mix(a.position, b.position, share);
    // Set outright, as mixing may round: the new corner then lies exactly on the stop, and cuts of
    // neighbouring triangles share that line.
    split.position[Axis()] = stop;
    split.uv = glm::mix(a.uv, b.uv, share);
    split.colour = PackColour(Colour::kWhite);
    return split;
}

}  // namespace torvex
