#include "core/type_names.h"

#include "core/format.h"

namespace torvex {
namespace {

bool IsWordCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Takes the last namespace off a name: its word, or "{anonymous}".
void DropNamespace(std::string& name) {
    if (name.ends_with('}')) {
        name.resize(std::min(name.rfind('{'), name.size()));
        return;
    }
    while (!name.empty() && IsWordCharacter(name.back())) name.pop_back();
}

}  // namespace

std::string TypeUtils::Name(std::string_view compilersName, bool fullname) {
    static constexpr std::pair<std::string_view, std::string_view> kShort[] = {
        {"std::__cxx11::basic_string<char>", "string"},
        {"std::basic_string_view<char>", "string"},
        {"short unsigned int", "ushort"},
        {"long unsigned int", "ulong"},
        {"unsigned char", "byte"},
        {"unsigned int", "uint"},
        {"short int", "short"},
        {"long int", "long"},
    };
    std::string name;
    while (!compilersName.empty()) {
        const bool isInWord = !name.empty() && IsWordCharacter(name.back());
        const auto known = std::find_if(std::begin(kShort), std::end(kShort), [&](const auto& candidate) {
            return !isInWord && compilersName.starts_with(candidate.first);
        });
        if (known != std::end(kShort)) {
            name += known->second;
            compilersName.remove_prefix(known->first.size());
        } else if (compilersName.starts_with(" >")) {
            compilersName.remove_prefix(1);
        } else if (!fullname && compilersName.starts_with("::")) {
            DropNamespace(name);
            compilersName.remove_prefix(2);
        } else {
            name += compilersName[0];
            compilersName.remove_prefix(1);
        }
    }
    return name;
}

std::string TypeUtils::Signature(const Type& type, bool fullname) {
    const bool isAbstract = !type.makeRecord && !type.makeObject;
    return Format("public {0}class {1}", isAbstract ? "abstract " : "", fullname ? type.fullName : type.name);
}

std::string MemberDescription::Field(const torvex::Field& field, bool fullname) {
    return Format("public {0} {1}", TypeUtils::Name(field.shape->name, fullname), field.name);
}

std::string MemberDescription::Method(const Operation& operation, bool fullname) {
    return Format("public void {0}({1})", operation.name,
                  operation.argument ? TypeUtils::Name(operation.argument->name, fullname) : "");
}

}  // namespace torvex
