/*
 * Lays out text and draws it as boxes from the glyph atlas. The work goes in stages that are kept
 * for the next call: ShapeAt shapes the text at one size, Arrange finds the size and breaks the
 * lines for an extent, and Draw places the letters. Layout, PreferredSize and Draw share the one
 * m_layout, so whoever breaks it differently must reset m_arrangedIn. A change to the text, font
 * or sizes has to go through OnFieldsWritten, which drops all the stages.
 */
#include "engine/uikit/label.h"

#include "engine/uikit/canvas.h"
#include "engine/uikit/glyph_atlas.h"

namespace torvex {

DESCRIBE(Label, Graphic) {
    FIELDS(m_text, m_font, m_size, m_minSize, m_lineSpacing, m_alignment, m_overflow, m_truncateLines,
           m_richText, m_visibleCharacters);
}

void SetText(const Ref<Label>& label, std::string text) {
    if (label) label->SetText(std::move(text));
}

void Label::OnFieldsWritten() {
    // No usable size equals 0, and no measured width is below 0, so both mean that the work is
    // still to be done.
    m_shapedSize = 0;
    m_arrangedIn.reset();
    m_preferredWidth = -1;
    Redraw();
}

void Label::SetText(std::string text) {
    if (m_text == text) return;
    m_text = std::move(text);
    OnFieldsWritten();
}
void Label::SetAlignment(Alignment alignment) {
    // Only Draw uses the alignment, so the layout can stay.
    m_alignment = alignment;
    Redraw();
}
void Label::SetFont(const Asset<Font>& font) {
    m_font = font;
    OnFieldsWritten();
}
void Label::SetTextSize(float size) {
    m_size = size;
    OnFieldsWritten();
}
void Label::SetFit(Fit fit) {
    m_overflow = fit;
    OnFieldsWritten();
}

void Label::SetMinSize(float size) {
    m_minSize = size;
    OnFieldsWritten();
}

int Label::CountFitting(std::string_view text) const {
    const Vector2 extent = Place()->Extent();
    // A layout of its own leaves the label's untouched. The text is shaped at m_size, without
    // shrinking and without rich text.
    TextLayout layout;
    layout.Shape(text, {m_font.Get(), m_size, m_lineSpacing, false});
    layout.Break(extent.x, TextLayout::Fit::Wrap);
    const size_t lines = std::min(layout.Lines().size(), static_cast<size_t>(layout.LinesIn(extent.y)));
    // The end of the last line that fits is also the number of characters up to there.
    return lines == 0 ? 0 : layout.Lines()[lines - 1].endCharacter;
}

void Label::ShapeAt(float size) {
    // Compares the size alone; other changes have set m_shapedSize back to 0. New shaping needs a
    // new Break.
    if (m_shapedSize == size) return;
    m_shapedSize = size;
    m_layout.Shape(m_text, {m_font.Get(), size, m_lineSpacing, m_richText});
}

bool Label::Fits(const Vector2& extent) {
    // Text that would be truncated is measured uncut, or the cut would hide that it is too long.
    m_layout.Break(extent.x,
                   static_cast<TextLayout::Fit>(m_overflow == Fit::Wrap ? Fit::Wrap : Fit::Overflow));
    constexpr float kSlack = 0.05f;
    const Vector2 size = m_layout.Size();
    return size.x <= extent.x + kSlack && size.y <= extent.y + kSlack;
}

// The largest size that fits, in whole steps.
void Label::Arrange(Vector2 extent) {
    if (m_minSize <= 0) extent.y = 0;  // the height then changes nothing
    if (m_arrangedIn == extent) return;
    m_arrangedIn = extent;
    // Starts from the full size again, since the last extent may have shrunk the text.
    ShapeAt(m_size);
    if (m_minSize > 0 && m_minSize < m_size && !Fits(extent)) {
        float size = m_size;
        do {
            // From 20 with a least size of 12.5 it tries 19, 18 and so on to 13, then 12.5, and
            // stops there even if that doesn't fit.
            size = std::max(size - 1, m_minSize);
            ShapeAt(size);
        } while (!Fits(extent) && size > m_minSize);
    }
    // Fits may have broken the lines in another way, so the real one comes last.
    m_layout.Break(extent.x, static_cast<TextLayout::Fit>(m_overflow), EllipsisLooks());
}

const TextLayout& Label::Layout() {
    Arrange(Find<Rectangle>()->Extent());
    return m_layout;
}

bool Label::Overflows() {
    constexpr float kSlack = 1;
    const Vector2 extent = Find<Rectangle>()->Extent();
    // Layout has to run before the questions below, which read m_layout for the current extent.
    const auto& lines = Layout().Lines();
    if (m_layout.SplitsWord()) return true;
    return m_layout.Size().x > extent.x + kSlack || std::ssize(lines) > m_layout.LinesIn(extent.y + kSlack) ||
           (m_overflow == Fit::Truncate && m_layout.IsCut());
}

// Its width is that of the text on as few lines as it has; its height follows from the width that it got.
Vector2 Label::PreferredSize(const Vector2& extent) {
    if (m_preferredWidth < 0) {
        ShapeAt(m_size);
        m_layout.Break(0, TextLayout::Fit::Overflow);
        // The lines were just broken without a width, so the next Arrange mustn't take them for
        // its own.
        m_arrangedIn.reset();
        m_preferredWidth = m_layout.Size().x;
    }
    // The height is as good as endless, so that only the width can shrink the text.
    Arrange({extent.x, 1e6f});
    return {m_preferredWidth, std::max(m_layout.Size().y, m_layout.LineHeight())};
}

void Label::PrepareGlyphs(std::string characters) {
    const Ref<Canvas> canvas = GetCanvas();
    if (!canvas) return;
    std::string text = m_text;
    // Borrows the label's own text and layout for the characters; the last line puts the text back
    // and has it laid out anew.
    Label::SetText(std::move(characters));
    Arrange(Canvas::kReference);
    for (const TextLayout::Glyph& glyph : m_layout.Glyphs()) {
        // Size and weight are worked out as in DrawGlyph. If they differed, the letters would be
        // stored under keys that drawing never asks for.
        const float size = std::min(glyph.size * canvas->PixelsPerUnit(), GlyphAtlas::kLargest);
        for (int phase = 0; phase < GlyphAtlas::kPhases; ++phase)
            GlyphAtlas::Find(*glyph.face, glyph.index, size, glyph.weight * size, phase);
    }
    Label::SetText(std::move(text));
}

void Label::Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) {
    if (m_text.empty()) return;
    Arrange(area.Size());
    const int lineCount = static_cast<int>(m_layout.Lines().size());
    const int seen = m_truncateLines ? std::min(lineCount, m_layout.LinesIn(area.Size().y)) : lineCount;
    const Vector2 share =
        FractionOf(m_alignment) * Vector2(m_layout.IsCut() ? 0 : 1, 1);  // a cut line begins at the left
    const float height = m_layout.LineHeight();
    // Two lines of 20 in a height of 100 leave 60 over. A share of 1 keeps them at the top, 0
    // moves them down by 60.
    const float top = area.high.y - (area.Size().y - height * static_cast<float>(seen)) * (1 - share.y);
    const uint32_t colour = PackColour(m_tint);

    for (int i = 0; i < seen; ++i) {
        const TextLayout::Line& line = m_layout.Lines()[static_cast<size_t>(i)];
        const Vector2 start{area.low.x + (area.Size().x - line.width) * share.x,
                            top - height * static_cast<float>(i) - m_layout.Baseline()};
        for (int g = line.firstGlyph; g < line.endGlyph; ++g) {
            const TextLayout::Glyph& glyph = m_layout.Glyphs()[static_cast<size_t>(g)];
            // Characters count through the whole text, so later lines stop at their first glyph.
            if (m_visibleCharacters >= 0 && glyph.character >= m_visibleCharacters) break;
            // A letter's own colour replaces the tint but takes on its alpha, so that fading the
            // label fades it too.
            DrawGlyph(
                mesh, glyph, start + glyph.place, pixels,
                glyph.colour ? PackColour(glyph.colour->WithAlpha(glyph.colour->a * m_tint.a)) : colour);
        }
    }
}

