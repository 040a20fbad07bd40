#include "engine/uikit/drawing.h"

#include "engine/render/texture.h"
#include "engine/uikit/glyph_atlas.h"

namespace torvex {

uint32_t PackColour(const Colour& colour) {
    const auto byte = [](float value) { return static_cast<uint32_t>(std::lround(Clamp01(value) * 255)); };
    return byte(colour.r) | byte(colour.g) << 8 | byte(colour.b) << 16 | byte(colour.a) << 24;
}

void UiMesh::Clear() {
    vertices.clear();
    corners.clear();
    picture = nullptr;
    material = nullptr;
}

void UiMesh::AddBox(const Box& place, const Vector4& uv, uint32_t colour, bool isGlyph) {
    const auto first = static_cast<uint32_t>(vertices.size());
    const auto add = [&](float x, float y, float u, float v) {
        vertices.push_back(
            {.position = {x, y}, .uv = {u, v}, .isGlyph = isGlyph ? 1.0f : 0.0f, .colour = colour});
    };
    add(place.low.x, place.low.y, uv.x, uv.w);
    add(place.low.x, place.high.y, uv.x, uv.y);
    add(place.high.x, place.high.y, uv.z, uv.y);
    add(place.high.x, place.low.y, uv.z, uv.w);
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
}

void UiMesh::AddPlainBox(const Box& place, uint32_t colour) {
    AddBox(place, Vector4(GlyphAtlas::kSolid, GlyphAtlas::kSolid), colour, true);
}

bool UiBatch::Extend(const UiBatch& next) {
    const bool samePicture = picture == next.picture || (!isLarge && (!picture || !next.picture));
    const bool sameMask = mask == next.mask && (!mask || (toMask == next.toMask && maskUv == next.maskUv));
    if (!samePicture || !sameMask || !(material == next.material) || isLarge != next.isLarge) return false;
    if (!picture) picture = next.picture;
    kinds |= next.kinds;
    count += next.count;
    return true;
}

}  // namespace torvex
