/*
 * Turns a letter of an installed font into straight edges and measures the distance to them.
 * Glyph::Of has FreeType walk the letter's outline, which calls Pen's functions; these scale the
 * points and cut curves into pieces. The font is opened at first use and shared from then on,
 * under the lock in Glyph::Of. Distance works on the finished edges and needs no lock.
 */
#include "generator/forms/glyph.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <filesystem>
#include <mutex>

#include "core/error.h"

namespace torvex::generator {
namespace {

constexpr const char* kFontFile = "Sora-ExtraBold.otf";
constexpr float kSpacing = 0.04f;

FT_Face OpenFont() {
    namespace fs = std::filesystem;
    FT_Library library;
    FT_Face face;
    std::error_code error;
    // With the error code, a folder that doesn't exist gives an empty walk instead of an
    // exception. FreeType returns 0 for success, hence the negations.
    for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts"})
        for (const auto& file : fs::recursive_directory_iterator(folder, error))
            if (file.path().filename() == kFontFile && !FT_Init_FreeType(&library) &&
                !FT_New_Face(library, file.path().c_str(), 0, &face))
                return face;
    throw ContentError(std::string("the font ") + kFontFile + " isn't installed");
}

// Refers to the font's one glyph slot, which the next call overwrites. Without scaling, the
// measures are in the font's units.
const FT_GlyphSlotRec& Load(char letter) {
    static const FT_Face font = OpenFont();
    if (FT_Load_Char(font, FT_ULong(letter), FT_LOAD_NO_SCALE))
        throw ContentError(std::string(kFontFile) + " has no letter " + letter);
    return *font->glyph;
}

// Follows the font's lines and curves.
struct Pen {
    using Point = const FT_Vector*;
    int steps;
    float capital;  // in the font's units
    Vector2 at{0};
    std::vector<Glyph::Edge> edges;

    Vector2 Of(Point p) const { return Vector2(p->x, p->y) / capital; }
    void LineTo(const Vector2& p) { edges.push_back({std::exchange(at, p), p}); }
    void CurveTo(const Vector2& a, const Vector2& b, const Vector2& end) {
        // A copy, since LineTo moves the pen with each piece.
        const Vector2 start = at;
        for (int i = 1; i < steps; ++i) {
            const float t = float(i) / float(steps), s = 1 - t;
            LineTo(start * (s * s * s) + a * (3 * s * s * t) + b * (3 * s * t * t) + end * (t * t * t));
        }
        // Takes the end as it is, so that rounding can't open the contour.
        LineTo(end);
    }

    static int Move(Point p, void* self) {
        Pen& pen = *static_cast<Pen*>(self);
        return pen.at = pen.Of(p), 0;
    }
    static int Line(Point p, void* self) {
        Pen& pen = *static_cast<Pen*>(self);
        return pen.LineTo(pen.Of(p)), 0;
    }
    static int Conic(Point a, Point p, void* self) {
        Pen& pen = *static_cast<Pen*>(self);
        // The same curve with two control points: from 0 by 3 to 6 they become 2 and 4.
        return pen.CurveTo((pen.at + pen.Of(a) * 2.0f) / 3.0f, (pen.Of(p) + pen.Of(a) * 2.0f) / 3.0f,
                           pen.Of(p)),
               0;
    }
    static int Cubic(Point a, Point b, Point p, void* self) {
        Pen& pen = *static_cast<Pen*>(self);
        return pen.CurveTo(pen.Of(a), pen.Of(b), pen.Of(p)), 0;
    }
};

}  // namespace

Glyph Glyph::Of(char letter, int stepsACurve) {
    static std::mutex mutex;  // jobs run side by side, and the font holds one letter at a time
    const std::lock_guard lock(mutex);
    // Kept as a number before the letter is loaded, which replaces the H in the slot.
    Pen pen{stepsACurve, float(Load('H').metrics.height)};
    const FT_GlyphSlotRec& loaded = Load(letter);
    const FT_Outline_Funcs draw{Pen::Move, Pen::Line, Pen::Conic, Pen::Cubic, 0, 0};
    FT_Outline outline = loaded.outline;
    FT_Outline_Decompose(&outline, &draw, &pen);
    return {std::move(pen.edges), float(loaded.advance.x) / pen.capital + kSpacing};
}

float Glyph::Distance(const Vector2& p) const {
    float nearest = 1e9f;
    int winding = 0;
    for (const Edge& edge : edges) {
        const Vector2 along = edge.to - edge.from, way = p - edge.from;
        // An edge without length would divide by zero but for the 1e-9. A letter without edges
        // leaves the distance at 1e9.
        nearest =
            std::min(nearest, glm::length(way - along * Clamp01(glm::dot(way, along) /
                                                                std::max(glm::dot(along, along), 1e-9f))));
        // Counts the edges left of p: within the stroke of an O the sum isn't 0, in its hole two
        // opposite ones cancel. Crosses has to come first, as XAt divides by the edge's height.
        if (edge.Crosses(p.y) && edge.XAt(p.y) < p.x) winding += edge.Winding();
    }
    return winding != 0 ? -nearest : nearest;
}

}  // namespace torvex::generator
