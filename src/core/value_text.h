// Any value as it would stand in a line of source, for assertions and developers: 5L, 1.5f, "a \"b\"", Topic.UI.
#pragma once

#include "core/format.h"

namespace torvex {

struct ValueUtils {
    static constexpr int MaxString = 64;  // characters of a value's own text that are shown

    static std::string ToString(const FormatArgument& value);
};

}  // namespace torvex
