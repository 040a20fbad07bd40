/*
 * Rewrites type names as the compiler spells them into short, readable ones, and builds
 * descriptions of registered types and members from them. Name does the rewriting in one pass from
 * left to right; the functions that split a name or list its template arguments work on its
 * result, so a std::string already counts as a plain "string" there. The lookups along base
 * classes compare names shortened the same way.
 */
#include "core/type_names.h"

#include "core/format.h"

namespace torvex {
namespace {

// std::isalnum is undefined for negative values, which a plain char may hold; hence the cast.
bool IsWordCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Takes the last namespace off a name: its word, or "(anonymous namespace)".
void DropNamespace(std::string& name) {
    if (name.ends_with(')')) {
        // Without a "(" rfind gives npos, and the minimum then leaves the name as it is.
        name.resize(std::min(name.rfind('('), name.size()));
        return;
    }
    while (!name.empty() && IsWordCharacter(name.back())) name.pop_back();
}

}  // namespace

std::string TypeUtils::Name(std::string_view compilersName, bool fullname) {
    static constexpr std::pair<std::string_view, std::string_view> kShort[] = {
        {"std::__cxx11::basic_string<char>", "string"},
        {"std::basic_string<char>", "string"},
        {"std::basic_string_view<char>", "string"},
        {"unsigned short", "ushort"},
        {"unsigned long", "ulong"},
        {"unsigned char", "byte"},
        {"unsigned int", "uint"},
    };
    std::string name;
    while (!compilersName.empty()) {
        // A known spelling counts only at the start of a word, not in the tail of a longer name.
        const bool isInWord = !name.empty() && IsWordCharacter(name.back());
        const auto known = std::find_if(std::begin(kShort), std::end(kShort), [&](const auto& candidate) {
            return !isInWord && compilersName.starts_with(candidate.first);
        });
        // Tested before "::", since dropping "std" first would leave a basic_string<char> that no
        // longer matches. So "std::vector<std::basic_string<char> >" becomes "vector<string>".
        if (known != std::end(kShort)) {
            name += known->second;
            compilersName.remove_prefix(known->first.size());
        } else if (compilersName.starts_with(" >")) {
            compilersName.remove_prefix(1);
        } else if (!fullname && compilersName.starts_with("::")) {
            // What was copied before the "::" turns out to be a namespace and is taken back. Only
            // the last word goes: "vector<torvex" becomes "vector<".
            DropNamespace(name);
            compilersName.remove_prefix(2);
        } else {
            name += compilersName[0];
            compilersName.remove_prefix(1);
        }
    }
    return name;
}

std::optional<std::string> TypeUtils::ShortName(std::string_view compilersName) {
    static constexpr std::string_view kKeywords[] = {"bool",  "byte",   "char",  "double", "float",
                                                     "int",   "long",   "short", "string", "uint",
                                                     "ulong", "ushort", "void"};
    // Keeps the namespaces, so that a type such as "game::byte" is not taken for the built-in one.
    const std::string name = Name(compilersName, true);
    return std::ranges::count(kKeywords, name) ? std::optional(name) : std::nullopt;
}

std::string TypeUtils::BaseName(std::string_view compilersName, bool fullname) {
    const std::string name = Name(compilersName, fullname);
    return name.substr(0, name.find('<'));
}

std::string TypeUtils::Generics(std::string_view compilersName, bool fullname) {
    const std::string name = Name(compilersName, fullname);
    // substr throws for a start beyond the end, so a name without "<" is cut at its size and gives
    // an empty string.
    return name.substr(std::min(name.find('<'), name.size()));
}

std::optional<std::string> TypeUtils::GenericClassName(std::string_view compilersName, bool fullname) {
    if (Generics(compilersName).empty()) return std::nullopt;
    return BaseName(compilersName, fullname);
}

std::vector<std::string> TypeUtils::WithGenerics(std::string_view compilersName) {
    std::vector<std::string> names{Name(compilersName)};
    const std::string generics = Generics(compilersName);
    int depth = 0;
    // For "<int, List<uint>>" the comma at depth 1 closes "int" and the last ">" at depth 0 closes
    // "List<uint>", which the recursion splits further into itself and "uint". Commas at greater
    // depth belong to an inner argument and are passed over.
    for (size_t from = 1, at = 0; at < generics.size(); ++at) {
        depth += generics[at] == '<' ? 1 : generics[at] == '>' ? -1 : 0;
        if (depth > 1 || (depth == 1 && generics[at] != ',')) continue;
        for (std::string& held : WithGenerics(generics.substr(from, at - from)))
            names.push_back(std::move(held));
        // Steps over the comma and the blank after it.
        from = at + 2;
    }
    return names;
}

const Type& TypeUtils::Find(std::string_view name) {
    if (const Type* type = FindType(name)) return *type;
    throw Error("Failed to get type " + std::string(name));
}

std::string TypeUtils::Keywords(const Type& type) {
    // A type with neither way of being made is described as abstract.
    return type.makeRecord || type.makeObject ? "public class" : "public abstract class";
}

std::string TypeUtils::Signature(const Type& type, bool fullname) {
    return Keywords(type) + " " + (fullname ? type.fullName : type.name);
}

// The parentheses stay empty even when the operation takes an argument.
std::string TypeUtils::MethodName(const Type& type, const Operation& operation, bool fullname) {
    return Format("{0}.{1}()", Name(type.fullName, fullname), operation.name);
}

const Type* TypeExtensions::GetGenericAncestor(const Type& type, std::string_view genericName) {
    for (const Type* ancestor = &type; ancestor; ancestor = ancestor->base)
        if (TypeUtils::GenericClassName(ancestor->fullName) == genericName) return ancestor;
    return nullptr;
}

std::optional<std::string> TypeExtensions::GetClassAttribute(const Type& type, std::string_view attribute) {
    const std::vector<std::string> values = type.GetAttributes(attribute);
    // Of several values the first one counts.
    return values.empty() ? std::nullopt : std::optional(values.front());
}

// The type needs its torvex:: here, because inside the struct Field means this method.
std::string MemberDescription::Field(const torvex::Field& field, bool fullname) {
    return Format("public {0} {1}", TypeUtils::Name(field.shape->name, fullname), field.name);
}

std::string MemberDescription::Method(const Operation& operation, bool fullname) {
    // An operation without an argument has a null pointer there and is written with empty
    // parentheses.
    return Format("public void {0}({1})", operation.name,
                  operation.argument ? TypeUtils::Name(operation.argument->name, fullname) : "");
}

}  // namespace torvex
