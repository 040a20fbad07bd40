/*
 * Decides character by character whether a text can be shown to others. TakeStrictly throws on
 * unsound UTF-8, which IsUtf8 turns into false and FaultOf into a message. ShownName puts FaultOf
 * first and the search for bad words after it.
 */
#include "backend/rules/shown_text.h"

#include "core/error.h"
#include "core/format.h"
#include "core/text.h"

namespace torvex::backend {
namespace {

struct Range {
    char32_t first, last;
};
bool IsIn(std::span<const Range> ranges, char32_t character) {
    return std::ranges::any_of(
        ranges, [&](const Range& range) { return range.first <= character && character <= range.last; });
}

// Control characters, blanks without a width, changes of direction, and what no font can draw.
constexpr Range kUnseen[] = {{0, 0x1f},          {0x7f, 0x9f},     {0xad, 0xad},     {0x34f, 0x34f},
                             {0x61c, 0x61c},     {0x115f, 0x1160}, {0x17b4, 0x17b5}, {0x180b, 0x180f},
                             {0x200b, 0x200f},   {0x2028, 0x202e}, {0x2060, 0x206f}, {0x2800, 0x2800},
                             {0x3164, 0x3164},   {0xd800, 0xf8ff}, {0xfdd0, 0xfdef}, {0xfe00, 0xfe0f},
                             {0xfeff, 0xfeff},   {0xffa0, 0xffa0}, {0xfff0, 0xffff}, {0x1d173, 0x1d17a},
                             {0xe0000, 0x1fffff}};
constexpr Range kMarks[] = {{0x300, 0x36f},   {0x483, 0x489},   {0x1ab0, 0x1aff},
                            {0x1dc0, 0x1dff}, {0x20d0, 0x20ff}, {0xfe20, 0xfe2f}};

// Refuses also what has more bytes than it needs: strict readers end the connection over it.
char32_t TakeStrictly(std::string_view& text) {
    const size_t before = text.size();
    const char32_t character = TakeCharacter(text);
    const size_t needed = character < 0x80 ? 1 : character < 0x800 ? 2 : character < 0x10000 ? 3 : 4;
    // The length alone doesn't catch everything. A slash written in two bytes fails the first
    // test, but halves of surrogate pairs and numbers past the end of Unicode can have the right
    // length and need tests of their own.
    if (before - text.size() != needed || (character >= 0xd800 && character < 0xe000) || character > 0x10ffff)
        throw FormatError("no sound UTF-8");
    return character;
}

}  // namespace

bool IsUtf8(std::string_view text) {
    try {
        while (!text.empty()) TakeStrictly(text);
        return true;
    } catch (const FormatError&) {
        return false;
    }
}

std::string FaultOf(const std::string& text, const TextRules& rules) {
    constexpr int kMostMarks = 2;  // on one letter
    size_t length = 0;
    int marks = 0;
    bool isVisible = false;
    try {
        for (std::string_view rest = text; !rest.empty(); ++length) {
            const char32_t character = TakeStrictly(rest);
            const bool isLine = rules.allowsLines && character == '\n';
            // Any other character starts the count anew, so a letter may carry two marks, and a
            // third is refused.
            marks = IsIn(kMarks, character) ? marks + 1 : 0;
            // The line feed lies in the first unseen range and needs the exception. Tabs and
            // carriage returns stay refused even where lines are allowed.
            if ((IsIn(kUnseen, character) && !isLine) || character == '<' || character == '>' ||
                marks > kMostMarks)
                return "The text has a character that nobody can read";
            isVisible |= character != ' ' && character != '\n' && character != 0xa0 && character != 0x3000;
        }
    } catch (const FormatError&) {
        return "The text can't be read";
    }
    // Counted in characters, not bytes, and so known only after the loop. A fault in a character
    // is reported before the length.
    if (length > rules.longest) return Format("The text is longer than {0} characters", rules.longest);
    // Empty text is no fault; a caller who needs some has to check for that.
    return text.empty() || isVisible ? "" : "The text is blank";
}

std::string ShownName(const Tables& tables, const std::string& name) {
    return FaultOf(name, {}).empty() && !tables.HasBadWords(name) ? name : "";
}

}  // namespace torvex::backend
