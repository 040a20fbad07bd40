/*
 * Turns UTF-8 text into other text: escaped and quoted forms and back, pieces, tagged labels,
 * plurals, and an order for lists. AppendCharacter encodes and TakeCharacter decodes; functions
 * that need whole characters go through them, while the rest work on bytes, which suits a search
 * for ASCII because no byte of a longer character is below 0x80. Quote and Unquote rest on Escape
 * and Unescape, and Item on Plural and Pluralise. Broken UTF-8, where it is decoded, and malformed
 * escapes end in a FormatError.
 */
#include "core/text.h"

#include <bit>

namespace torvex {
namespace {

// "\u00E9"; characters beyond the first 65,536 are written as a pair.
std::string UnicodeEscape(char32_t character) {
    if (character < 0x10000) return Format("\\u{0:X4}", static_cast<uint32_t>(character));
    const auto rest = static_cast<uint32_t>(character) - 0x10000;
    return Format("\\u{0:X4}\\u{1:X4}", 0xD800 + (rest >> 10), 0xDC00 + (rest & 0x3FF));
}

// The index comes in on the character before the first digit and leaves on the last digit, so the
// loop in Unescape can step on as after any other escape. The end of the text reads as 0, which is
// no digit and therefore throws.
char32_t ParseHexDigits(std::string_view text, size_t& index, size_t count) {
    uint32_t value = 0;
    for (size_t i = 0; i < count; ++i) {
        const char c = ++index < text.size() ? text[index] : 0;
        if (!std::isxdigit(static_cast<unsigned char>(c)))
            throw FormatError(Format("{0} hexadecimal digits are missing in {1}", count - i, Quote(text)));
        // Setting bit 0x20 makes a capital small, so both cases of A to F count.
        value = value * 16 + static_cast<uint32_t>(c <= '9' ? c - '0' : (c | 0x20) - 'a' + 10);
    }
    return value;
}

bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }

// The plain small letter below an accent.
char32_t BaseLetter(char32_t character) {
    static constexpr std::string_view kLatin =  // from U+00C0 on
        "aaaaaaaceeeeiiiidnooooo*ouuuuytsaaaaaaaceeeeiiiidnooooo/ouuuuyty"
        "aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkklllllll"
        "lllnnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";
    // ASCII is only made small; the table serves characters from U+00C0 on. For example é, U+00E9,
    // has place 41 and gives e. Whatever lies outside both ranges comes back unchanged.
    if (character < 0x80) return static_cast<char32_t>(std::tolower(static_cast<int>(character)));
    const char32_t place = character - 0xC0;
    return character >= 0xC0 && place < kLatin.size() ? static_cast<char32_t>(kLatin[place]) : character;
}

// Signs come before digits, digits before letters.
std::pair<int, char32_t> Rank(char32_t base) {
    // Pairs compare by group first and by code second. A base beyond ASCII is never a sign, so it
    // falls into the last group, behind the letters a to z.
    const bool isSign = base < 0x80 && !std::isalnum(static_cast<int>(base));
    return {isSign ? 0 : base <= '9' ? 1 : 2, base};
}

// The search goes on behind the inserted text, so a replacement is never replaced again. The old
// text must not be empty, or the loop would not end.
void ReplaceAll(std::string& text, std::string_view old, std::string_view fresh) {
    for (size_t at = text.find(old); at != text.npos; at = text.find(old, at + fresh.size()))
        text.replace(at, old.size(), fresh);
}

}  // namespace

// ---------------------------------------------------------------- characters

