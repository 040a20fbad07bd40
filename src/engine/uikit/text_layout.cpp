/*
 * Turns UTF-8 text into glyphs placed on lines, in two steps. Shape decodes the text, takes out
 * the marks of rich text and lets HarfBuzz lay everything in one endless row; Break then cuts that
 * row into lines for a width and shortens the first one where asked. Break only reads the row and
 * copies from it, so it can run again for another width without shaping. Shape leaves the lines of
 * the last Break standing, so a Break has to follow before lines, glyphs or Size are used.
 */
#include "engine/uikit/text_layout.h"

#include <hb.h>

namespace torvex {
namespace {

// Stands in for each malformed sequence of bytes, so decoding doesn't fail.
constexpr char32_t kReplacement = 0xfffd;
constexpr float kSlack = 0.05f;  // what rounding may add to a width that was asked for before

// The no-break space 0xa0 isn't among them, so it gives no chance to break between Latin words.
bool IsBlank(uint32_t c) { return c == ' ' || c == '\t' || c == 0x3000; }
// Signs that take the font of what stands before them.
bool IsNeutral(uint32_t c) {
    // The joiner 0x200d, the combining marks from 0x300 and the variation selectors from 0xfe00
    // alter the sign before them. In a run of another font they could not join it.
    return IsBlank(c) || c == '\n' || c == 0x200d || (c >= 0x300 && c < 0x370) ||
           (c >= 0xfe00 && c <= 0xfe0f);
}

// Chinese and Japanese have no blanks: a line may end after nearly every sign.
bool IsIdeographic(uint32_t c) {
    // Hangul syllables, from 0xac00, lie outside these ranges: Korean breaks at its blanks.
    return (c >= 0x2e80 && c <= 0x9fff) || (c >= 0xf900 && c <= 0xfaff) || (c >= 0xff00 && c <= 0xffef) ||
           (c >= 0x20000 && c <= 0x3ffff);
}
// Closing signs, small kana and marks that belong to what stands before them. A word without any
// chance to break may still be split in front of one.
bool CantBegin(uint32_t c) {  // a line
    static constexpr std::u32string_view kSigns =
        U"、。，．・：；？！゛゜ヽヾゝゞ々ー’”）〕］｝〉》」』】ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ%"
        U",.:;?!)]}";
    return kSigns.find(static_cast<char32_t>(c)) != kSigns.npos;
}
// Opening signs, which stay with what follows them.
bool CantEnd(uint32_t c) {
    static constexpr std::u32string_view kSigns = U"‘“（〔［｛〈《「『【([{";
    return kSigns.find(static_cast<char32_t>(c)) != kSigns.npos;
}

}  // namespace

std::u32string FromUtf8(std::string_view text) {
    std::u32string codes;
    codes.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i]);
        // The first byte tells the length. 0x80 to 0xc1 and 0xf5 upwards can't begin a sequence,
        // and give 0.
        const size_t length = first < 0x80                    ? 1
                              : first >= 0xc2 && first < 0xe0 ? 2
                              : first >= 0xe0 && first < 0xf0 ? 3
                              : first >= 0xf0 && first < 0xf5 ? 4
                                                              : 0;
        // Keeps the payload bits of the first byte. For 0xc3 0xa9 that is 3, and the next byte
        // makes it 3 << 6 | 0x29 = 0xe9.
        char32_t code = length < 2 ? first : first & (0x7f >> length);
        size_t read = 1;
        for (; read < length && i + read < text.size(); ++read) {
            const auto next = static_cast<unsigned char>(text[i + read]);
            // Stops before a byte that doesn't continue the sequence, so a broken one doesn't
            // swallow the sign after it.
            if ((next & 0xc0) != 0x80) break;
            code = code << 6 | (next & 0x3f);
        }
        // The least code that needs each length. Longer spellings of smaller codes are refused, as
        // are surrogates.
        constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
        const bool isValid = length > 0 && read == length && code >= kSmallest[length] && code <= 0x10ffff &&
                             (code < 0xd800 || code > 0xdfff);
        codes.push_back(isValid ? code : kReplacement);
        i += read;
    }
    return codes;
}

// ---------------------------------------------------------------- rich texts

struct TextLayout::Piece {
    // Index into the decoded text without marks. A piece reaches to the start of the next, so two
    // marks in a row leave an empty one.
    size_t from = 0;
    Shared<Font> font;
    float size = 0;
    bool isBold = false, isSlanted = false;
    std::optional<Colour> colour;
};

