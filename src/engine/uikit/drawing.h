// The UI's draw list: triangles in order, in as few batches as their textures allow.
#pragma once

#include "engine/render/texture.h"
#include "engine/uikit/element.h"

namespace torvex {

class Graphic;
class Material;

struct UiVertex {
    Vector2 position{0};  // in the space of the canvas
    Vector2 uv{0};        // from the upper left corner of the picture, or of the glyphs' picture
    Vector2 uv1{0};       // only for graphics whose own material reads it
    Vector4 clip{0};      // left, bottom, right and top of what may be seen of it, in the space of the canvas
    float clipRadius = 0;  // of the corners of that
    float isGlyph = 0;     // 1: the glyphs' picture gives only the cover, and the vertex the whole colour
    uint32_t colour = 0xffffffff;  // red in the lowest byte; alpha isn't multiplied in
};

uint32_t PackColour(const Colour& colour);

// The triangles of one graphic, in its own space. Effects beside the graphic may change them.
struct UiMesh {
    std::vector<UiVertex> vertices;
    std::vector<uint32_t> indices;  // three a triangle
    Shared<Texture> picture;
    Shared<Material> material;  // none for the UI's own

    void Clear();
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }
    // uv: left, top, right and bottom in the picture.
    void AddBox(const Box& place, const Vector4& uv, uint32_t colour, bool isGlyph = false);
    void AddPlainBox(const Box& place, uint32_t colour);
    // A colour for each corner: lower left, lower right, upper left, upper right.
    void AddPlainBox(const Box& place, const std::array<uint32_t, 4>& colours);
};

// How a graphic meets the pixels of the screen.
struct UiPixels {
    float perUnit = 1;
    std::optional<Vector2> origin;  // where its pivot lies; none when it is turned, scaled or in the world
};

struct UiBatch {
    Shared<Texture> picture;  // none when only glyphs and plain colours occur
    Shared<Texture> mask;     // none for most
    Affine toMask;      // from the space of the canvas to the mask: 0 to 1; outside of that nothing is seen
    Vector4 maskUv{0};  // left, top, right and bottom of the mask in its picture
    Shared<Material> material;  // none for the UI's own
    // What its triangles show. A quicker shader draws those of one kind that nothing clips. Small plain boxes count as
    // glyphs, so that they need no draw call of their own.
    enum Kind : uint8_t { Colours = 1, Glyphs = 2, Pictures = 4, Clipped = 8 };
    uint8_t kinds = 0;
    uint32_t first = 0, count = 0;  // of the indices

    bool Extend(const UiBatch& next);  // false when that needs a draw call of its own
};

// One canvas, or one part of it that has an order of its own.
struct UiDrawing {
    std::vector<UiVertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<UiBatch> runs;
    std::vector<std::pair<const Graphic*, uint32_t>> graphics;  // what is drawn, and its first index
    uint64_t version = 0;  // another one when any of the above changes; no two drawings share one
    Matrix4 toWorld{1};    // from the space of the canvas to pixels
    bool isInWorld = false;
};

// Sorts graphics into few batches. Those that overlap keep their order.
class UiBatcher {
public:
    // "Covered" is where the triangles are, in the space of the canvas.
    void Add(const Graphic& graphic, const UiBatch& looks, const Box& covered,
             std::span<const uint32_t> indices);
    void MoveTo(UiDrawing& drawing);

private:
    struct Piece {
        const Graphic* graphic;
        Box covered;
        uint32_t first, count;  // in m_indices
    };
    struct Batch {
        UiBatch looks;
        Box covered;
        std::vector<Piece> pieces;
        bool Overlaps(const Box& other) const;
    };
    std::vector<Batch> m_batches;
    std::vector<uint32_t> m_indices;
};

// All that is to be seen now, from back to front. Brings the triangles up to date.
const std::vector<const UiDrawing*>& DrawUi();

}  // namespace torvex
