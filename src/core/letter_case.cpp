#include "core/letter_case.h"

#include <hb.h>

#include "core/text.h"

namespace torvex {
namespace {

// Of a letter that takes two bytes; its capital takes two as well.
unsigned Capital(unsigned letter) {
    if (letter >= U'à' && letter <= U'þ' && letter != U'÷') return letter - 0x20;
    if (letter >= U'а' && letter <= U'я') return letter - 0x20;
    if (letter >= U'ѐ' && letter <= U'џ') return letter - 0x50;
    const bool followsItsCapital = (letter >= U'ā' && letter <= U'į') || (letter >= U'ŋ' && letter <= U'ŷ');
    return followsItsCapital ? letter & ~1u : letter;
}

}  // namespace

std::string ToUpper(std::string_view text) {
    std::string upper(text);
    for (size_t i = 0; i < upper.size(); ++i) {
        const auto byte = static_cast<unsigned char>(upper[i]);
        if (byte >= 'a' && byte <= 'z') upper[i] = static_cast<char>(byte - 'a' + 'A');
        if ((byte & 0xE0) != 0xC0 || i + 1 == upper.size()) continue;
        const unsigned letter =
            Capital((byte & 0x1Fu) << 6 | (static_cast<unsigned char>(upper[i + 1]) & 0x3Fu));
        upper[i] = static_cast<char>(0xC0 | letter >> 6);
        upper[++i] = static_cast<char>(0x80 | (letter & 0x3F));
    }
    return upper;
}

char32_t ToLower(char32_t c) {
    if ((c >= U'A' && c <= U'Z') || (c >= U'À' && c <= U'Þ' && c != U'×') || (c >= U'А' && c <= U'Я'))
        return c + 0x20;
    if (c >= U'Ѐ' && c <= U'Џ') return c + 0x50;
    const bool stoodBeforeSmall = (c >= U'Ā' && c <= U'Į') || (c >= U'Ŋ' && c <= U'Ŷ');
    return stoodBeforeSmall ? c | 1 : c;
}

std::string ToLower(std::string_view text) {
    std::string lower;
    while (!text.empty()) AppendCharacter(lower, ToLower(TakeCharacter(text)));
    return lower;
}

bool IsWhiteSpace(char32_t c) {
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    return (c >= 0x09 && c <= 0x0D) || c == 0x85 || category == HB_UNICODE_GENERAL_CATEGORY_SPACE_SEPARATOR ||
           category == HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR ||
           category == HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR;
}

bool IsPunctuation(char32_t c) {
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    return category >= HB_UNICODE_GENERAL_CATEGORY_CONNECT_PUNCTUATION &&
           category <= HB_UNICODE_GENERAL_CATEGORY_OPEN_PUNCTUATION;
}

}  // namespace torvex