namespace {

std::optional<Colour> NamedColour(std::string_view name) {
    static const std::map<std::string_view, std::string_view> kNames = {
        {"white", "#ffffff"},   {"black", "#000000"},  {"red", "#ff0000"},    {"green", "#008000"},
        {"blue", "#0000ff"},    {"yellow", "#ffff00"}, {"orange", "#ffa500"}, {"grey", "#808080"},
        {"magenta", "#ff00ff"}, {"cyan", "#00ffff"}};
    // Drops the first and the last sign when it starts with a quote: "red" in quotes has 5 signs,
    // of which the middle 3 stay.
    if (name.size() > 1 && name.front() == '"') name = name.substr(1, name.size() - 2);
    const auto known = kNames.find(name);
    return Colour::FromHex(known == kNames.end() ? name : known->second);
}

// What stands between < and >; false for what is no mark and stays in the text.
template <class Piece>
bool TakeMark(std::string_view mark, std::vector<std::pair<std::string, Piece>>& open, Piece& now) {
    // "size=40" gives the name "size" and the value "40"; "/size" gives the same name with isEnd
    // set.
    const bool isEnd = mark.starts_with('/');
    const std::string_view name = mark.substr(isEnd, mark.find('=') - isEnd);
    const std::string_view value = mark.find('=') == mark.npos ? "" : mark.substr(mark.find('=') + 1);
    if (name != "b" && name != "i" && name != "size" && name != "color") return false;
    if (isEnd) {
        // Only the mark opened last can be closed. In "<b><i></b>" the "</b>" stays in the text.
        if (open.empty() || open.back().first != name) return false;
        // Brings back the whole look from before the mark, with an old start that Shape then
        // overwrites.
        now = open.back().second;
        open.pop_back();
        return true;
    }
    // Pushed only once the mark is accepted; a refused one changes neither the look nor the open
    // marks.
    const Piece before = now;
    if (name == "b") now.isBold = true;
    if (name == "i") now.isSlanted = true;
    if (name == "size") {
        const float size = std::strtof(std::string(value).c_str(), nullptr);
        // Written as a negation so that NaN is refused too.
        if (!(size > 0 && size < 1000)) return false;
        now.size = size;
    }
    if (name == "color") {
        const auto colour = NamedColour(value);
        if (!colour) return false;
        now.colour = colour;
    }
    open.emplace_back(name, before);
    return true;
}

}  // namespace

// ---------------------------------------------------------------- letters

void TextLayout::Shape(std::string_view text, const Style& style) {
    m_style = style;
    m_shaped.clear();
    m_shapedGlyphs.clear();
    // Without a usable font the row stays empty, and Break then makes no lines.
    if (!style.font || !style.font->MainFace()) return;

    std::u32string plain;
    std::vector<Piece> pieces{{0, style.font, style.size, false, false, std::nullopt}};
    if (!style.isRich) {
        plain = FromUtf8(text);
    } else {
        std::vector<std::pair<std::string, Piece>> open;
        Piece now = pieces.front();
        while (!text.empty()) {
            // Only a "<" at the very front can open a mark, since plain text is taken up to the
            // next "<".
            const size_t end = text.front() == '<' ? text.find('>') : text.npos;
            if (end != text.npos && TakeMark(text.substr(1, end - 1), open, now)) {
                now.from = plain.size();
                pieces.push_back(now);
                text.remove_prefix(end + 1);
                continue;
            }
            // The search starts at 1, so a "<" that opens no mark goes into the text and the loop
            // still moves on.
            const size_t next = std::min(text.find('<', 1), text.size());
            plain += FromUtf8(text.substr(0, next));
            text.remove_prefix(next);
        }
    }
    // One entry for each code, at the same index as in the decoded text. ShapeRun fills in place
    // and width.
    for (const char32_t code : plain) m_shaped.push_back({code, 0, 0});

    for (size_t i = 0; i < pieces.size(); ++i) {
        const Piece& piece = pieces[i];
        const size_t end = i + 1 < pieces.size() ? pieces[i + 1].from : plain.size();
        // Where the font has no bold one, the piece keeps its own font.
        const Shared<Font> bold = piece.isBold ? piece.font->Bold() : nullptr;
        const Font& font = bold ? *bold : *piece.font;
        for (size_t from = piece.from; from < end;) {
            // A neutral sign at the start of a piece has nothing before it to follow, and takes
            // the face for a blank. From there the run grows while signs are neutral or have the
            // same face.
            const FontFace* face = font.FaceFor(IsNeutral(plain[from]) ? U' ' : plain[from]);
            size_t to = from + 1;
            while (to < end && (IsNeutral(plain[to]) || font.FaceFor(plain[to]) == face)) ++to;
            ShapeRun(plain, from, to, font, *face, piece);
            from = to;
        }
    }
    // Becomes a running total: entry k counts the glyphs of the characters before k. Characters
    // with 1, 0 and 2 glyphs give 0, 1, 1, 3, so AddLine finds the glyphs of a range without a
    // search.
    m_glyphsBefore.assign(m_shaped.size() + 1, 0);
    for (const Glyph& glyph : m_shapedGlyphs) ++m_glyphsBefore[static_cast<size_t>(glyph.character) + 1];
    for (size_t i = 1; i < m_glyphsBefore.size(); ++i) m_glyphsBefore[i] += m_glyphsBefore[i - 1];
}

