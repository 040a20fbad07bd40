/*
 * Builds the messages for failed accesses and throws them, so the templates that detect a failure
 * needn't.
 */
#include "core/shared.h"

namespace torvex {

void ThrowNone(std::string_view type) { throw NoneError("none where a " + std::string(type) + " is needed"); }

void ThrowOutside(std::string_view type, int64_t index, size_t size) {
    throw RangeError(std::string(type) + ": index " + std::to_string(index) + " of " + std::to_string(size));
}

}  // namespace torvex
