/*
 * Stores a GUID as eight numbers of 16 bits in a material's parameters and puts it together again
 * from them.
 */
#include "engine/render/material_values.h"

#include <charconv>

#include "core/format.h"

namespace torvex {

bool MaterialExtensions::SetGuid(Material& material, const std::string& name, std::string_view guid) {
    std::string digits(guid);
    std::erase(digits, '-');
    const auto isDigit = [](unsigned char c) { return std::isxdigit(c) != 0; };
    if (digits.size() != 32 || !std::all_of(digits.begin(), digits.end(), isDigit)) return false;
    // Four digits make at most 65535, which a float holds exactly; "00ff" is stored as 255, and
    // GetGuid pads it back to four digits.
    for (size_t i = 0; i < 8; ++i) {
        uint16_t part = 0;
        std::from_chars(digits.data() + 4 * i, digits.data() + 4 * i + 4, part, 16);
        material.Set(Format("{0}_{1}", name, i + 1), static_cast<float>(part));
    }
    return true;
}

std::optional<std::string> MaterialExtensions::GetGuid(const Material& material, const std::string& name) {
    std::string guid;
    for (int i = 1; i <= 8; ++i) {
        const std::string parameter = Format("{0}_{1}", name, i);
        if (!material.Has(parameter)) return std::nullopt;
        guid += Format("{0:x4}", ToInt32(material.GetNumber(parameter)));
    }
    return guid;
}

}  // namespace torvex
