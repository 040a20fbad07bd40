// One texture with all glyphs in use, rasterised at the size at which they are shown.
#pragma once

#include "core/math.h"

namespace torvex {

class FontFace;

class GlyphAtlas {
public:
    static constexpr int kSide = 2048;              // pixels
    static constexpr Vector2 kSolid{1.0f / kSide};  // a spot that covers fully, for plain colours
    static constexpr int kPhases = 4;               // places of a letter within a pixel
    static constexpr float kLargest = 256;          // pixels; whoever shows larger letters stretches these

    struct Glyph {
        Vector4 uv{0};            // left, top, right, bottom in the picture
        Vector2 low{0}, high{0};  // pixels from the letter's origin; y points up
    };
    // None when the letter is empty, such as a space, or when there is no room left. phase: quarters of a pixel;
    // weight: how many pixels bolder than the font has it.
    static const Glyph* Find(const FontFace& face, uint32_t glyph, float pixelSize, float weight, int phase);

    static bool IsFull();  // something had no room since the last Clear
    static void Clear();

    // One byte a pixel, top row first: how much of it is covered.
    static const std::vector<uint8_t>& Cover();
    // Rows that changed since the last call, from the first to behind the last.
    static std::pair<int, int> TakeChangedRows();
};

}  // namespace torvex
