// Capital and small letters of all scripts; and what parts words.
#pragma once

#include <string>
#include <string_view>

namespace torvex {

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
char32_t ToLower(char32_t character);

bool IsWhiteSpace(char32_t character);
bool IsPunctuation(char32_t character);  // of any script

}  // namespace torvex
