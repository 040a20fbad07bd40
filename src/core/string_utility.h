// Texts with named placeholders: "Hello {name}".
#pragma once

#include "core/prelude.h"

namespace torvex {

struct VantorStringUtility {
    using Table = std::map<std::string, std::string, std::less<>>;

    // A name that the table lacks stays as it is written, braces included.
    static std::string NamedStringReplacement(std::string_view text, const Table& table);
    // Then keeps what stands between {vip?} and {end?} only when the table has "vip". The second name may be any.
    static std::string NamedStringPredicatedReplacement(std::string_view text, const Table& table);
};

}  // namespace torvex