void AppendCharacter(std::string& text, char32_t character) {
    const auto add = [&](uint32_t bits) { text += static_cast<char>(bits); };
    // Each following byte holds six bits under the mark 0x80. U+00E9 becomes C3 A9: 0xC0 with the
    // upper bits 3, then 0x80 with the lower bits 0x29.
    const auto addRest = [&](int shift) { add(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80) {
        add(character);
    } else if (character < 0x800) {
        add(0xC0 | character >> 6);
        addRest(0);
    } else if (character < 0x10000) {
        add(0xE0 | character >> 12);
        addRest(6);
        addRest(0);
    } else {
        add(0xF0 | character >> 18);
        addRest(12);
        addRest(6);
        addRest(0);
    }
}

char32_t TakeCharacter(std::string_view& text) {
    const auto first = static_cast<unsigned char>(text[0]);
    // The leading one bits of the first byte give the length: none for ASCII, two to four for
    // longer characters. Exactly one marks a following byte, which can't begin a character.
    const int ones = std::countl_one(first);
    const size_t length = ones == 0 ? 1 : static_cast<size_t>(ones);
    bool isSound = ones != 1 && ones <= 4 && length <= text.size();
    // The mask drops the length bits. For E2 82 AC this leaves 2, and the two rounds below make it
    // 0x82 and then 0x20AC, the euro sign.
    char32_t character = first & (0xFF >> ones);
    for (size_t i = 1; isSound && i < length; ++i) {
        isSound = (text[i] & 0xC0) == 0x80;
        character = character << 6 | (text[i] & 0x3F);
    }
    // Thrown before the text is shortened, so the caller's view still begins at the broken
    // character.
    if (!isSound) throw FormatError(Format("a text has a broken character, byte {0:X2}", first));
    text.remove_prefix(length);
    return character;
}

int CharCount(std::string_view text, char character) {
    return static_cast<int>(std::count(text.begin(), text.end(), character));
}

// ---------------------------------------------------------------- quoting

std::string Escape(std::string_view text, bool forceAscii, bool escapeRichText) {
    std::string escaped;
    escaped.reserve(text.size() + 2);
    while (!text.empty()) {
        const char c = text[0];
        // Only this branch decodes, so only forceAscii makes broken UTF-8 throw; otherwise bytes
        // from 0x80 on are copied as they are. The limit is 0x7F because DEL is not printable
        // either.
        if (forceAscii && static_cast<unsigned char>(c) >= 0x7F) {
            const char32_t character = TakeCharacter(text);
            // U+FFFD, the replacement character, is written as itself even here.
            if (character == 0xFFFD)
                AppendCharacter(escaped, character);
            else
                escaped += character < 0x100 ? Format("\\x{0:X2}", static_cast<uint32_t>(character))
                                             : UnicodeEscape(character);
            continue;
        }
        text.remove_prefix(1);
        switch (c) {
            case '"': escaped += "\\\""; break;
            case '\\': escaped += "\\\\"; break;
            case '\t': escaped += "\\t"; break;
            case '\r': escaped += "\\r"; break;
            case '\n': escaped += "\\n"; break;
            default:
                // An empty bold tag right behind the bracket keeps it from opening a tag with the
                // text that follows. Unescape does not undo this, so such a text doesn't survive a
                // round trip.
                if (c == '<' && escapeRichText)
                    escaped += "<<b></b>";
                else if (static_cast<unsigned char>(c) < 0x20)
                    escaped += Format("\\x{0:X2}", static_cast<uint8_t>(c));
                else
                    escaped += c;
        }
    }
    return escaped;
}

std::string Quote(std::string_view text, bool forceAscii, bool escapeRichText) {
    return '"' + Escape(text, forceAscii, escapeRichText) + '"';
}

// The index must come in behind the opening delimiter. An escaped quote or backslash is consumed
// together with its backslash, so it can't end the text. If the delimiter never comes, nothing is
// returned and FormatError is thrown.
std::string Unescape(std::string_view text, size_t& index, char delimiter) {
    std::string plain;
    for (; index < text.size() && text[index] != delimiter; ++index) {
        if (text[index] != '\\') {
            plain += text[index];
            continue;
        }
        const char escape = ++index < text.size() ? text[index] : 0;
        switch (escape) {
            case '"':
            case '\\': plain += escape; break;
            case 'n': plain += '\n'; break;
            case 'r': plain += '\r'; break;
            case 't': plain += '\t'; break;
            case 'x': AppendCharacter(plain, ParseHexDigits(text, index, 2)); break;
            case 'u': {
                char32_t character = ParseHexDigits(text, index, 4);
                // The first half of a pair is recognised by its upper bits. The index stands on
                // its last digit, so two steps lead to the next u, where ParseHexDigits expects
                // it. D83D and DE00 join as 0x10000 + 0xF400 + 0x200, which is U+1F600.
                if (character >> 10 == 0xD800 >> 10 && text.substr(index + 1).starts_with("\\u")) {
                    index += 2;
                    character =
                        0x10000 + ((character & 0x3FF) << 10) + (ParseHexDigits(text, index, 4) & 0x3FF);
                }
                AppendCharacter(plain, character);
                break;
            }
            case 0: throw FormatError("an escape is unfinished in " + Quote(text));
            default: throw FormatError(Format("Unknown escape character {0} in {1}", escape, Quote(text)));
        }
    }
    if (index >= text.size())
        throw FormatError(Format("Delimiter '{0}' not found in {1}", delimiter, Quote(text)));
    return plain;
}

// Reads up to the first quote that isn't escaped; whatever follows it is ignored.
std::string Unquote(std::string_view text) {
    if (!text.starts_with('"')) throw FormatError("no quote begins " + Quote(text));
    size_t index = 1;
    return Unescape(text, index, '"');
}

std::string UnescapeXML(std::string text) {
    // The order matters: the ampersand comes after the other entities, so that "&amp;lt;" becomes
    // "&lt;" and isn't decoded a second time to a bracket.
    constexpr std::pair<std::string_view, std::string_view> kEntities[] = {
        {"&apos;", "'"}, {"&quot;", "\""}, {"&gt;", ">"}, {"&lt;", "<"}, {"&amp;", "&"}, {"\\n", "\n"}};
    for (const auto& [entity, character] : kEntities) ReplaceAll(text, entity, character);
    return text;
}

// ---------------------------------------------------------------- words

std::string Pluralise(std::string_view singular) {
    constexpr std::string_view Vowels = "aeiou";
    const std::string word(singular);
    // A y behind a vowel just takes an s, as in day and days. Nouns that these rules don't fit
    // need their plural passed to Plural or Item.
    if (word.ends_with('y') && (word.size() < 2 || Vowels.find(word[word.size() - 2]) == Vowels.npos))
        return word.substr(0, word.size() - 1) + "ies";
    return word + (word.ends_with("sh") || word.ends_with('x') ? "es" : "s");
}

std::string SeparateCamelCaseWordsWithSpaces(std::string_view text) {
    std::string separated;
    for (size_t i = 0; i < text.size(); ++i) {
        // Only a small letter followed by a capital makes a gap: "fastestLap" becomes "fastest
        // Lap", while a run of capitals such as "KDX" stays whole.
        if (i > 0 && IsLower(text[i - 1]) && IsUpper(text[i])) separated += ' ';
        separated += text[i];
    }
    return separated;
}

std::string ToTitleCase(std::string_view text) {
    std::string title(text);
    bool isInWord = false;
    for (char& c : title) {
        if (IsUpper(c) && isInWord) c = static_cast<char>(c | 0x20);
        if (IsLower(c) && !isInWord) c = static_cast<char>(c & ~0x20);
        // Apostrophes and bytes of non-ASCII characters continue a word, so "don't" becomes
        // "Don't" and the t in "étude" stays small. Digits end a word: "4wd" becomes "4Wd".
        isInWord = std::isalpha(static_cast<unsigned char>(c)) || c == '\'' || (c & 0x80);
    }
    return title;
}

int CompareText(std::string_view a, std::string_view b) {
    int details = 0;  // accents and capitals count only between texts that are equal without them
    while (!a.empty() && !b.empty()) {
        const char32_t x = TakeCharacter(a), y = TakeCharacter(b);
        const auto left = Rank(BaseLetter(x)), right = Rank(BaseLetter(y));
        // The first difference in base letters decides at once, whatever accents or capitals came
        // before it.
        if (left != right) return left < right ? -1 : 1;
        if (details != 0 || x == y) continue;
        const bool isOnlyCase = x < 0x80 && y < 0x80;
        // Kept from the first such difference only. Small ASCII letters have the higher codes,
        // hence the reversed comparison: "car" stands before "Car", but "e" before "é".
        details = (isOnlyCase ? x > y : x < y) ? -1 : 1;  // small letters first, then plain ones
    }
    // A text that is the beginning of the other stands first, and this outweighs the details.
    if (a.empty() != b.empty()) return a.empty() ? -1 : 1;
    return details;
}

int Distance(std::string_view source, std::string_view target) {
    // d[i][j] is the distance between the first i bytes of the source and the first j of the
    // target; row and column 0 stand for an empty text. Bytes are compared, so an accented letter
    // can count more than once.
    std::vector<std::vector<int>> d(source.size() + 1, std::vector<int>(target.size() + 1));
    for (size_t i = 0; i <= source.size(); ++i) d[i][0] = static_cast<int>(i);
    for (size_t j = 0; j <= target.size(); ++j) d[0][j] = static_cast<int>(j);
    for (size_t i = 1; i <= source.size(); ++i)
        for (size_t j = 1; j <= target.size(); ++j) {
            const int cost = source[i - 1] != target[j - 1];
            d[i][j] = std::min({d[i - 1][j] + 1, d[i][j - 1] + 1, d[i - 1][j - 1] + cost});
            // Two swapped neighbours cost one step instead of two: "ab" to "ba" takes d[0][0] + 1.
            if (i > 1 && j > 1 && source[i - 1] == target[j - 2] && source[i - 2] == target[j - 1])
                d[i][j] = std::min(d[i][j], d[i - 2][j - 2] + cost);
        }
    return d[source.size()][target.size()];
}

// ---------------------------------------------------------------- pieces

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    // The bound includes the size itself, so an empty text gives one empty piece and "a,b," gives
    // three, the last one empty.
    for (size_t from = 0; from <= text.size();) {
        const size_t end = std::min(text.find(separator, from), text.size());
        pieces.emplace_back(text.substr(from, end - from));
        from = end + 1;
    }
    return pieces;
}

