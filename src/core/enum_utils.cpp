/*
 * Orders an enumeration's members and parses text into a number, for the templates of EnumUtils
 * that cast the results back.
 */
#include "core/enum_utils.h"

#include <charconv>

#include "core/sort.h"
#include "core/text.h"

namespace torvex {

std::vector<EnumDescription::Member> EnumUtils::Sorted(const EnumDescription& description) {
    auto members = description.Members();
    // As unsigned numbers the negative values become the largest: -1 turns into 2^64 - 1.
    SortOn(members,
           [](const EnumDescription::Member& member) { return static_cast<uint64_t>(member.second); });
    return members;
}

std::optional<int32_t> EnumUtils::Read(const EnumDescription& description, std::string_view text) {
    int32_t all = 0;
    for (const std::string& piece : Split(text, ',')) {
        // A piece of nothing but spaces has no start (npos), so from becomes its length and the
        // word is empty.
        const size_t from = std::min(piece.find_first_not_of(' '), piece.size());
        const std::string_view word =
            std::string_view(piece).substr(from, piece.find_last_not_of(' ') + 1 - from);
        int32_t number = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error == std::errc::result_out_of_range)
            throw RangeError(Quote(word) + " is too large for an enumeration");
        // What isn't a number to its last character, such as 2x, is looked up as a name.
        if (word.empty() || error != std::errc() || end != word.data() + word.size()) {
            const auto member = description.Find(word);
            if (!member) return std::nullopt;
            number = static_cast<int32_t>(*member);
        }
        // Members 1 and 4 give 5. A plain number isn't checked against the members.
        all |= number;
    }
    return all;
}

}  // namespace torvex
