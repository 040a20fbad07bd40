#include "core/letter_case.h"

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

}  // namespace torvex
