// Standard headers and short names that every file may use. Small on purpose: all files pay for it.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace torvex {

// Looks texts up by view or literal without making a string first.
struct TextHash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
};
template <class V>
using TextMap = std::unordered_map<std::string, V, TextHash, std::equal_to<>>;

// The text, or nothing of it when it is absent.
inline const std::string& OrEmpty(const std::optional<std::string>& text) {
    static const std::string none;
    return text ? *text : none;
}

}  // namespace torvex
