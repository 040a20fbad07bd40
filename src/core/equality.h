// Whether two values are equal, for callers that don't know their types.
#pragma once

#include "core/value.h"

namespace torvex {

// None for what has no value to compare: records, lists, objects. Values of two types throw PayloadError.
std::optional<bool> TypelessEqual(const Value& lhs, const Value& rhs);
// What has no value to compare is equal only to itself, with a warning.
bool EqualValue(const Value& lhs, const Value& rhs);

}  // namespace torvex
