// Shows a text.
#pragma once

#include "engine/uikit/graphic.h"
#include "engine/uikit/layout.h"
#include "engine/uikit/text_layout.h"

namespace torvex {

class Label : public Graphic {
    REGISTERED(Label)
public:
    // Wrap makes lines. The others keep to one: it runs over the edge, is cut, or ends in three dots.
    NESTED_ENUM(Fit, uint8_t, Wrap, Overflow, Truncate, Ellipsis)

    const std::string& GetText() const { return m_text; }
    virtual void SetText(std::string text);
    void SetAlignment(Alignment alignment);
    void SetFont(const Asset<Font>& font);
    float TextSize() const { return m_size; }
    void SetTextSize(float size);
    void SetFit(Fit fit);
    void SetMinSize(float size);

    // How many characters of another text would fit, wrapped and at its full size.
    int CountFitting(std::string_view text) const;
    // Draws their glyphs ahead, so that no frame has to when one of them first appears.
    void PrepareGlyphs(std::string characters);
    // The lines as they stand now.
    const TextLayout& Layout();
    // Some of the text is outside its rectangle, dropped, or broken inside a word. An ellipsis doesn't count.
    bool Overflows();

    Vector2 PreferredSize(const Vector2& extent) override;
    bool CanShrink() const override { return true; }
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;
    void OnFieldsWritten() override;

protected:
    virtual TextLayout::Ellipsis EllipsisLooks() const { return {}; }
    static void DrawGlyph(UiMesh& mesh, const TextLayout::Glyph& glyph, Vector2 place, const UiPixels& pixels,
                          uint32_t colour);

    std::string m_text;
    Asset<Font> m_font{"text"};
    float m_size = 22;
    float m_minSize = 0;  // shrinks to this before it wraps or runs over; 0 for never
    float m_lineSpacing = 1;
    Alignment m_alignment = Alignment::MiddleLeft;
    Fit m_overflow = Fit::Wrap;
    bool m_truncateLines = false;  // that don't fit the height
    bool m_richText = false;
    int m_visibleCharacters = -1;  // characters that are seen so far; below 0 for all

private:
    void ShapeAt(float size);
    void Arrange(Vector2 extent);
    bool Fits(const Vector2& extent);

    TextLayout m_layout;
    float m_shapedSize = 0;               // 0 when the text has to be shaped anew
    std::optional<Vector2> m_arrangedIn;  // the extent that the lines were made for
    float m_preferredWidth = -1;          // below 0 when it has to be measured
};

// A template may leave a label out; a text for it is then lost quietly.
void SetText(const Ref<Label>& label, std::string text);

}  // namespace torvex
