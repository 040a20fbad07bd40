// Where the letters of a text stand, before anything is drawn. Units are those of the canvas; they don't depend
// on the screen, so a text breaks alike everywhere.
//
// Rich texts know <b>, <i>, <size=30> and <color=#ff8800>, with their ends.
#pragma once

#include "core/math.h"
#include "engine/uikit/font.h"

namespace torvex {

class TextLayout {
public:
    struct Style {
        Shared<Font> font;
        float size = 22;
        float lineSpacing = 1;  // of the font's own line height
        bool isRich = false;
        bool operator==(const Style&) const = default;
    };
    struct Glyph {
        const FontFace* face;
        uint32_t index;
        Vector2 place;  // of its origin, from the line's start on the base line
        float size, weight;
        bool isSlanted;
        std::optional<Colour> colour;  // of its own
        int character;                 // that it belongs to
    };
    struct Character {
        uint32_t codePoint;
        float x, width;  // in its line
    };
    struct Line {
        int firstCharacter, endCharacter;
        int firstGlyph, endGlyph;
        float width;  // without blanks at its end
    };
    enum class Fit : uint8_t { Wrap, Overflow, Truncate, Ellipsis };

    struct Ellipsis {
        std::string_view dots = "...";
        float kerning = 0;             // between the last letter and the dots
        std::optional<Colour> colour;  // none: that of the last letter
    };

    // Chooses fonts and joins letters; the costly part.
    void Shape(std::string_view text, const Style& style);
    // Makes the lines. A word that is too long for a line is cut where the line ends.
    void Break(float width, Fit fit) { Break(width, fit, Ellipsis()); }
    void Break(float width, Fit fit, const Ellipsis& ellipsis);
    bool IsCut() const { return m_isCut; }            // by Truncate or Ellipsis
    bool SplitsWord() const { return m_splitsWord; }  // one that is wider than a line

    const std::vector<Line>& Lines() const { return m_lines; }
    const std::vector<Character>& Characters() const { return m_characters; }
    const std::vector<Glyph>& Glyphs() const { return m_glyphs; }

    float LineHeight() const;
    float Baseline() const;           // below the top of its line
    Vector2 Size() const;             // of all lines
    int LinesIn(float height) const;  // that fit, at least one

private:
    struct Piece;  // characters of one look
    void ShapeRun(const std::u32string& text, size_t first, size_t end, const Font& font,
                  const FontFace& face, const Piece& piece);
    void AddLine(int first, int end);
    void HorizontalEllipsisWrapping(float width, const Ellipsis& ellipsis);
    bool CanBreakBefore(int character) const;

    Style m_style;
    std::vector<Character> m_shaped;    // x counts from the start of the text
    std::vector<Glyph> m_shapedGlyphs;  // in the order of their characters
    std::vector<int> m_glyphsBefore;    // of each character, and one more

    std::vector<Character> m_characters;
    std::vector<Glyph> m_glyphs;
    std::vector<Line> m_lines;
    bool m_isCut = false, m_splitsWord = false;
};

// Code points of a text. What is no valid UTF-8 becomes a replacement sign.
std::u32string FromUtf8(std::string_view text);

// In any script. A symbol such as "+" is Other.
enum class CharacterKind : uint8_t { Letter, Digit, Punctuation, Other };
CharacterKind KindOf(char32_t character);

}  // namespace torvex
