/*
 * Turns a string into one flat mesh: each letter's outline is cut into trapezoids and the letters
 * are laid side by side. The pen sums up the advances, and its total is needed to centre and scale
 * the mesh, so that is done last and in one pass.
 */
#include "generator/forms/lettering.h"

#include <set>

#include "generator/forms/glyph.h"

namespace torvex::generator {
namespace {

using Edge = Glyph::Edge;

// Cuts a letter at the height of each corner. What lies between the same two edges stays one piece.
std::vector<std::array<Vector2, 4>> Trapezoids(const Glyph& glyph) {
    std::set<float> heights;
    for (const Edge& edge : glyph.edges) heights.insert(edge.from.y);
    const std::vector<float> cuts(heights.begin(), heights.end());

    std::vector<std::array<Vector2, 4>> pieces;
    std::map<std::pair<const Edge*, const Edge*>, size_t> pieceBetween;
    for (size_t i = 0; i + 1 < cuts.size(); ++i) {
        // Edges are tested at half height, where no corner lies, so an edge either crosses the
        // whole band or misses it.
        const float low = cuts[i], high = cuts[i + 1], middle = (low + high) / 2;
        std::multimap<float, const Edge*> crossed;
        for (const Edge& edge : glyph.edges)
            if (edge.Crosses(middle)) crossed.emplace(edge.XAt(middle), &edge);
        int winding = 0;
        const Edge* left = nullptr;
        for (const auto& [x, edge] : crossed) {
            // A filled stretch lasts until the winding is back at zero, so overlapping outlines
            // count once: windings of 1, 1, -1, -1 give one stretch from the first edge to the
            // fourth.
            if (winding == 0) left = edge;
            winding += edge->Winding();
            if (winding != 0) continue;
            const auto [found, isNew] = pieceBetween.try_emplace({left, edge}, pieces.size());
            if (isNew) pieces.push_back({Vector2(left->XAt(low), low), Vector2(edge->XAt(low), low)});
            pieces[found->second][2] = {edge->XAt(high), high};
            pieces[found->second][3] = {left->XAt(high), high};
        }
    }
    return pieces;
}

}  // namespace

Mesh Lettering(const std::string& words, float high, const Vector3& colour, const std::string& slot) {
    Mesh mesh;
    float pen = 0;
    for (const char letter : words) {
        const Glyph glyph = Glyph::Of(letter, high < 0.5f ? 2 : 3);
        for (const auto& piece : Trapezoids(glyph)) {
            const auto first = uint32_t(mesh.vertices.size());
            for (const Vector2& p : piece) mesh.Add({{pen + p.x, p.y, 0}, -kForward, {}, Vector4(colour, 1)});
            mesh.AddQuad(slot, first, first + 1, first + 2, first + 3);
        }
        pen += glyph.advance;
    }
    // Four letters with a pen of 5 shrink to 0.8 of their width and come out 4 * high wide; with a
    // pen of 3 they aren't stretched.
    const Vector3 scale(high * std::min(float(words.size()) / pen, 1.0f), high, 1);
    for (Vertex& vertex : mesh.vertices)
        vertex.position = (vertex.position - Vector3(pen / 2, 0.5f, 0)) * scale;
    return mesh;
}

}  // namespace torvex::generator
