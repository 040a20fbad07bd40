// Names and declarations of types as a person would write them: "List<string>" instead of what the compiler says.
#pragma once

#include "core/registry.h"

namespace torvex {

struct TypeUtils {
    // fullname keeps the namespaces.
    template <class T>
    static std::string Name(bool fullname = false) {
        return Name(TypeNameOf<T>(), fullname);
    }
    static std::string Name(std::string_view compilersName, bool fullname = false);
    static std::string Signature(const Type& type, bool fullname = false);  // "public class CarLights"
};

// Registered members as a line of source: "public float m_range", "public void EnableHeadlights(bool)".
struct MemberDescription {
    static std::string Field(const torvex::Field& field, bool fullname = false);
    static std::string Method(const Operation& operation, bool fullname = false);
};

}  // namespace torvex
