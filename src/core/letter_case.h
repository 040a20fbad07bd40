// Upper-casing for the game's scripts: Latin with its accents, and Cyrillic.
#pragma once

#include <string>
#include <string_view>

namespace torvex {

std::string ToUpper(std::string_view text);

}  // namespace torvex
