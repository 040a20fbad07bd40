// Capitals of the letters that the game's languages have: Latin with its accents, and Cyrillic.
#pragma once

#include <string>
#include <string_view>

namespace torvex {

std::string ToUpper(std::string_view text);

}  // namespace torvex
