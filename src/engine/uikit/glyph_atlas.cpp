/*
 * Rasterises letters with FreeType when they are first asked for and packs them into one picture
 * of coverage bytes. Find looks a letter up by its key; for an unknown one, Draw renders it,
 * FindRoom gives it a spot on a shelf, and the result stays in a map until Clear. One shared Atlas
 * holds all this, along with the range of rows written since the last TakeChangedRows. After the
 * first letter without room no new ones are drawn until Clear, which also ends the pointers that
 * Find gave out.
 */
#include "engine/uikit/glyph_atlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "core/log.h"
#include "engine/uikit/font.h"

namespace torvex {
namespace {

constexpr int kGap = 1;  // between letters, so that none shows at the edge of another
constexpr int kSolidSide = 3;

// Whatever changes a letter's pixels belongs in here, or two different looks would share one
// entry. The face counts by its address.
struct Key {
    const FontFace* face;
    uint32_t glyph;
    int32_t size, weight;  // 64ths of a pixel
    int phase;
    bool operator==(const Key&) const = default;
};
struct KeyHash {
    size_t operator()(const Key& key) const {
        size_t hash = std::hash<const void*>{}(key.face);
        for (const auto part : {key.glyph, static_cast<uint32_t>(key.size), static_cast<uint32_t>(key.weight),
                                static_cast<uint32_t>(key.phase)})
            hash = (hash ^ part) * 0x9e3779b97f4a7c15u;
        return hash ^ hash >> 32;
    }
};

// Letters of like height stand in one row.
struct Shelf {
    int top, height, used;
};

struct Atlas {
    std::vector<uint8_t> cover = std::vector<uint8_t>(size_t{GlyphAtlas::kSide} * GlyphAtlas::kSide);
    std::unordered_map<Key, GlyphAtlas::Glyph, KeyHash> glyphs;
    std::vector<Shelf> shelves;
    int bottom = 0;  // of the last shelf
    bool isFull = false;
    int changedFrom = 0, changedTo = 0;

    Atlas() { Clear(); }

    void Clear() {
        std::fill(cover.begin(), cover.end(), uint8_t{0});
        // kSolid points at the corner between the first pixels, so a filtered read there mixes
        // neighbours; all of them have to be full.
        for (int y = 0; y < kSolidSide; ++y)
            std::fill_n(&cover[size_t(y) * GlyphAtlas::kSide], kSolidSide, uint8_t{255});
        glyphs.clear();
        shelves = {{0, kSolidSide, kSolidSide + kGap}};
        bottom = kSolidSide + kGap;
        isFull = false;
        changedFrom = 0;
        // Every row counts as changed, since old letters were wiped everywhere.
        changedTo = GlyphAtlas::kSide;
    }

    std::optional<std::pair<int, int>> FindRoom(int width, int height) {
        for (Shelf& shelf : shelves) {
            // A letter 20 high takes a shelf of 20 to 27 rows (20 + 20 / 4 + 2); a higher shelf
            // would waste too much of its space.
            const bool fits = shelf.height >= height && shelf.height <= height + height / 4 + 2;
            if (!fits || shelf.used + width > GlyphAtlas::kSide) continue;
            return std::pair{std::exchange(shelf.used, shelf.used + width + kGap), shelf.top};
        }
        if (width > GlyphAtlas::kSide || bottom + height > GlyphAtlas::kSide) return std::nullopt;
        shelves.push_back({bottom, height, width + kGap});
        bottom += height + kGap;
        return std::pair{0, shelves.back().top};
    }
};

Atlas& TheAtlas() {
    static Atlas atlas;
    return atlas;
}

GlyphAtlas::Glyph Draw(Atlas& atlas, const Key& key) {
    FT_Face face = key.face->drawer;
    // At 72 dots per inch a point is a pixel, so the key's 64ths go in as they are.
    FT_Set_Char_Size(face, key.size, key.size, 72, 72);
    // Embedded bitmaps are left out because the steps below reshape an outline.
    if (FT_Load_Glyph(face, key.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return {};
    if (key.weight > 0) FT_Outline_Embolden(&face->glyph->outline, key.weight);
    // Emboldening grows to the right and up; the letter stays in its middle.
    FT_Outline_Translate(&face->glyph->outline, key.phase * 64 / GlyphAtlas::kPhases - key.weight / 2,
                         -key.weight / 2);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return {};

    const FT_Bitmap& bitmap = face->glyph->bitmap;
    const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
    if (width == 0 || height == 0) return {};
    const auto room = atlas.FindRoom(width, height);
    if (!room) {
        atlas.isFull = true;
        return {};
    }
    const auto [x, y] = *room;
    for (int row = 0; row < height; ++row)
        std::copy_n(bitmap.buffer + row * bitmap.pitch, width,
                    &atlas.cover[size_t(y + row) * GlyphAtlas::kSide + size_t(x)]);
    // An empty range has to start at this letter. Otherwise a letter in rows 40 to 52 after a take
    // would report 0 to 52.
    if (atlas.changedFrom == atlas.changedTo) atlas.changedFrom = atlas.changedTo = y;
    atlas.changedFrom = std::min(atlas.changedFrom, y);
    atlas.changedTo = std::max(atlas.changedTo, y + height);

    // With a top of 10 and 13 rows, the low edge lies at -3, below the baseline.
    const float left = static_cast<float>(face->glyph->bitmap_left),
                top = static_cast<float>(face->glyph->bitmap_top);
    return {Vector4(x, y, x + width, y + height) / float(GlyphAtlas::kSide),
            {left, top - static_cast<float>(height)},
            {left + static_cast<float>(width), top}};
}

}  // namespace

const GlyphAtlas::Glyph* GlyphAtlas::Find(const FontFace& face, uint32_t glyph, float pixelSize, float weight,
                                          int phase) {
    Atlas& atlas = TheAtlas();
    // Sizes of 12 and 12.004 pixels both become 768, so nearly equal ones share an entry.
    const auto parts = [](float length) { return static_cast<int32_t>(std::lround(length * 64)); };
    const Key key{&face, glyph, parts(std::clamp(pixelSize, 1.0f, kLargest)), parts(weight), phase};
    const auto known = atlas.glyphs.find(key);
    // A placed letter has its right edge above 0. Entries with 0 are spaces or failed ones,
    // remembered so that they aren't rendered again.
    if (known != atlas.glyphs.end()) return known->second.uv.z > 0 ? &known->second : nullptr;
    if (atlas.isFull) return nullptr;
    const Glyph drawn = Draw(atlas, key);
    if (atlas.isFull) return nullptr;
    // The map's elements stay where they are when it grows, so the pointer holds until Clear.
    const Glyph& kept = atlas.glyphs.emplace(key, drawn).first->second;
    return kept.uv.z > 0 ? &kept : nullptr;
}

bool GlyphAtlas::IsFull() { return TheAtlas().isFull; }
void GlyphAtlas::Clear() { TheAtlas().Clear(); }
const std::vector<uint8_t>& GlyphAtlas::Cover() { return TheAtlas().cover; }

std::pair<int, int> GlyphAtlas::TakeChangedRows() {
    Atlas& atlas = TheAtlas();
    return {std::exchange(atlas.changedFrom, 0), std::exchange(atlas.changedTo, 0)};
}

}  // namespace torvex
