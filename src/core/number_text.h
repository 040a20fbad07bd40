// Numbers from text that people or servers wrote.
#pragma once

#include <charconv>

#include "core/prelude.h"

namespace torvex {

// Decimal, with a point, an optional sign and blanks around it. None for anything else, and for what doesn't fit.
template <class Number>
std::optional<Number> TryParseNumber(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    text = text.substr(0, text.find_last_not_of(kBlanks) + 1);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);

    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
        return std::nullopt;
    return number;
}

}  // namespace torvex
