// String utilities. Strings are UTF-8; positions count bytes, and nothing splits a character.
#pragma once

#include <bit>
#include "core/format.h"

namespace torvex {

// Whole amounts as the UI shows them, and a range of two.
inline constexpr std::string_view CommaSeparatedFormatString = "#,##0";
inline constexpr std::string_view CommaSeparatedRangeFormatString = "{0:#,##0}-{1:#,##0}";

// ---- characters
void AppendCharacter(std::string& text, char32_t character);
// Takes the first character off a text that isn't empty. Throws FormatError for broken UTF-8.
char32_t TakeCharacter(std::string_view& text);
inline size_t Utf8Length(std::string_view text) { return text.size(); }  // bytes
// A missing text is an empty one.
inline bool AreStringsEqual(const std::optional<std::string>& a, const std::optional<std::string>& b) {
    return OrEmpty(a) == OrEmpty(b);
}
int CharCount(std::string_view text, char character);

// ---- quoting, for log lines and errors
// In double quotes, with quotes, backslashes and control characters as escapes. forceAscii also escapes all
// characters beyond the plain ones, escapeRichText keeps a screen from reading tags.
std::string Quote(std::string_view text, bool forceAscii = false, bool escapeRichText = false);
std::string Escape(std::string_view text, bool forceAscii = false, bool escapeRichText = false);
// What Quote made a text of. Throws FormatError for an unknown or unfinished escape and for a missing quote.
std::string Unquote(std::string_view text);
// From a place up to the delimiter, on which the place then stands.
std::string Unescape(std::string_view text, size_t& index, char delimiter);
// The five entities of XML, and "\n" for a new line.
std::string UnescapeXML(std::string text);

// ---- words
std::string Pluralise(std::string_view singular);  // entry, entries; box, boxes; car, cars
std::string SeparateCamelCaseWordsWithSpaces(std::string_view text);
std::string ToTitleCase(std::string_view text);
// Below 0 when a stands before b in a list for people: "étude" before "Kalder" before "KDX".
int CompareText(std::string_view a, std::string_view b);
// How many letters must be changed, added, left out or exchanged with their neighbour.
int Distance(std::string_view source, std::string_view target);

// ---- pieces
std::vector<std::string> Split(std::string_view text, char separator);  // empty pieces too
// Without an empty piece at the end. A count above 0 gives exactly that many: the last one holds the rest, and
// missing ones are none. An empty separator splits nothing.
std::vector<std::optional<std::string>> Split(std::string_view text, std::string_view separator, int count);
std::vector<std::string> SplitLines(std::string_view text);  // LF, CR or both
// Neighbouring old texts become one new text; those at either end vanish.
std::string Replace(std::string_view text, const std::vector<std::string>& oldTexts,
                    std::string_view newText);
std::string Repeat(std::string_view text, int count);
std::string FixSlashes(std::string text);  // "\" becomes "/"
// The longest beginning that takes no more bytes. Throws FormatError for broken UTF-8.
std::string Utf8Truncate(std::string_view text, size_t bytes);

// ---- tags for labels; no colour and a size of 0 leave theirs out
std::string RichText(std::string_view text, std::string_view colour, bool bold = false, bool italics = false,
                     int size = 0);
std::string RichText(std::string_view text, const Colour& colour, bool bold = false, bool italics = false,
                     int size = 0);

// The same for a line of the log, which shows no tags.
template <class... Style>
std::string LogRichText(std::string_view text, const Style&...) {
    return std::string(text);
}

struct CharExtentions {
    static std::string Escape(char32_t character);
    static std::string Quote(char32_t character);  // in single quotes
    static bool IsDigit(char32_t character) { return ToDigit(character) >= 0; }
    static int ToDigit(char32_t character);  // in any script; -1 for what is no digit
};

constexpr bool IsPowerOfTwo(uint32_t number) { return (number & (number - 1)) == 0; }  // 0 too
constexpr uint32_t NextPowerOfTwo(uint32_t number) { return number ? std::bit_ceil(number) : 0; }

// A count with its noun in the right number: "1 car", "1,234 cars", "2 boxes". Without a plural, the rule of
// Pluralise makes one.
std::string Item(int64_t number, std::string_view singular, std::string_view plural = "");
// With words on both sides: "there is 1 car", "there are 2 cars".
std::string Item(int64_t number, std::string_view singularPrefix, std::string_view pluralPrefix,
                 std::string_view singularSuffix, std::string_view pluralSuffix = "");
// The word alone; some have a form of their own for two.
std::string Plural(int64_t number, std::string_view singular, std::string_view plural = "");
std::string Plural(int64_t number, std::string_view singular, std::string_view dual, std::string_view plural);

}  // namespace torvex