void TextLayout::ShapeRun(const std::u32string& text, size_t first, size_t end, const Font& font,
                          const FontFace& face, const Piece& piece) {
    // One buffer serves all layouts and is reset for each run, so two threads must not shape at
    // once.
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_reset(buffer);
    // Clusters stay as small as single characters where possible and never fall from left to
    // right. The loop below and m_glyphsBefore rely on that.
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    // Passes the whole text with the run's range in it: the shaper sees the neighbours, and
    // clusters are indices into the whole text.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(text.data()), static_cast<int>(text.size()),
                        static_cast<unsigned>(first), static_cast<int>(end - first));
    // Set before the guess, which fills in only what is still open, such as the script.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_buffer_guess_segment_properties(buffer);
    std::vector<hb_feature_t> features;
    for (const std::string& name : font.features)
        if (hb_feature_t feature;
            hb_feature_from_string(name.data(), static_cast<int>(name.size()), &feature))
            features.push_back(feature);
    hb_shape(face.shaper, buffer, features.data(), static_cast<unsigned>(features.size()));

    const float weight = font.WeightOf(face);
    // Turns the face's own units into those of the layout.
    const float unit = piece.size / face.unitsPerSize;
    const float tracking = font.tracking.At(piece.size) * piece.size;
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    // Goes on where the run before it ended, so runs have to be shaped from left to right.
    float pen = first == 0 ? 0 : m_shaped[first - 1].x + m_shaped[first - 1].width;
    for (unsigned i = 0; i < count;) {
        // One sign, or several that are joined in one drawing and share its width.
        const size_t cluster = glyphs[i].cluster;
        const float start = pen;
        // A line break keeps its entry in the row, with no glyph and no width.
        const bool isBreak = text[cluster] == '\n';
        for (; i < count && glyphs[i].cluster == cluster; ++i) {
            const Vector2 offset = Vector2(places[i].x_offset, places[i].y_offset) * unit;
            // A blank has no glyph but still moves the pen. The glyph keeps a plain pointer to its
            // face, which has to outlive it.
            if (!isBreak && !IsBlank(text[cluster]))
                m_shapedGlyphs.push_back({&face, glyphs[i].codepoint, Vector2(pen, 0) + offset, piece.size,
                                          weight, piece.isSlanted, piece.colour, static_cast<int>(cluster)});
            if (!isBreak) pen += static_cast<float>(places[i].x_advance) * unit;
        }
        // Once for each cluster, however many glyphs draw it.
        if (!isBreak) pen += tracking;
        const size_t next = i < count ? glyphs[i].cluster : end;
        // Three letters joined in a drawing 18 wide get 6 each, at 0, 6 and 12 from its start.
        const float width = (pen - start) / static_cast<float>(next - cluster);
        for (size_t c = cluster; c < next; ++c) {
            m_shaped[c].x = start + width * static_cast<float>(c - cluster);
            m_shaped[c].width = width;
        }
    }
}

// ---------------------------------------------------------------- lines

