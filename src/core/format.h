// Fills the places of a text with values. Numbers and dates are always written in the en-US way, whatever the
// device says, and halves are rounded away from zero.
//
//     Format("{0} of {1:#,##0}", name, cash)
//
//     {0}                 the value itself; nothing for none
//     {0:D2}              a whole number with at least two digits; X8: the same in hexadecimal digits
//     {0:N0} {0:F2} {0:P} 1,234; 0.50; 12.50 %
//     {0:#,##0.##}        a pattern; a second one after ";" is for negative numbers, a third one for 0
//     {0:yyyyMMdd_HHmm}   a date; u: 2026-12-24 18:30:00Z; d: 12/24/2026
//     {0,8} {0,-8}        filled up to eight characters from the left, or from the right
//     {{ }}               braces
//
// Without values the text stays as it is, braces included. A place that can't be filled throws FormatError.
#pragma once

#include <variant>

#include "core/shape.h"

namespace torvex {

// A value of any type, for the length of a call.
class FormatArgument {
public:
    struct Whole {
        int64_t value;
        int bytes;  // of the type that it came in
        bool isUnsigned;
    };
    struct Other {
        const Shape* shape;
        const void* value;
    };
    std::variant<std::string, std::string_view, bool, Whole, float, double, Other> value;

    template <class T>
    FormatArgument(const T& from) {
        if constexpr (std::is_convertible_v<const T&, std::string_view>)
            value = std::string_view(from);
        else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>)
            value = from;
        else if constexpr (std::is_same_v<T, char>)
            value = std::string(1, from);
        else if constexpr (std::is_integral_v<T>)
            value = Whole{static_cast<int64_t>(from), sizeof from, std::is_unsigned_v<T>};
        else if constexpr (requires { from.ToString(); })
            value = from.ToString();
        else
            value = Other{&ShapeOf<T>(), &from};
    }
    FormatArgument(std::nullptr_t) : value(std::string_view()) {}
    FormatArgument(const Shape& shape, const void* of) : value(Other{&shape, of}) {}
};

std::string FormatAll(std::string_view text, std::initializer_list<FormatArgument> values);
template <class... A>
std::string Format(std::string_view text, const A&... values) {
    return FormatAll(text, {FormatArgument(values)...});
}
// The same, where the text is a message that gets its arguments.
template <class... A>
std::string Args(std::string_view message, const A&... arguments) {
    return Format(message, arguments...);
}

}  // namespace torvex
