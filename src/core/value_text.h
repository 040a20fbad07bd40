// Prints any value as a source literal, for assertions and debugging: 5L, 1.5f, "a \"b\"", Topic.UI.
#pragma once

#include "core/format.h"

namespace torvex {

struct ValueUtils {
    static constexpr int MaxString = 64;  // characters of a value's own text that are shown

    static std::string ToString(const FormatArgument& value);
};

}  // namespace torvex
