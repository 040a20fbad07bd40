/*
 * Fills named placeholders from a table and, in the predicated form, then cuts the filled text at
 * its conditional markers, so a marker that came in with a value counts too.
 */
#include "core/string_utility.h"

namespace torvex {
namespace {

// Finds the next {name?} and takes it, with all before it, off the text.
struct Marker {
    std::string_view before, name;
};
std::optional<Marker> TakeMarker(std::string_view& text) {
    constexpr std::string_view kNameCharacters =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz";
    // A brace that opens no marker is passed over and stays in the text before. A name needs at
    // least one character and can't hold digits, so {a1?} is ordinary text.
    for (size_t open = text.find('{'); open != text.npos; open = text.find('{', open + 1)) {
        const size_t end = std::min(text.find_first_not_of(kNameCharacters, open + 1), text.size());
        if (end == open + 1 || !text.substr(end).starts_with("?}")) continue;
        const Marker marker{text.substr(0, open), text.substr(open + 1, end - open - 1)};
        text.remove_prefix(end + 2);
        return marker;
    }
    return std::nullopt;
}

}  // namespace

std::string VantorStringUtility::NamedStringReplacement(std::string_view text, const Table& table) {
    std::string result;
    for (size_t open; (open = text.find('{')) != text.npos;) {
        result += text.substr(0, open);
        text.remove_prefix(open);
        const size_t close = text.find('}');
        const auto found = close == text.npos ? table.end() : table.find(text.substr(1, close - 1));
        // An unknown name gives up only its opening brace, so in {a{name} the inner placeholder is
        // still found. Inserted values aren't scanned again.
        result += found == table.end() ? "{" : found->second;
        text.remove_prefix(found == table.end() ? 1 : close + 1);
    }
    return result + std::string(text);
}

std::string VantorStringUtility::NamedStringPredicatedReplacement(std::string_view text, const Table& table) {
    const std::string replaced = NamedStringReplacement(text, table);
    std::string_view rest = replaced;
    std::string result;
    bool isShown = true, isInside = false;
    while (const std::optional<Marker> marker = TakeMarker(rest)) {
        if (isShown) result += marker->before;
        // Markers alternate between opening and closing. Without vip in the table, a{vip?}b{end?}c
        // becomes ac, and an unclosed stretch loses its whole tail.
        isInside = !isInside;
        isShown = !isInside || table.contains(marker->name);
    }
    return isShown ? result + std::string(rest) : result;
}

}  // namespace torvex