std::vector<std::optional<std::string>> Split(std::string_view text, std::string_view separator, int count) {
    std::vector<std::optional<std::string>> pieces;
    // One place is kept for the rest: with a count of 2, "a, b, c" splits at ", " into "a" and "b,
    // c". A count of 0 or less sets no limit.
    const auto hasRoom = [&] { return count <= 0 || std::ssize(pieces) < count - 1; };
    while (!separator.empty() && hasRoom()) {
        const size_t end = text.find(separator);
        if (end == text.npos) break;
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end + separator.size());
    }
    if (!text.empty()) pieces.emplace_back(text);
    // Never cuts anything off, since hasRoom held the number down; it only fills up with empty
    // optionals.
    if (count > 0) pieces.resize(static_cast<size_t>(count));
    return pieces;
}

std::vector<std::string> SplitLines(std::string_view text) {
    std::vector<std::string> lines(1);
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\r' || text[i] == '\n') {
            // Steps over the CR so that CR LF ends one line, not two. A break at the very end
            // still opens an empty last line.
            if (text.substr(i).starts_with("\r\n")) ++i;
            lines.emplace_back();
        } else {
            lines.back() += text[i];
        }
    }
    return lines;
}

std::string Replace(std::string_view text, const std::vector<std::string>& oldTexts,
                    std::string_view newText) {
    std::string replaced;
    bool isBehindOld = false;
    while (!text.empty()) {
        // The first match in the list wins, not the longest, so a longer old text must stand
        // before one that it begins with.
        const auto old = std::find_if(oldTexts.begin(), oldTexts.end(), [&](const std::string& candidate) {
            return !candidate.empty() && text.starts_with(candidate);
        });
        if (old != oldTexts.end()) {
            isBehindOld = true;
            text.remove_prefix(old->size());
            continue;
        }
        // The new text is written only once an ordinary byte follows and something stands before
        // it. With "-" as old and "_" as new, "--a--b--" becomes "a_b".
        if (isBehindOld && !replaced.empty()) replaced += newText;
        isBehindOld = false;
        replaced += text[0];
        text.remove_prefix(1);
    }
    return replaced;
}