// On a straight canvas, letters stand on whole rows of pixels, and on quarters of a pixel within them. Stretched
// ones needn't.
void Label::DrawGlyph(UiMesh& mesh, const TextLayout::Glyph& glyph, Vector2 place, const UiPixels& pixels,
                      uint32_t colour) {
    const float wanted = glyph.size * pixels.perUnit, size = std::min(wanted, GlyphAtlas::kLargest);
    int phase = 0;
    if (pixels.origin && size == wanted) {
        Vector2 pixel = *pixels.origin + place * pixels.perUnit;
        // A pixel x of 10.3 becomes 41 quarters: pixel 10, phase 1. At 10.9 it is 44: pixel 11,
        // phase 0. Rounding down keeps the phase from 0 to 3 left of zero as well: -1 quarter is
        // pixel -1, phase 3.
        const float quarters = std::floor(pixel.x * GlyphAtlas::kPhases + 0.5f);
        phase = static_cast<int>(quarters - std::floor(quarters / GlyphAtlas::kPhases) * GlyphAtlas::kPhases);
        pixel = {std::floor(quarters / GlyphAtlas::kPhases), std::round(pixel.y)};
        place = (pixel - *pixels.origin) / pixels.perUnit;
    }
    const GlyphAtlas::Glyph* drawn =
        GlyphAtlas::Find(*glyph.face, glyph.index, size, glyph.weight * size, phase);
    if (!drawn) return;
    // At 2 pixels a unit, a letter of size 20 takes half a unit per pixel. One of size 200 would
    // need 400 pixels but is drawn with 256, so each covers 200 / 256 of a unit.
    const float unitsPerPixel = std::max(1 / pixels.perUnit, glyph.size / GlyphAtlas::kLargest);
    const size_t first = mesh.vertices.size();
    mesh.AddBox({place + drawn->low * unitsPerPixel, place + drawn->high * unitsPerPixel}, drawn->uv, colour,
                true);
    constexpr float kSlant = 0.2f;
    if (glyph.isSlanted)
        for (size_t i = first; i < mesh.vertices.size(); ++i)
            mesh.vertices[i].position.x += (mesh.vertices[i].position.y - place.y) * kSlant;
}

}  // namespace torvex
