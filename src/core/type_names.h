// Readable type names: "List<string>" instead of the compiler's spelling.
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
    static std::optional<std::string> ShortName(std::string_view compilersName);  // only of built-in types
    // The two halves of a name: "List" and "<string>".
    static std::string BaseName(std::string_view compilersName, bool fullname = false);
    static std::string Generics(std::string_view compilersName, bool fullname = false);
    static std::optional<std::string> GenericClassName(std::string_view compilersName, bool fullname = false);
    static std::vector<std::string> WithGenerics(
        std::string_view compilersName);  // itself, then all that it holds

    // ---- of registered types
    static const Type& Find(std::string_view name);                         // throws Error when there is none
    static std::string Keywords(const Type& type);                          // "public class"
    static std::string Signature(const Type& type, bool fullname = false);  // "public class CarLights"
    static std::string MethodName(const Type& type, const Operation& operation, bool fullname = false);
};

struct TypeExtensions {
    static bool IsAssignableTo(const Type& source, const Type& target) { return source.Is(target); }
    // The type itself or its nearest base that is made from a template, such as "LoginResponse".
    static const Type* GetGenericAncestor(const Type& type, std::string_view genericName);
    static bool IsSubclassOfRawGeneric(const Type& type, std::string_view genericName) {
        return GetGenericAncestor(type, genericName) != nullptr;
    }
    static std::optional<std::string> GetClassAttribute(const Type& type, std::string_view attribute);

    template <class T>
    static bool CanConvertTo(const Value& value) {
        return value.Is<T>();
    }
    template <class T>
    static T ConvertTo(const Value& value) {
        if (auto converted = value.If<T>()) return *std::move(converted);
        throw PayloadError("Can't assign or implicitly cast " + TypeUtils::Name(value.TypeName(), true) +
                           " to " + TypeUtils::Name<T>(true));
    }
};

// Registered members as a line of source: "public float m_range", "public void EnableHeadlights(bool)".
struct MemberDescription {
    // With a prefix, the kind of member stands in front: "Field public float m_range".
    static std::string Signature(const torvex::Field& field, bool prefix, bool fullname = false) {
        return (prefix ? "Field " : "") + Field(field, fullname);
    }
    static std::string Signature(const Operation& operation, bool prefix, bool fullname = false) {
        return (prefix ? "Method " : "") + Method(operation, fullname);
    }
    static std::string Field(const torvex::Field& field, bool fullname = false);
    static std::string Method(const Operation& operation, bool fullname = false);
};

}  // namespace torvex
