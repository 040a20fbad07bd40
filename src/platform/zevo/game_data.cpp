/*
 * Binds short keys to the fields of the game records, and looks up creatives and custom values by
 * name, with an empty text for an unknown one. Creatives are percent-decoded at each lookup, while
 * custom values are returned as stored.
 */
#include "platform/zevo/game_data.h"

#include <charconv>

namespace quillmark::zevo {

DESCRIBE_VALUE(ZevoGameData) {
    KEYS("d", gameName, "gh", gameIdentifier, "re", reward, "creatives", creatives, "custom", custom,
         "status", crossPromoStatus);
}
DESCRIBE(ZevoFeaturesData, Record) { KEYS("featureMap", features, "xpromoId", crossPromoId); }
DESCRIBE(ZevoCompletionData, Record) { KEYS("gameId", gameIdentifier, "placement", placementName); }

std::string DecodeUrl(std::string_view text, bool isForm) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        uint8_t byte = 0;
        const char* const digits = text.data() + i + 1;
        // Needs two hex digits after the sign: "%41" becomes "A", while "%4" at the end and "%zz"
        // are kept as they stand.
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            decoded += static_cast<char>(byte);
            i += 2;
        } else {
            decoded += isForm && text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

std::string ZevoGameData::getCreative(const std::string& key) const {
    const std::string* address = creatives.Find(key);
    return address ? DecodeUrl(*address) : "";
}

std::string ZevoGameData::getCustom(const std::string& key) const {
    const std::string* value = custom.Find(key);
    return value ? *value : "";
}

}  // namespace quillmark::zevo