std::string Repeat(std::string_view text, int count) {
    std::string repeated;
    for (int i = 0; i < count; ++i) repeated += text;
    return repeated;
}

std::string FixSlashes(std::string text) {
    std::replace(text.begin(), text.end(), '\\', '/');
    return text;
}

std::string Utf8Truncate(std::string_view text, size_t bytes) {
    std::string_view rest = text;
    size_t end = 0;
    while (!rest.empty()) {
        TakeCharacter(rest);
        // Stops at the first character that would end past the limit: "né" cut to 2 bytes gives
        // "n", as é needs bytes 2 and 3. Broken UTF-8 further on goes unnoticed.
        if (text.size() - rest.size() > bytes) break;
        end = text.size() - rest.size();
    }
    return std::string(text.substr(0, end));
}

// ---------------------------------------------------------------- tags

std::string RichText(std::string_view text, std::string_view colour, bool bold, bool italics, int size) {
    std::string rich(text);
    // Each tag wraps the result so far, so they close in reverse order, with the colour innermost
    // and the size outermost.
    if (!colour.empty()) rich = Format("<color={0}>{1}</color>", colour, rich);
    if (bold) rich = "<b>" + rich + "</b>";
    if (italics) rich = "<i>" + rich + "</i>";
    return size > 0 ? Format("<size={0}>{1}</size>", size, rich) : rich;
}

