// Values that a material keeps for the game, not for its shader.
#pragma once

#include "engine/render/material.h"

namespace torvex {

struct MaterialExtensions {
    static bool FloatAsBool(const Material& material, std::string_view name) {
        return material.GetNumber(name) != 0;
    }
    template <DescribedEnum E>
    static E FloatAsEnum(const Material& material, std::string_view name) {
        return static_cast<E>(ToInt32(material.GetNumber(name)));
    }

    // A GUID in eight parameters, "name_1" to "name_8". Anything but 32 hexadecimal digits, with or without dashes,
    // is refused and changes nothing.
    static bool SetGuid(Material& material, const std::string& name, std::string_view guid);
    // 32 digits; none when the shader lacks one of the parameters.
    static std::optional<std::string> GetGuid(const Material& material, const std::string& name);
    static void ClearGuid(Material& material, const std::string& name) {
        SetGuid(material, name, std::string(32, '0'));
    }
};

}  // namespace torvex
