// Files, types and threads, as the platform's services ask for them. What goes wrong with a file throws Error.
#pragma once

#include <iosfwd>

#include "core/registry.h"

namespace torvex::game {

class VantorSystem {
public:
    static bool FileExists(const std::string& path);
    static bool FileDelete(const std::string& path);      // a missing one counts as deleted
    static int64_t FileGetSize(const std::string& path);  // -1 when it is missing
    static std::string FileReadAllBytes(const std::string& path);
    static void FileWriteAllBytes(const std::string& path, std::string_view bytes);
    static std::string FileReadAllText(const std::string& path);  // without a byte-order mark
    static void FileWriteAllText(const std::string& path, std::string_view text) {
        FileWriteAllBytes(path, text);
    }
    static std::ifstream FileOpenStreamRead(const std::string& path);
    static std::ofstream FileOpenStreamWrite(const std::string& path);

    static bool GetIsEnum(const Shape& type) { return type.kind == Shape::Kind::Enumeration; }
    static bool GetIsPrimitive(const Shape& type);  // a number or a flag
    static bool GetIsClass(const Shape& type);      // shared on copy
    static bool GetIsValueType(const Shape& type) { return !GetIsClass(type); }
    static bool IsAssignableFrom(const Type& first, const Type& second) { return second.Is(first); }
    // A version in the name is passed over. None for an empty name; throws Error for an unknown one.
    static const Type* FindType(std::string fullName);

    static bool IsMainThread();
};

// Marks a field whose enumeration is a set of bits: FIELD_ATTRIBUTE(m_providers, MaskEnum, "ShowAsBoolList").
struct MaskEnumAttribute {
    NESTED_ENUM(DisplayFormat, int32_t, ShowAsDropDown, ShowAsBoolList)
    DisplayFormat Format = DisplayFormat::ShowAsDropDown;
    const Shape* EnumType = nullptr;

    static std::optional<MaskEnumAttribute> Of(const Field& field);  // none for a field without the mark
};

}  // namespace torvex::game
