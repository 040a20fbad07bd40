/*
 * Turns a Guid into text and back, and draws random ones. Parse and ToString both walk the 16
 * pairs of digits in the order of the text and ask kPlaces for the byte of each, so they undo each
 * other. A text that doesn't fit gives none, while a lack of random bytes throws.
 */
#include "core/guid.h"

#include <sys/random.h>

#include "core/error.h"

namespace torvex {
namespace {

// The byte that each pair of digits fills, in the order of the text.
constexpr uint8_t kPlaces[16] = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};

int Digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

}  // namespace

std::optional<Guid> Guid::Parse(std::string_view text) {
    const bool grouped = text.size() == 36;
    if (!grouped && text.size() != 32) return std::nullopt;

    Bytes bytes{};
    size_t at = 0;
    for (size_t pair = 0; pair < 16; ++pair) {
        // The test itself steps over the hyphen: at moves on only where a group starts, since &&
        // stops before it elsewhere.
        if (grouped && (pair == 4 || pair == 6 || pair == 8 || pair == 10) && text[at++] != '-')
            return std::nullopt;
        const int high = Digit(text[at]), low = Digit(text[at + 1]);
        if (high < 0 || low < 0) return std::nullopt;
        bytes[kPlaces[pair]] = static_cast<uint8_t>(high * 16 + low);
        at += 2;
    }
    return Guid(bytes);
}

Guid Guid::Random() {
    Bytes bytes;
    if (getrandom(bytes.data(), bytes.size(), 0) != static_cast<ssize_t>(bytes.size()))
        throw Error("the system gives no random bytes");
    // Byte 7 holds the first pair of the third group, so the version digit belongs here: 0xAB
    // becomes 0x4B.
    bytes[7] = static_cast<uint8_t>((bytes[7] & 0x0F) | 0x40);
    bytes[8] = static_cast<uint8_t>((bytes[8] & 0x3F) | 0x80);
    return Guid(bytes);
}

std::string Guid::ToString() const {
    static constexpr char kDigits[] = "0123456789abcdef";
    std::string text;
    text.reserve(36);
    for (size_t pair = 0; pair < 16; ++pair) {
        if (pair == 4 || pair == 6 || pair == 8 || pair == 10) text += '-';
        text += kDigits[m_bytes[kPlaces[pair]] >> 4];
        text += kDigits[m_bytes[kPlaces[pair]] & 15];
    }
    return text;
}

}  // namespace torvex