bool TextLayout::CanBreakBefore(int character) const {
    // Needs a character before it, so 0 is not allowed. No break comes before a blank, which
    // leaves blanks at the end of the upper line.
    const uint32_t before = m_shaped[static_cast<size_t>(character) - 1].codePoint;
    const uint32_t after = m_shaped[static_cast<size_t>(character)].codePoint;
    if (IsBlank(after)) return false;
    if (IsBlank(before)) return true;
    if (CantBegin(after) || CantEnd(before)) return false;
    // A dash before a digit holds on to it, as in "-5" or "10-20".
    const bool isDash = before == '-' || before == 0x2013 || before == 0x2014;
    return (isDash && (after > '9' || after < '0')) || IsIdeographic(before) || IsIdeographic(after);
}

void TextLayout::Break(float width, Fit fit, const Ellipsis& ellipsis) {
    m_isCut = m_splitsWord = false;
    m_characters.clear();
    m_glyphs.clear();
    m_lines.clear();
    const int count = static_cast<int>(m_shaped.size());
    // The line starts at first. The last chance to break counts only when it lies beyond that.
    int first = 0, lastChance = 0;
    for (int i = 0; i < count; ++i) {
        const Character& character = m_shaped[static_cast<size_t>(i)];
        if (character.codePoint == '\n') {
            // The line break itself goes into no line. A text that ends with one gets an empty
            // last line, as first then equals count.
            AddLine(first, i);
            first = lastChance = i + 1;
            continue;
        }
        // Blanks may hang over the edge without starting a new line. Without wrapping, only line
        // breaks end a line.
        if (fit != Fit::Wrap || IsBlank(character.codePoint)) continue;
        if (i > first && CanBreakBefore(i)) lastChance = i;
        const float right = character.x + character.width - m_shaped[static_cast<size_t>(first)].x;
        // The first sign of a line stays even when it is too wide, so every wrapped line holds at
        // least one and the loop gets on.
        if (right <= width + kSlack || i == first) continue;
        // With signs 10 wide and a width of 40, "ab cd" runs over at the "d". The last chance was
        // 3, so the lines are "ab " and "cd". Without a chance the word is split right before the
        // sign that runs over.
        const int end = lastChance > first ? lastChance : i;
        m_splitsWord |= lastChance <= first;
        AddLine(first, end);
        first = end;
        lastChance = std::max(lastChance, first);
    }
    if (count > 0) AddLine(first, count);
    // Truncating is the same cut with no dots.
    if (fit == Fit::Truncate) HorizontalEllipsisWrapping(width, {"", ellipsis.kerning});
    if (fit == Fit::Ellipsis) HorizontalEllipsisWrapping(width, ellipsis);
}

void TextLayout::AddLine(int first, int end) {
    Line line{static_cast<int>(m_characters.size()), 0, static_cast<int>(m_glyphs.size()), 0, 0};
    // After a final line break, first is one past the last character.
    const float start =
        first < static_cast<int>(m_shaped.size()) ? m_shaped[static_cast<size_t>(first)].x : 0;
    for (int i = first; i < end; ++i) {
        Character character = m_shaped[static_cast<size_t>(i)];
        character.x -= start;
        m_characters.push_back(character);
        // Blanks at the end stay among the characters but don't widen the line.
        if (!IsBlank(character.codePoint)) line.width = character.x + character.width;
    }
    // Dropped line breaks shift the indices: in "a\nb" the "b" is 2 in the row but 1 among the
    // characters, an offset of -1.
    const int offset = line.firstCharacter - first;
    for (int i = m_glyphsBefore[static_cast<size_t>(first)]; i < m_glyphsBefore[static_cast<size_t>(end)];
         ++i) {
        Glyph glyph = m_shapedGlyphs[static_cast<size_t>(i)];
        glyph.place.x -= start;
        glyph.character += offset;
        m_glyphs.push_back(glyph);
    }
    line.endCharacter = static_cast<int>(m_characters.size());
    line.endGlyph = static_cast<int>(m_glyphs.size());
    m_lines.push_back(line);
}