std::string RichText(std::string_view text, const Colour& colour, bool bold, bool italics, int size) {
    return RichText(text, colour.ToHex(), bold, italics, size);
}

// ---------------------------------------------------------------- single characters

std::string CharExtentions::Escape(char32_t character) {
    switch (character) {
        case '\t': return "\\t";
        case '\r': return "\\r";
        case '\n': return "\\n";
        default: break;
    }
    const auto code = static_cast<uint32_t>(character);
    // Three octal digits, one for every three bits: 27 gives 0, 3 and 3, so \033.
    if (code < 0x20) return Format("\\{0}{1}{2}", code >> 6, code >> 3 & 7, code & 7);  // octal
    if (code >= 0x100) return UnicodeEscape(character);
    std::string text;
    AppendCharacter(text, character);
    return text;
}

std::string CharExtentions::Quote(char32_t character) { return "'" + Escape(character) + "'"; }

int CharExtentions::ToDigit(char32_t character) {
    static constexpr char32_t kZeros[] = {0x0030, 0x0660, 0x06F0, 0x07C0, 0x0966, 0x09E6, 0x0A66, 0x0AE6,
                                          0x0B66, 0x0BE6, 0x0C66, 0x0CE6, 0x0D66, 0x0DE6, 0x0E50, 0x0ED0,
                                          0x0F20, 0x1040, 0x1090, 0x17E0, 0x1810, 0x1946, 0x19D0, 0x1A80,
                                          0x1A90, 0x1B50, 0x1BB0, 0x1C40, 0x1C50, 0xA620, 0xA8D0, 0xA900,
                                          0xA9D0, 0xA9F0, 0xAA50, 0xABF0, 0xFF10};
    // Needs kZeros in ascending order. The entry before the first greater one is the nearest zero
    // at or below the character: U+0665 finds U+0660 and gives 5, while "A" lies 17 above U+0030
    // and gives -1.
    const auto next = std::upper_bound(std::begin(kZeros), std::end(kZeros), character);
    if (next == std::begin(kZeros) || character - *(next - 1) > 9) return -1;
    return static_cast<int>(character - *(next - 1));
}

// ---------------------------------------------------------------- counts

std::string Plural(int64_t number, std::string_view singular, std::string_view plural) {
    // Only exactly 1 is singular; 0 and negative numbers take the plural.
    if (number == 1) return std::string(singular);
    return plural.empty() ? Pluralise(singular) : std::string(plural);
}

std::string Plural(int64_t number, std::string_view singular, std::string_view dual,
                   std::string_view plural) {
    return number == 2 && !dual.empty() ? std::string(dual) : Plural(number, singular, plural);
}

std::string Item(int64_t number, std::string_view singular, std::string_view plural) {
    return Format("{0:N0} {1}", number, Plural(number, singular, plural));
}

std::string Item(int64_t number, std::string_view singularPrefix, std::string_view pluralPrefix,
                 std::string_view singularSuffix, std::string_view pluralSuffix) {
    // The prefix follows the same rule as the noun in Plural, so both sides agree in number.
    return Format("{0} {1}", number == 1 ? singularPrefix : pluralPrefix,
                  Item(number, singularSuffix, pluralSuffix));
}

}  // namespace torvex
