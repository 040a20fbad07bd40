/*
 * Builds the triangles of single graphics and gathers them into few draw calls. UiMesh collects
 * boxes as vertices and indices; UiBatcher then takes the indices of each graphic with its looks
 * and bounds, and joins it to an earlier batch where UiBatch::Extend agrees and no overlap forbids
 * it. Add has to be called from back to front, since a later graphic is drawn over an earlier one.
 * MoveTo hands the result to a drawing and leaves the batcher empty for the next round.
 */
#include "engine/uikit/drawing.h"

#include "engine/render/texture.h"
#include "engine/uikit/glyph_atlas.h"

namespace torvex {

uint32_t PackColour(const Colour& colour) {
    // Clamped first, since sums of colours may exceed 1 and would spill into the next channel's
    // byte. 0.5 becomes 128.
    const auto byte = [](float value) { return static_cast<uint32_t>(std::lround(Clamp01(value) * 255)); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a) << 24;
}

void UiMesh::Clear() {
    vertices.clear();
    indices.clear();
    picture = nullptr;
    material = nullptr;
}

void UiMesh::AddBox(const Box& place, const Vector4& uv, uint32_t colour, bool isGlyph) {
    const auto first = static_cast<uint32_t>(vertices.size());
    const auto add = [&](float x, float y, float u, float v) {
        vertices.push_back(
            {.position = {x, y}, .uv = {u, v}, .isGlyph = isGlyph ? 1.0f : 0.0f, .colour = colour});
    };
    // Positions count upwards but uv counts down from the top, so the low edge takes uv.w, the
    // bottom of the picture.
    add(place.low.x, place.low.y, uv.x, uv.w);
    add(place.low.x, place.high.y, uv.x, uv.y);
    add(place.high.x, place.high.y, uv.z, uv.y);
    add(place.high.x, place.low.y, uv.z, uv.w);
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
}

void UiMesh::AddPlainBox(const Box& place, uint32_t colour) {
    // All corners read the same point of the glyphs' picture, so the colour comes from the
    // vertices alone and the box can share a batch with text.
    AddBox(place, Vector4(GlyphAtlas::kSolid, GlyphAtlas::kSolid), colour, true);
}
void UiMesh::AddPlainBox(const Box& place, const std::array<uint32_t, 4>& colours) {
    AddPlainBox(place, colours[0]);
    // The corners were added as lower left, upper left, upper right, lower right, which isn't the
    // order of the colours; hence the crossed indices.
    UiVertex* const vertex = &vertices[vertices.size() - 4];
    vertex[1].colour = colours[2];
    vertex[2].colour = colours[3];
    vertex[3].colour = colours[1];
}

bool UiBatch::Extend(const UiBatch& next) {
    // One shader draws all kinds that are clipped, another all that are masked.
    const bool isAnyKind = (kinds & next.kinds & Clipped) || mask || material;
    // A side without a picture can join one that has it, but only under a shader for any kind:
    // clipped glyphs (10) and a clipped picture (12) merge into 14, while unclipped ones (2 and 4)
    // stay apart.
    const bool samePicture = picture == next.picture || (isAnyKind && (!picture || !next.picture));
    const bool sameMask = mask == next.mask && (!mask || (toMask == next.toMask && maskUv == next.maskUv));
    if (!samePicture || !sameMask || !(material == next.material) || (kinds != next.kinds && !isAnyKind))
        return false;
    // Changes start only here, after all tests, because UiBatcher::Add tries Extend on several
    // batches and a refusal must leave them as they were.
    if (!picture) picture = next.picture;
    kinds |= next.kinds;
    return true;
}

bool UiBatcher::Batch::Overlaps(const Box& other) const {
    // The common bounds are only a quick test: they also span the gaps between the pieces, where
    // nothing is drawn.
    return covered.Overlaps(other) &&
           std::ranges::any_of(pieces, [&](const Piece& piece) { return piece.covered.Overlaps(other); });
}

void UiBatcher::Add(const Graphic& graphic, const UiBatch& looks, const Box& covered,
                    std::span<const uint32_t> indices) {
    Batch* batch = nullptr;
    // Searches from the newest batch back. Joining an older one means being drawn before all
    // batches that were passed, so the search ends at the first that overlaps. A second icon
    // beside a captioned one can thus skip the caption and join the first icon.
    for (size_t i = m_batches.size(); i-- > 0 && !batch;) {
        if (m_batches[i].looks.Extend(looks))
            batch = &m_batches[i];
        else if (m_batches[i].Overlaps(covered))
            break;
    }
    if (!batch) batch = &m_batches.emplace_back(Batch{looks, covered, {}});
    batch->covered = {glm::min(batch->covered.low, covered.low), glm::max(batch->covered.high, covered.high)};
    const auto first = static_cast<uint32_t>(m_indices.size());
    batch->pieces.push_back({&graphic, covered, first, static_cast<uint32_t>(indices.size())});
    m_indices.insert(m_indices.end(), indices.begin(), indices.end());
}

void UiBatcher::MoveTo(UiDrawing& drawing) {
    for (Batch& batch : m_batches) {
        // Pieces of one batch may lie scattered in m_indices, as batches grow in turns. Copying
        // them batch by batch makes each run one unbroken range.
        batch.looks.first = static_cast<uint32_t>(drawing.indices.size());
        for (const auto& [graphic, covered, first, count] : batch.pieces) {
            drawing.graphics.emplace_back(graphic, static_cast<uint32_t>(drawing.indices.size()));
            const auto from = m_indices.begin() + first;
            drawing.indices.insert(drawing.indices.end(), from, from + count);
        }
        batch.looks.count = static_cast<uint32_t>(drawing.indices.size()) - batch.looks.first;
        drawing.runs.push_back(std::move(batch.looks));
    }
    m_batches.clear();
    m_indices.clear();
}

}  // namespace torvex