// Only the first line is cut: such texts have one.
void TextLayout::HorizontalEllipsisWrapping(float width, const Ellipsis& ellipsis) {
    if (m_lines.empty() || m_lines.front().width <= width + kSlack) return;
    // The dots are a layout of their own, in the same font and size. They are not read as rich
    // text and not wrapped, so no further cut follows.
    TextLayout dots;
    dots.Shape(ellipsis.dots, {m_style.font, m_style.size, 1, false});
    dots.Break(0, Fit::Overflow);
    m_isCut = true;
    const bool dotsFit = dots.Size().x <= width + kSlack;
    // For a width of 100, dots of 12 and a kerning of 2, the text may reach 86 and the slack.
    // Where even the dots don't fit, there is no room for text either.
    const float room = dotsFit ? width - dots.Size().x - ellipsis.kerning + kSlack : 0;
    Line& line = m_lines.front();
    // Characters are indexed from the start of the text, which works here because the first line
    // begins at 0.
    int end = line.firstCharacter;
    while (end < line.endCharacter &&
           m_characters[static_cast<size_t>(end)].x + m_characters[static_cast<size_t>(end)].width <= room)
        ++end;
    while (end > line.firstCharacter && IsBlank(m_characters[static_cast<size_t>(end) - 1].codePoint)) --end;

    const float right = end > 0 ? m_characters[static_cast<size_t>(end) - 1].x +
                                      m_characters[static_cast<size_t>(end) - 1].width
                                : 0;
    // Takes the glyphs of later lines along; their entries go at the end of this function.
    std::erase_if(m_glyphs, [&](const Glyph& glyph) { return glyph.character >= end; });
    m_characters.resize(static_cast<size_t>(end));
    // Without a colour of their own, the dots take that of the last glyph left.
    const std::optional<Colour> colour =
        ellipsis.colour || m_glyphs.empty() ? ellipsis.colour : m_glyphs.back().colour;
    if (dotsFit)
        for (Glyph glyph : dots.m_glyphs) {
            glyph.place.x += right + ellipsis.kerning;
            // One past the last character: the glyphs of the dots have no entry in m_characters.
            glyph.character = end;
            glyph.colour = colour;
            m_glyphs.push_back(glyph);
        }
    line = {0, end, 0, static_cast<int>(m_glyphs.size()),
            dotsFit ? right + ellipsis.kerning + dots.Size().x : right};
    m_lines.resize(1);
}

// Without a font, a line is as high as the size of the text.
float TextLayout::LineHeight() const {
    return m_style.font ? m_style.font->line * m_style.lineSpacing * m_style.size : m_style.size;
}

float TextLayout::Baseline() const {
    const FontFace* face = m_style.font ? m_style.font->MainFace() : nullptr;
    if (!face) return m_style.size;
    // The space left over in a line is halved above and below the letters. With a line of 30, an
    // ascent of 18 and a descent of 6, the baseline lies 3 + 18 = 21 below the top.
    const float letters = (face->ascent + face->descent) * m_style.size;
    return (LineHeight() - letters) * 0.5f + face->ascent * m_style.size;
}

// The widest line by the height of all lines; zero by zero before anything is broken into lines.
Vector2 TextLayout::Size() const {
    float width = 0;
    for (const Line& line : m_lines) width = std::max(width, line.width);
    return {width, LineHeight() * static_cast<float>(m_lines.size())};
}

int TextLayout::LinesIn(float height) const {
    // The lower bound avoids a division by zero. The slack lets a height of exactly three lines
    // hold three despite rounding.
    const float fitting = (height + kSlack) / std::max(LineHeight(), 1e-3f);
    // Gives at least one line, however low the space. The cap comes before the cast, since a float
    // too large for an int has no defined result.
    return std::max(1, static_cast<int>(std::min(fitting, 1e6f)));
}

// Goes by the Unicode category, so letters and decimal digits of every script count. Blanks,
// combining marks and symbols such as "$" or "+" are Other.
CharacterKind KindOf(char32_t character) {
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
        case HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_TITLECASE_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER:
        case HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER: return CharacterKind::Letter;
        case HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER: return CharacterKind::Digit;
        case HB_UNICODE_GENERAL_CATEGORY_CONNECT_PUNCTUATION:
        case HB_UNICODE_GENERAL_CATEGORY_DASH_PUNCTUATION:
        case HB_UNICODE_GENERAL_CATEGORY_OPEN_PUNCTUATION:
        case HB_UNICODE_GENERAL_CATEGORY_CLOSE_PUNCTUATION:
        case HB_UNICODE_GENERAL_CATEGORY_INITIAL_PUNCTUATION:
        case HB_UNICODE_GENERAL_CATEGORY_FINAL_PUNCTUATION:
        case HB_UNICODE_GENERAL_CATEGORY_OTHER_PUNCTUATION: return CharacterKind::Punctuation;
        default: return CharacterKind::Other;
    }
}

}  // namespace torvex
